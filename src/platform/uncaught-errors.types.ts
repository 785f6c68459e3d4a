export type UncaughtErrorHandler = (error: unknown, isFatal?: boolean) => void;

/** The failures that no code of the app caught. */
export interface UncaughtErrors {
  /** Installs the handler that `next` makes, given the one in place. */
  replaceHandler(next: (previous: UncaughtErrorHandler | undefined) => UncaughtErrorHandler): void;
  /** Calls the listener with the reason of every promise that is rejected and not handled. */
  watchRejections(listener: (reason: unknown) => void): void;
}
