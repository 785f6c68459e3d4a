export type StoreErrorContext = {
  /** "hydration" is loading, saving, setting aside and restoring; "storage" is reading copies. */
  readonly area: 'hydration' | 'storage';
  /** An error when absent. */
  readonly level?: 'info' | 'warning';
  readonly detail: {
    readonly event?: string;
    readonly operation?: string;
    readonly step?: string;
    readonly count?: number;
    readonly attempts?: number;
    readonly errorClass?: string;
  };
};

export type StoreErrorReporter = (error: unknown, context: StoreErrorContext) => void;

let reporter: StoreErrorReporter | undefined;

/** Error reporting installs itself here: the store lies below it and can't import it. */
export function setStoreErrorReporter(report: StoreErrorReporter): void {
  reporter = report;
}

/** Never throws: a failing report must not fail the storage step that it tells about. */
export function reportStoreError(error: unknown, context: StoreErrorContext): void {
  try {
    reporter?.(error, context);
  } catch {
    // There is nowhere left to report to.
  }
}
