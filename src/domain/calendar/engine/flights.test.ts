/*
 * Checks what becomes of shifts from a feed without zones when the phone goes from Denver to
 * Boston, where the same clock times are read as instants two hours earlier. The tests put the
 * events as read in Denver into the mirror, then sync with those read in Boston. A mere change of
 * zone must bring no notice, while a real change of the clock times must still be told.
 */
import { expect, test } from 'vitest';
import { HOUR_MS } from '../../dates/durations';
import { eventKey, type CalendarEvent } from '../../records/calendar-event';
import type { Shift } from '../../records/shift';
import { reconcileSources } from '../reconcile-calendar';
import { applySyncPatch, type SyncedCollections } from '../sync-patch';
import {
  candidateOf,
  contextAt,
  eventOf,
  EVERY_EVENT_IS_A_SHIFT,
  mirrorOf,
  shiftOf,
  snapshotOf,
  stateOf,
} from '../test-world/records';

const FEED = { provider: 'ics', calendarId: 'feed' } as const;
const WORK = { provider: 'google', calendarId: 'work' } as const;
/** How many hours the clocks are behind UTC. */
const DENVER = 7;
const BOSTON = 5;

/** A shift that a feed without zones lists for a day in March, as the phone reads it there. */
function listed(day: number, from: number, to: number, behind: number): CalendarEvent {
  // The clock hour is first taken as if it were UTC, and 2 is March, as months count from zero.
  // Adding the hours behind makes it the instant: day 10 from 7 to 19 in Denver is 10T14 to 11T02.
  const clockMs = (hour: number) => Date.UTC(2025, 2, day, hour);
  const instant = (hour: number) => new Date(clockMs(hour) + behind * HOUR_MS).toISOString();
  const clock = (hour: number) => new Date(clockMs(hour)).toISOString().slice(0, 19);
  // The identifier holds the day alone, so listings of one day from both cities are one event.
  return eventOf({
    ...FEED,
    externalId: `march ${day}`,
    start: instant(from),
    end: instant(to),
    clock: { start: clock(from), end: clock(to) },
  });
}

const sync = (state: SyncedCollections, events: readonly CalendarEvent[]) => {
  // Only the feed counts as read, though the work calendar is connected too.
  const read = { mirror: state.calendarMirror, snapshot: snapshotOf([FEED]) };
  const context = contextAt('2025-03-07T12:00:00.000Z');
  const connected = [FEED, WORK];
  const patch = reconcileSources(
    events,
    stateOf({ ...state, ...read }),
    connected,
    context,
    EVERY_EVENT_IS_A_SHIFT,
  );
  return { patch, state: applySyncPatch(state, patch) };
};

const hoursOf = ({ start, end }: Pick<Shift, 'start' | 'end'>) =>
  `${start.slice(8, 13)} to ${end.slice(8, 13)}`;

const EDITED: Partial<Shift> = {
  userEditedFields: ['start'],
  userEditedAt: '2025-03-01T12:00:00Z',
};

// Ahead, the shift follows its clock time from 14:00Z to 12:00Z; once begun, it stays put, and an
// edited one keeps its unedited end as well. In the fourth case the start is 14:00Z in both
// listings, yet the clock went from 7 to 9, so a move is told. In the last, both ends are 23:00Z,
// but the clock says two hours more, which are added to the recorded end: 08T01.
test.each<[string, CalendarEvent, CalendarEvent, Partial<Shift>, string, string[]]>([
  // What                        in Denver                   in Boston                   shift
  ['is ahead', listed(10, 7, 19, DENVER), listed(10, 7, 19, BOSTON), {}, '10T12 to 11T00', []],
  ['has begun', listed(7, 4, 16, DENVER), listed(7, 4, 16, BOSTON), {}, '07T11 to 07T23', []],
  [
    'is ahead and was edited',
    listed(10, 7, 19, DENVER),
    listed(10, 7, 19, BOSTON),
    { ...EDITED, start: '2025-03-10T13:00:00.000Z' },
    '10T13 to 11T02',
    [],
  ],
  [
    'is ahead and put off',
    listed(10, 7, 19, DENVER),
    listed(10, 9, 19, BOSTON),
    {},
    '10T14 to 11T00',
    ['moved'],
  ],
  [
    'has begun and is corrected',
    listed(7, 4, 16, DENVER),
    listed(7, 4, 18, BOSTON),
    {},
    '07T11 to 08T01',
    ['moved'],
  ],
])('after a flight, a shift without a zone that %s', (_case, seen, event, edits, hours, told) => {
  // Another event, which is over, keeps its time for good.
  const over = listed(2, 7, 19, DENVER);
  const before: SyncedCollections = {
    shifts: [shiftOf(seen, edits)],
    candidates: [candidateOf(over, { status: 'accepted' })],
    changedShiftIds: [],
    calendarMirror: mirrorOf([FEED], [seen, over]),
  };
  const events = [event, listed(2, 7, 19, BOSTON)];
  const { patch, state } = sync(before, events);
  expect(state.shifts.map(hoursOf)).toEqual([hours]);
  expect(patch.notices.map(({ kind }) => kind)).toEqual(told);
  expect(patch.newCandidates).toEqual([]);
  expect(sync(state, events).patch).toMatchObject({ updatedShifts: [], updatedCandidates: [] });
});

test('a correction of a past shift is told by the hours between the clock times', () => {
  const seen = listed(5, 6, 18, DENVER);
  const before: SyncedCollections = {
    shifts: [shiftOf(seen)],
    candidates: [],
    changedShiftIds: [],
    calendarMirror: mirrorOf([FEED], [seen, listed(10, 7, 19, DENVER)]),
  };
  // The start is 13:00Z in both listings, and only the clock shows the correction from 6 to 8.
  // Those two hours go onto the recorded start, giving 15:00Z, and the end stays at 06T01.
  const { patch } = sync(before, [listed(5, 8, 18, BOSTON), listed(10, 7, 19, BOSTON)]);
  expect(patch.pastNotices?.map(({ calendar }) => hoursOf(calendar!))).toEqual(['05T15 to 06T01']);
});

test('a past shift whose event is ahead by now is told where that is by the new clocks', () => {
  const seen = { ...listed(10, 7, 19, DENVER), externalId: 'moved' };
  const event = { ...listed(10, 7, 19, BOSTON), externalId: 'moved' };
  const before: SyncedCollections = {
    shifts: [shiftOf({ ...listed(2, 7, 19, DENVER), externalId: 'moved' })],
    candidates: [],
    changedShiftIds: [],
    calendarMirror: mirrorOf([FEED], [seen]),
  };
  // The event lies ahead, so its Boston instants are told as they are, not shifted from what was
  // recorded.
  const { patch } = sync(before, [event]);
  expect(patch.pastNotices?.map(({ calendar }) => hoursOf(calendar!))).toEqual(['10T12 to 11T00']);
});

test('a shift stands that has begun by the new clocks only and is left out for that', () => {
  const [today, next] = [listed(7, 6, 18, DENVER), listed(10, 7, 19, DENVER)];
  const before: SyncedCollections = {
    shifts: [shiftOf(today)],
    candidates: [candidateOf(next)],
    changedShiftIds: [],
    calendarMirror: mirrorOf([FEED], [today, next]),
  };
  // The run is at 12:00Z: by Denver's clocks the shift starts an hour later, at 13:00Z, but by
  // Boston's it began at 11:00Z.
  expect(sync(before, [listed(10, 7, 19, BOSTON)]).patch.updatedShifts).toEqual([]);
  // Without a flight, it is still ahead and was called off.
  expect(sync(before, [next]).patch.updatedShifts).toMatchObject([{ sourceState: 'cancelled' }]);
});

test('a schedule that names its events anew at each download keeps its shifts on a flight', () => {
  // In Boston, the second one is at the instant that the first one was at in Denver.
  const hours = [7, 9] as const;
  const published = (name: string, behind: number) =>
    hours.map((from) => {
      const id = `${name} ${from}`;
      // Neither the identifier nor the UID outlasts a download, so neither can link old to new. By
      // instants, the old event of 7:00 would be taken for the new one of 9:00, as both start at
      // 14:00Z.
      return { ...listed(10, from, from + 2, behind), externalId: id, iCalUID: id };
    });
  const seen = published('old', DENVER);
  const before: SyncedCollections = {
    shifts: seen.map((event) => shiftOf(event)),
    candidates: [],
    changedShiftIds: [],
    calendarMirror: mirrorOf([FEED], seen),
  };
  const { patch, state } = sync(before, published('new', BOSTON));
  expect(patch).toMatchObject({ newCandidates: [], notices: [] });
  expect(state.shifts.map(hoursOf)).toEqual(['10T12 to 10T14', '10T14 to 10T16']);
});

test('a calendar with zones keeps the shift where it is, and what waits moves along', () => {
  const seen = listed(10, 7, 19, DENVER);
  const { clock: _clock, ...rest } = seen;
  // Without a clock, and in a calendar that isn't read in this run, the copy keeps its instants in
  // the mirror, and the linked shift stays at 14:00Z.
  const copy = { ...rest, ...WORK };
  const waiting = listed(12, 7, 19, DENVER);
  const before: SyncedCollections = {
    shifts: [shiftOf(seen, { sourceLinks: [eventKey(copy), eventKey(seen)] })],
    candidates: [candidateOf(waiting)],
    changedShiftIds: [],
    calendarMirror: mirrorOf([FEED, WORK], [seen, waiting, copy]),
  };
  const { patch, state } = sync(before, [listed(10, 7, 19, BOSTON), listed(12, 7, 19, BOSTON)]);
  expect(patch).toMatchObject({ updatedShifts: [], notices: [], newCandidates: [] });
  expect(state.candidates.map(({ event }) => hoursOf(event))).toEqual(['12T12 to 13T00']);
});
