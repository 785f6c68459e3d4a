/*
 * Pins how the failures of one run become a single event, and which sentence a person then reads.
 * `report` builds the input for both suites and numbers the failed calendars by position, so the
 * ids in the expected texts follow from the order of the errors. The second suite passes the state
 * in directly and so does not depend on the outcomes of the first.
 */
import { describe, expect, it } from 'vitest';
import type { SourceError } from './source-errors';
import { describeSyncProblem, syncOutcome } from './sync-outcome';

const report = (errors: readonly SourceError[], truncated: readonly string[] = []) => ({
  failed: errors.map((error, i) => ({ calendarId: `cal${i + 1}`, error })),
  truncated,
});

const NETWORK: SourceError = { kind: 'network' };
const REVOKED: SourceError = { kind: 'auth_revoked' };
const LIMITED: SourceError = { kind: 'rate_limited' };
const LIMITED_LONG: SourceError = { kind: 'rate_limited', retryAfterMs: 30_000 };

describe('syncOutcome', () => {
  // The threshold is three, so two ordinary failures still leave a success, and with three the
  // first one decides. A lost sign-in or a rate limit decides below the threshold. `LIMITED` names
  // no wait and counts as 0 ms, so the 30,000 ms of `LIMITED_LONG` win although it comes second.
  it.each<[string, SourceError[], SourceError | undefined]>([
    ['nothing failed', [], undefined],
    ['some of the calendars were read', [NETWORK, { kind: 'forbidden' }], undefined],
    ['every calendar failed', [NETWORK, { kind: 'forbidden' }, NETWORK], NETWORK],
    ['the sign-in is gone, whatever came before', [LIMITED, REVOKED], REVOKED],
    ['one calendar met a rate limit', [NETWORK, LIMITED], LIMITED],
    ['several met one: the longest wait counts', [LIMITED, LIMITED_LONG], LIMITED_LONG],
  ])('when %s', (_case, errors, error) => {
    expect(syncOutcome(3, report(errors))).toEqual(
      error ? { type: 'sync_failed', error } : { type: 'sync_succeeded' },
    );
  });

  // Zero failures do reach a threshold of zero, but there is no first failure to report.
  it('is a success when no calendar was asked for', () => {
    expect(syncOutcome(0, report([]))).toEqual({ type: 'sync_succeeded' });
  });
});

describe('describeSyncProblem', () => {
  const describeIn = (
    state: Parameters<typeof describeSyncProblem>[0]['state'],
    problems: Parameters<typeof describeSyncProblem>[0]['report'],
  ) =>
    describeSyncProblem({
      state,
      report: problems,
      label: 'Google Calendar',
      calendarNames: new Map([['cal1', 'Work']]),
    });

  it('names the calendars that were not read, or not in full', () => {
    // Only cal1 has a name in the map, so cal2 and cal9 appear by their ids.
    expect(describeIn('connected', report([NETWORK, NETWORK], ['cal1', 'cal9']))).toBe(
      "Couldn't read Work, cal2; the other calendars synced. " +
        'Work, cal9 has too many events to read in full; only the first part was checked.',
    );
    expect(describeIn('connected', report([]))).toBeNull();
    expect(describeIn('connected', { ...report([]), withGaps: ['cal1'] })).toBe(
      "Some entries of Work couldn't be read.",
    );
  });

  it('tells why the source as a whole failed', () => {
    expect(describeIn('needs_reauth', report([]))).toBe('Google Calendar needs to be reconnected.');
    // The same failures read differently by state: `error` tells of the first one, `degraded`
    // prefers the rate limit behind it.
    expect(describeIn('error', report([NETWORK, LIMITED]))).toMatch(/^Could not reach/);
    expect(describeIn('degraded', report([NETWORK, LIMITED]))).toMatch(/slow down/);
    expect(describeIn('degraded', report([]))).toBe('Google Calendar sync failed.');
    expect(describeIn('paused', report([NETWORK]))).toBeNull();
  });
});
