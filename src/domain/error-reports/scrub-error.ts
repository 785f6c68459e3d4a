import { z } from 'zod';
import { ERROR_REPORTING_POLICY, type ErrorReportingPolicy } from './policy';
import { scrubErrorText } from './scrub-text';

/** What is told of a failure. */
export const ErrorReportSchema = z.object({
  errorType: z.string(),
  message: z.string(),
  stack: z.string().optional(),
});
export type ErrorReport = Readonly<z.infer<typeof ErrorReportSchema>>;

export function scrubReport(
  report: ErrorReport,
  policy: ErrorReportingPolicy = ERROR_REPORTING_POLICY,
): ErrorReport {
  return {
    errorType: scrubErrorText(report.errorType, policy.maxLabelLength),
    message: scrubErrorText(report.message, policy.maxMessageLength),
    ...(report.stack !== undefined && {
      stack: scrubErrorText(report.stack, policy.maxStackLength),
    }),
  };
}

/**
 * Never fails, whatever was thrown. An error whose message may hold the user's data names another
 * one to be reported in its place, as `reportedAs`.
 */
export function scrubError(
  thrown: unknown,
  policy: ErrorReportingPolicy = ERROR_REPORTING_POLICY,
): ErrorReport {
  const error = attempt(() => {
    if (!(thrown instanceof Error)) return undefined;
    return 'reportedAs' in thrown && thrown.reportedAs instanceof Error
      ? thrown.reportedAs
      : thrown;
  });
  if (error) {
    const report = {
      errorType: errorTypeOf(error),
      message: textOf(() => error.message) ?? '',
      stack: textOf(() => error.stack),
    };
    return scrubReport(report, policy);
  }
  if (typeof thrown === 'string') {
    return scrubReport({ errorType: 'NonError', message: thrown }, policy);
  }
  const kind = thrown === null ? 'null' : typeof thrown;
  return { errorType: 'NonError', message: `Non-error value thrown (${kind})` };
}

function errorTypeOf(error: Error): string {
  const name = textOf(() => error.name);
  if (name && name !== 'Error') return name;
  // A release build shortens the names of classes to a letter or two, which say nothing.
  const className = textOf(() => error.constructor.name);
  return className && className.length > 2 ? className : 'Error';
}

function textOf(read: () => unknown): string | undefined {
  const value = attempt(read);
  return typeof value === 'string' && value !== '' ? value : undefined;
}

/** Anything can be thrown, also an object whose very reading throws. */
function attempt<T>(read: () => T): T | undefined {
  try {
    return read();
  } catch {
    return undefined;
  }
}
