import { ERROR_REPORTING_POLICY } from './policy';

export type UncaughtErrorHandler = (error: unknown, isFatal?: boolean) => void;

/**
 * A handler of uncaught errors that reports them and hands them on to the one it replaces. That one
 * ends the app after a fatal error, so it waits for the report, though never for long.
 */
export function chainErrorHandler({
  report,
  previous,
  after,
  fatalFlushMs = ERROR_REPORTING_POLICY.fatalFlushMs,
}: {
  readonly report: (error: unknown, fatal: boolean) => Promise<void> | undefined;
  readonly previous: UncaughtErrorHandler | undefined;
  /** A one-shot timer; gives the function that cancels it. */
  readonly after: (delayMs: number, run: () => void) => () => void;
  readonly fatalFlushMs?: number;
}): UncaughtErrorHandler {
  function reported(error: unknown, fatal: boolean): Promise<void> | undefined {
    try {
      return report(error, fatal);
    } catch {
      return undefined;
    }
  }

  return (error, isFatal) => {
    const delivery = reported(error, isFatal === true);
    if (!previous) return;
    if (isFatal !== true || !delivery) {
      previous(error, isFatal);
      return;
    }

    let handedOn = false;
    let cancel: (() => void) | undefined;
    const handOn = () => {
      if (handedOn) return;
      handedOn = true;
      cancel?.();
      previous(error, isFatal);
    };
    try {
      cancel = after(fatalFlushMs, handOn);
      delivery.then(handOn, handOn);
    } catch {
      handOn();
    }
  };
}
