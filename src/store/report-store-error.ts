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

const MAX_EARLY_REPORTS = 10;

/** The stored data loads before error reporting does, and what goes wrong then tells the most. */
const early: Parameters<StoreErrorReporter>[] = [];

/** Error reporting installs itself here: the store lies below it and can't import it. */
export function setStoreErrorReporter(report: StoreErrorReporter): void {
  reporter = report;
  for (const [error, context] of early.splice(0)) reportStoreError(error, context);
}

/** Never throws: a failing report must not fail the storage step that it tells about. */
export function reportStoreError(error: unknown, context: StoreErrorContext): void {
  try {
    if (reporter) reporter(error, context);
    else if (early.length < MAX_EARLY_REPORTS) early.push([error, context]);
  } catch {
    // There is nowhere left to report to.
  }
}
