/*
 * Drives the connection state machine with lists of events at a fixed time and compares whole
 * snapshots, so a leftover or missing back-off fails a test too. The delays themselves and the
 * question whether a run may start are checked apart from it, in tables that sit on the edges of
 * their ranges. The expected waits rest on the default policy, so a change there changes the
 * numbers here.
 */
import { describe, expect, it } from 'vitest';
import { backoffDelayMs } from './connection-backoff';
import {
  advanceConnection,
  connectionStateOf,
  syncDue,
  type ConnectionEvent,
  type ConnectionSnapshot,
} from './connection-state';
import type { SourceError } from './source-errors';

const NOW = Date.parse('2026-03-01T12:00:00.000Z');
/**
 * Writes times in the same ISO form as `retryAt`, so that the two compare as equal strings.
 */
const after = (ms: number) => new Date(NOW + ms).toISOString();

const failed = (error: SourceError): ConnectionEvent => ({ type: 'sync_failed', error });
const offline = failed({ kind: 'network' });

/**
 * Feeds each event the snapshot that the one before it left. The default jitter of 0 gives the
 * shortest wait, which is half of the full delay.
 */
function run(
  from: ConnectionSnapshot,
  events: readonly ConnectionEvent[],
  jitter = 0,
): ConnectionSnapshot {
  return events.reduce(
    (snapshot, event) => advanceConnection(snapshot, event, { nowMs: NOW, jitter }),
    from,
  );
}

describe('advanceConnection', () => {
  it('backs off from the third transient failure in a row', () => {
    const connected: ConnectionSnapshot = { state: 'connected' };
    // Two failures are only counted: with a threshold of three, the attempt is 2 - 3 + 1 = 0, and
    // below 1 no `retryAt` is set.
    expect(run(connected, [offline, offline])).toEqual({
      state: 'error',
      backoff: { failures: 2 },
    });
    // The third failure is attempt 1 with a full delay of 120,000 ms: jitter 0 waits half of it,
    // jitter 1 all of it.
    expect(run(connected, [offline, offline, offline])).toEqual({
      state: 'degraded',
      backoff: { failures: 3, retryAt: after(60_000) },
    });
    expect(run(connected, [offline, offline, offline], 1).backoff?.retryAt).toBe(after(120_000));
  });

  it('goes on counting over a started run and over a pause', () => {
    const failing: ConnectionSnapshot = { state: 'error', backoff: { failures: 2 } };
    for (const events of [
      [{ type: 'sync_started' }, offline],
      [{ type: 'paused' }, { type: 'resumed' }, offline],
    ] as const) {
      expect(run(failing, events)).toMatchObject({ state: 'degraded', backoff: { failures: 3 } });
    }
  });

  // A rate limit backs off at the first failure, since its attempt is raised to at least 1. The
  // longer of the two waits holds, so 5 ms loses to 60,000. Adding 1e300 ms gives an invalid date,
  // which `toISOString` would throw on, hence the fallback.
  it.each<[string, SourceError, number]>([
    ['the wait that the source asks for', { kind: 'rate_limited', retryAfterMs: 600_000 }, 600_000],
    ['its own when the source names none', { kind: 'rate_limited' }, 60_000],
    ['its own when the source asks for less', { kind: 'rate_limited', retryAfterMs: 5 }, 60_000],
    ['its own when no date lies that far', { kind: 'rate_limited', retryAfterMs: 1e300 }, 60_000],
  ])('waits after a rate limit: %s', (_case, error, waitMs) => {
    expect(run({ state: 'connected' }, [failed(error)])).toEqual({
      state: 'degraded',
      backoff: { failures: 1, retryAt: after(waitMs) },
    });
  });

  // Without `backoff` in the result, the next failure counts from one again.
  it.each<[string, ConnectionEvent, ConnectionSnapshot]>([
    ['a success', { type: 'sync_succeeded' }, { state: 'connected' }],
    ['a new connection', { type: 'connected' }, { state: 'connected' }],
    ['a calendar that is gone', failed({ kind: 'calendar_gone' }), { state: 'error' }],
    ['an expired sign-in', failed({ kind: 'auth_expired' }), { state: 'needs_reauth' }],
    ['a block', failed({ kind: 'consent_blocked' }), { state: 'consent_blocked' }],
  ])('forgets the failures after %s', (_case, event, expected) => {
    expect(run({ state: 'error', backoff: { failures: 2 } }, [event])).toEqual(expected);
  });

  it.each(['disconnected', 'paused', 'needs_reauth', 'consent_blocked'] as const)(
    'takes no outcome of a late run while %s',
    (state) => {
      const snapshot: ConnectionSnapshot = { state, backoff: { failures: 1 } };
      const outcomes = [{ type: 'sync_started' }, offline, { type: 'sync_succeeded' }] as const;
      // `toBe` asks for the very same object, so an ignored event must not even copy the snapshot.
      expect(run(snapshot, outcomes)).toBe(snapshot);
    },
  );
});

describe('backoffDelayMs', () => {
  // Attempts are rounded down and jitter is clamped to 0 to 1. For example, 4.9 counts as 4, which
  // is three doublings of 120,000, or 960,000 ms. Attempt 1000 ends at the cap of 3,600,000.
  it.each([
    [-3, 0, 60_000],
    [1, 1.5, 120_000],
    [4.9, 1, 960_000],
    [5, 0.5, 1_440_000],
    [1000, 1, 3_600_000],
    [1000, -0.2, 1_800_000],
  ])('gives attempt %d with jitter %d %d ms', (attempt, jitter, delayMs) => {
    expect(backoffDelayMs(attempt, jitter)).toBe(delayMs);
  });
});

describe('syncDue', () => {
  // A wait blocks a run only from 1 ms up to one day. An unreadable time compares as false and one
  // just over a day is disbelieved, so neither can lock a source out.
  it.each<[ConnectionSnapshot, boolean]>([
    [{ state: 'syncing' }, true],
    [{ state: 'degraded', backoff: { failures: 3, retryAt: after(1) } }, false],
    [{ state: 'degraded', backoff: { failures: 3, retryAt: after(0) } }, true],
    [{ state: 'degraded', backoff: { failures: 3, retryAt: 'later' } }, true],
    [{ state: 'degraded', backoff: { failures: 3, retryAt: after(86_400_001) } }, true],
    [{ state: 'paused' }, false],
    [{ state: 'needs_reauth' }, false],
  ])('says of %j: %s', (snapshot, due) => {
    expect(syncDue(snapshot, NOW)).toBe(due);
  });
});

it('takes a stored source without a state for connected, and no provider for no source', () => {
  expect(connectionStateOf({ provider: 'ics' })).toBe('connected');
  expect(connectionStateOf({ provider: null, state: 'error' })).toBe('disconnected');
});
