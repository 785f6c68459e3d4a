import type { CalendarConnectionState } from '../../records/calendar-connection';
import type { CalendarFailure } from '../sync-records';
import type { ConnectionEvent } from './connection-state';
import { describeSourceError, isConnectionError } from './source-errors';

/** What went wrong while one source was read, as far as its outcome depends on it. */
type FetchProblems = {
  /** In the order in which the calendars were asked for. */
  readonly failed: readonly CalendarFailure[];
  /** The calendars of which only the first part was read. */
  readonly truncated: readonly string[];
  /** The calendars of which some entries could not be read. */
  readonly withGaps?: readonly string[];
};

/** How a run of one source ended, as the event that moves its connection state. */
export type SyncOutcome = Extract<
  ConnectionEvent,
  { type: 'sync_succeeded' } | { type: 'sync_failed' }
>;

/**
 * Failures of single calendars leave the run a success, unless there are at least
 * `minFailures` of them, or one that stands for the whole source.
 */
export function syncOutcome(minFailures: number, report: FetchProblems): SyncOutcome {
  const { failed } = report;
  const wholeSource =
    failed.find((failure) => isConnectionError(failure.error)) ?? longestRateLimit(failed);
  const decisive = wholeSource ?? (failed.length >= minFailures ? failed[0] : undefined);
  return decisive === undefined
    ? { type: 'sync_succeeded' }
    : { type: 'sync_failed', error: decisive.error };
}

/** The text shown under a source after a run, or null when all is well. */
export function describeSyncProblem(run: {
  /** The state after the run's outcome. */
  readonly state: CalendarConnectionState;
  readonly report: FetchProblems;
  readonly label: string;
  readonly calendarNames: ReadonlyMap<string, string>;
}): string | null {
  const { state, report, label, calendarNames } = run;
  const describe = (failure: CalendarFailure | undefined) =>
    failure === undefined ? `${label} sync failed.` : describeSourceError(failure.error, label);
  switch (state) {
    case 'needs_reauth':
      return describeSourceError({ kind: 'auth_revoked' }, label);
    case 'consent_blocked':
      return describeSourceError({ kind: 'consent_blocked' }, label);
    case 'error':
      return describe(report.failed[0]);
    case 'degraded':
      return describe(longestRateLimit(report.failed) ?? report.failed[0]);
    case 'disconnected':
    case 'paused':
      return null;
    case 'connected':
    case 'syncing':
      return describePartialRead(report, calendarNames);
  }
}

function describePartialRead(
  { failed, truncated, withGaps = [] }: FetchProblems,
  calendarNames: ReadonlyMap<string, string>,
): string | null {
  const namesOf = (ids: readonly string[]) =>
    ids.map((id) => calendarNames.get(id) ?? id).join(', ');
  const sentences: string[] = [];
  if (failed.length > 0) {
    const names = namesOf(failed.map((failure) => failure.calendarId));
    sentences.push(`Couldn't read ${names}; the other calendars synced.`);
  }
  if (truncated.length > 0) {
    const names = namesOf(truncated);
    sentences.push(
      `${names} has too many events to read in full; only the first part was checked.`,
    );
  }
  if (withGaps.length > 0) {
    sentences.push(`Some entries of ${namesOf(withGaps)} couldn't be read.`);
  }
  return sentences.length > 0 ? sentences.join(' ') : null;
}

/** The rate limit that asks for the longest wait, the first one among equals. */
function longestRateLimit(failed: readonly CalendarFailure[]): CalendarFailure | undefined {
  let longest: CalendarFailure | undefined;
  let longestMs = -Infinity;
  for (const failure of failed) {
    if (failure.error.kind !== 'rate_limited') continue;
    const waitMs = failure.error.retryAfterMs ?? 0;
    if (waitMs > longestMs) {
      longest = failure;
      longestMs = waitMs;
    }
  }
  return longest;
}
