/*
 * Follows one fetch report through the functions that use it: calendars are read side by side,
 * then the report updates the issues and cursors of stored calendars. A second test checks which
 * record wins when both the mirror and a candidate know an event.
 */
import { expect, test } from 'vitest';
import type { CalendarInfo, CalendarSyncCursor } from '../../records/calendar-connection';
import type { CalendarEvent } from '../../records/calendar-event';
import {
  fetchCalendarsIsolated,
  knownCalendarEvents,
  markCalendarIssues,
  withCalendarCursors,
} from './calendar-fetch';
import { toSourceError } from './source-failures';

const event = (externalId: string, calendarId = 'A', title = externalId): CalendarEvent => ({
  provider: 'google',
  externalId,
  calendarId,
  title,
  start: '2026-03-01T12:00:00.000Z',
  end: '2026-03-01T13:00:00.000Z',
  allDay: false,
  status: 'confirmed',
  updated: '2026-03-01T12:00:00.000Z',
});
const cursor: CalendarSyncCursor = {
  kind: 'google',
  syncToken: 't',
  window: { from: 'a', to: 'b' },
};

test('a calendar that fails doesn’t hold up the others', async () => {
  const fetches = {
    A: async () => ({ events: [event('a')], truncated: false }),
    // Throws before any promise exists, so the failure is contained only if the call itself is
    // wrapped.
    B: () => {
      throw new TypeError('Network request failed');
    },
    C: async () => ({ events: [event('c')], truncated: true, complete: false, cursor: null }),
  };
  const run = (...ids: (keyof typeof fetches)[]) =>
    fetchCalendarsIsolated(ids, (id) => fetches[id as keyof typeof fetches](), toSourceError);

  const report = await run('A', 'B', 'C');
  expect(report).toEqual({
    events: [event('a'), event('c')],
    failed: [{ calendarId: 'B', error: { kind: 'network' } }],
    truncated: ['C'],
    partial: ['C'],
    cursors: [{ calendarId: 'C', cursor: null }],
  });
  // The optional lists must be absent, not empty: `toEqual` would reject `partial: []`.
  expect(await run('A')).toEqual({ events: [event('a')], failed: [], truncated: [] });

  const stored = ['A', 'B', 'C', 'D'].map((id): CalendarInfo => ({
    id,
    name: id,
    selected: true,
    issue: 'unavailable',
    cursor,
  }));
  const issues = markCalendarIssues(stored, report).map(({ issue }) => issue);
  // All four start as 'unavailable'. A was read and D isn't in the report, so both lose the mark;
  // B failed again, and C was cut short.
  expect(issues).toEqual([undefined, 'unavailable', 'truncated', undefined]);
  const next = { ...cursor, syncToken: 'next' };
  const changes = [...(report.cursors ?? []), { calendarId: 'D', cursor: next }];
  const kept = withCalendarCursors(stored, changes, new Set(['A'])).map((info) => info.cursor);
  // A is reset, B has no change and keeps its cursor, C's null drops it, and D takes the new one.
  expect(kept).toEqual([undefined, cursor, undefined, next]);
});

test('looks up what is known of an event in its calendar', () => {
  const mirror = (provider: 'google' | 'outlook', title: string) => ({
    provider,
    calendarId: 'A',
    seenAt: '2026-03-01T12:00:00.000Z',
    events: [event('a', 'A', title), event('b')],
  });
  // Both mirrors use the same calendar and event ids, so without the provider check 'Other' would
  // overwrite 'Moved since'.
  const mirrors = [mirror('google', 'Moved since'), mirror('outlook', 'Other')];
  const [accepted, pending, found] = [event('a'), event('b'), event('c')];
  const candidates = [accepted, pending, found].map((each) => ({ event: each }));
  const known = knownCalendarEvents('google', mirrors, candidates);
  expect(known('A', 'a')?.title).toBe('Moved since');
  // The mirror's copy has the same values, so the candidate's own event replaces it.
  expect(known('A', 'b')).toBe(pending);
  expect(known('A', 'c')).toBe(found);
  expect(known('B', 'a')).toBeUndefined();
});
