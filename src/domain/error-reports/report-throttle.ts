import { ERROR_REPORTING_POLICY, type ErrorReportingPolicy } from './policy';
import type { ErrorReport } from './scrub-error';

const RATE_WINDOW_MS = 60_000;

export type ReportThrottle = (report: ErrorReport, now: number) => boolean;

/** Tells whether a report may pass: a failure in a loop must flood neither phone nor collector. */
export function createReportThrottle(
  policy: ErrorReportingPolicy = ERROR_REPORTING_POLICY,
): ReportThrottle {
  let accepted: readonly number[] = [];
  const acceptedByKey = new Map<string, number>();

  return (report, now) => {
    // A time after now is from before the clock was set back, and would block until it comes.
    const within = (time: number, windowMs: number) => time <= now && now - time < windowMs;

    accepted = accepted.filter((time) => within(time, RATE_WINDOW_MS));
    for (const [key, time] of acceptedByKey) {
      if (!within(time, policy.dedupeWindowMs)) acceptedByKey.delete(key);
    }

    const [firstFrame = ''] = (report.stack ?? '').split('\n', 1);
    const key = `${report.errorType}\n${report.message}\n${firstFrame}`;
    if (acceptedByKey.has(key) || accepted.length >= policy.maxPerMinute) return false;

    acceptedByKey.set(key, now);
    accepted = [...accepted, now];
    return true;
  };
}
