/*
 * Checks what a connection event makes of a source and which reports it causes. The reporter is
 * mocked, so each report can be read back from its recorded calls. Trouble is reported on entering
 * it, so the tests apply a change, look at the reports, and then apply another to see what is not
 * repeated.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { ConnectionEvent } from '@/domain/calendar/connection/connection-state';
import type { SourceError } from '@/domain/calendar/connection/source-errors';
import type { CalendarProviderId } from '@/domain/records/calendar-event';
import { NOW, startFresh, state } from '@/store/test-store';
import { reportHandled } from '../error-reports/reporter';
import { reportingNewHolds, transition } from './connection-transitions';

vi.mock('../error-reports/reporter', () => ({ reportHandled: vi.fn() }));

startFresh();
// Recorded calls would otherwise carry over into the next test.
beforeEach(() => vi.mocked(reportHandled).mockClear());

const reports = () =>
  vi
    .mocked(reportHandled)
    .mock.calls.map(([error, { level, detail }]) => [
      (error as Error).message,
      level,
      detail?.provider,
      detail?.event,
    ]);
const failed = (kind: 'network' | 'auth_revoked'): ConnectionEvent => ({
  type: 'sync_failed',
  error: { kind } satisfies SourceError,
});

// Each row gives the reports of the first event, in order. A failure is reported first, then what
// it led to: a back-off or a stop. `demo` is reported as `unknown`.
it.each<[CalendarProviderId, ConnectionEvent, unknown[][]]>([
  [
    'google',
    failed('network'),
    [
      ['Calendar sync failed: network', 'warning', 'google', 'providerFailure'],
      ['Calendar sync backing off', 'warning', 'google', 'backoff'],
    ],
  ],
  [
    'ics',
    failed('auth_revoked'),
    [
      ['Calendar sync failed: auth_revoked', 'warning', 'ics', 'providerFailure'],
      ['Calendar sync paused: needs_reauth', 'warning', 'ics', 'paused'],
    ],
  ],
  ['demo', { type: 'paused' }, [['Calendar sync paused: paused', 'info', 'unknown', 'paused']]],
  ['google', { type: 'sync_succeeded' }, []],
])('tells once that %s got into trouble: %j', (provider, event, expected) => {
  const after = transition({ provider, state: 'connected' }, event);
  expect(reports()).toEqual(expected);
  // The trouble was told: what comes again is only the failure itself.
  vi.mocked(reportHandled).mockClear();
  // Now starts from the state and back-off that the first event led to, so neither is new any
  // more.
  transition({ provider, ...after }, event);
  expect(reports()).toEqual(expected.filter(([, , , kind]) => kind === 'providerFailure'));
});

it('a source without a back-off is stored without the one it had', () => {
  const source = { provider: 'google', state: 'degraded', backoff: { failures: 3 } } as const;
  // The spread only clears the old back-off because `transition` gives the key even when its value
  // is undefined; without the key, the 3 failures would stay.
  state().setCalendarConnection({ ...source, ...transition(source, { type: 'sync_succeeded' }) });
  expect(state().calendar.state).toBe('connected');
  expect(state().calendar.backoff).toBeUndefined();
});

it('calendars that begin to wait for the user are reported together', () => {
  const hold = { at: NOW, missing: 6, mirrored: 6 };
  const calendarMirror = ['a', 'b'].map((calendarId) => ({
    provider: 'google' as const,
    calendarId,
    seenAt: NOW,
    events: [],
    hold,
  }));
  reportingNewHolds(() => state().restoreCalendarMirror(calendarMirror));
  // Held calendars go from 0 to 2 in the first change, which gives one report with the count 2.
  // Here they go from 2 to 1, and a difference of -1 reports nothing.
  reportingNewHolds(() => state().releaseCalendarHold(calendarMirror[0]!, 'keep'));
  expect(vi.mocked(reportHandled).mock.calls.map(([, { detail }]) => detail)).toEqual([
    { event: 'massRemovalHold', count: 2 },
  ]);
});
