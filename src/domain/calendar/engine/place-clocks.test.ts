/*
 * Pins down which clock decides the hours of events from a calendar feed that names no zones. One
 * fixture builds the same five events as a phone in a given zone would read them. They go through
 * the real reconciliation, and the resulting patch is applied to give the state that the next run
 * starts from. Chaining runs with different phone zones shows which hours stay with the workplace
 * and which follow the phone. Results are compared by UTC hour, so each expected number stands for
 * one zone's 7 AM.
 */
import { expect, test } from 'vitest';
import { wallClockToInstant, zoneOffsetMs } from '../../dates/zone-instants';
import { deriveCalendarEntries } from '../../shifts/calendar-entries';
import { assignmentOf, hospitalOf } from '../../shifts/test-records';
import { reconcileCalendar } from '../reconcile-calendar';
import { applySyncPatch, type SyncedCollections } from '../sync-patch';
import {
  contextAt,
  eventOf,
  EVERY_EVENT_IS_A_SHIFT,
  mirrorOf,
  shiftOf,
  snapshotOf,
  stateOf,
} from '../test-world/records';

const FEED = { provider: 'ics', calendarId: 'feed' } as const;
const SEATTLE = 'America/Los_Angeles';
const BOSTON = 'America/New_York';

/** What a feed without zones lists for 7 AM to 7 PM of a Monday, as the phone reads it there. */
function feedRead(timeZone: string) {
  const shown = { start: '2025-03-10T07:00:00', end: '2025-03-10T19:00:00' };
  // The added Z reads the digits as if they were UTC, so the zone of the machine running the tests
  // has no say. The offset is then looked up by instant, because it changes with the date: 07:00
  // becomes 14:00Z in Seattle and 11:00Z in Boston.
  const instantOf = (text: string) =>
    new Date(
      wallClockToInstant(Date.parse(`${text}Z`), (at) => zoneOffsetMs(at, timeZone)),
    ).toISOString();
  // The instants differ with the phone's zone, while `clock` carries the same digits in every
  // read.
  const times = { start: instantOf(shown.start), end: instantOf(shown.end), clock: shown };
  const places = {
    address: '1 Harbor St, Boston, MA 02110',
    ofShift: undefined,
    named: 'Alder Grove Hospital',
    silent: undefined,
    unknownTown: 'Millbrook, IN',
  };
  // The place names double as event ids. They also go into the titles, since events with equal
  // times and equal titles would look alike to the search for moved events.
  return Object.entries(places).map(([externalId, location]) =>
    eventOf({ ...FEED, ...times, externalId, title: `ER ${externalId}`, location }),
  );
}

const hospitals = [
  hospitalOf('bay', { name: 'Bayview Medical Center', location: 'Boston, MA' }),
  hospitalOf('grove', { name: 'Alder Grove Hospital', location: 'Boston, MA' }),
];
/**
 * Leads a shift to Boston through its hospital alone, with no location on the event.
 */
const assignments = [assignmentOf('block', { hospitalId: 'bay' })];

/**
 * By default the run happens before the shift and before the clocks change that weekend. An offset
 * taken at `now` instead of at the event would be an hour off.
 */
function sync(state: SyncedCollections, timeZone: string, now = '2025-03-07T12:00:00.000Z') {
  const read = { mirror: state.calendarMirror, snapshot: snapshotOf([FEED]) };
  const patch = reconcileCalendar(
    feedRead(timeZone),
    stateOf({ ...state, ...read, hospitals, assignments, timeZone }),
    contextAt(now),
    EVERY_EVENT_IS_A_SHIFT,
  );
  return { patch, state: applySyncPatch(state, patch) };
}

/**
 * Cuts the hour out of the ISO text, which is in UTC: '11' is 7 AM in Boston, '12' in Chicago and
 * '14' in Seattle.
 */
const startsOf = ({ shifts }: SyncedCollections) =>
  Object.fromEntries(shifts.map(({ externalId, start }) => [externalId, start.slice(11, 13)]));

test('a schedule without zones means the clocks where the work is, wherever the phone is', () => {
  // So far, all had been read by the phone's clock. One shift then got its assignment.
  const seen = feedRead(SEATTLE);
  const before: SyncedCollections = {
    shifts: seen.map((event) =>
      shiftOf(event, event.externalId === 'ofShift' ? { assignmentId: 'block' } : {}),
    ),
    candidates: [],
    changedShiftIds: [],
    calendarMirror: mirrorOf([FEED], seen),
  };
  const [inBoston, inSeattle] = ['11', '14'];
  const there = { address: inBoston, ofShift: inBoston, named: inBoston };

  const first = sync(before, SEATTLE);
  expect(startsOf(first.state)).toEqual({ ...there, silent: inSeattle, unknownTown: inSeattle });
  expect(first.patch.notices).toEqual([]);
  // A second run over the same read must find nothing left to correct.
  expect(sync(first.state, SEATTLE).patch).toMatchObject({ updatedShifts: [], notices: [] });

  const flown = sync(first.state, BOSTON);
  expect(startsOf(flown.state)).toEqual({ ...there, silent: inBoston, unknownTown: inBoston });
  expect(flown.patch.notices).toEqual([]);
  // Back in Seattle, the two events without a known place return to '14', so a trip leaves no
  // trace.
  expect(startsOf(sync(flown.state, SEATTLE).state)).toEqual(startsOf(first.state));
});

test.each([
  ['has begun', '2025-03-10T16:00:00.000Z'],
  ['is long over', '2025-03-20T12:00:00.000Z'],
])('a shift that %s gets its hours there with its hospital', (_when, now) => {
  const seen = feedRead(SEATTLE);
  const edited = { userEditedFields: ['start' as const], userEditedAt: now };
  // `silent` has an assignment in Boston too, but its start was edited by hand, so 13:00Z must
  // outlast every run.
  const given = {
    ofShift: { assignmentId: 'block' },
    silent: { ...edited, start: '2025-03-10T13:00:00.000Z', assignmentId: 'block' },
    unknownTown: {},
  };
  const before: SyncedCollections = {
    shifts: Object.entries(given).map(([id, fields]) =>
      shiftOf(
        seen.find(({ externalId }) => externalId === id)!,
        fields,
      ),
    ),
    candidates: [],
    changedShiftIds: [],
    calendarMirror: mirrorOf([FEED], seen),
  };
  // Only the shift with a hospital moves, from '14' to '11'. `unknownTown` keeps '14' even when
  // the phone is in Boston, unlike a shift still ahead.
  const expected = { ofShift: '11', silent: '13', unknownTown: '14' };
  const first = sync(before, SEATTLE, now);
  expect(startsOf(first.state)).toEqual(expected);
  // The phone has come there since.
  const flown = sync(first.state, BOSTON, now);
  expect(startsOf(flown.state)).toEqual(expected);
  for (const { patch } of [first, flown]) {
    expect(patch.notices).toEqual([]);
    expect(patch).not.toHaveProperty('pastNotices');
  }
  // Starts again from `before`, so the first correction may also happen with the phone already in
  // Boston.
  expect(startsOf(sync(before, BOSTON, now).state)).toEqual(expected);
});

test('a new event is found at its hour there', () => {
  const none = { shifts: [], candidates: [], changedShiftIds: [], calendarMirror: [] };
  const { patch } = sync(none, SEATTLE);
  // In feed order. `ofShift` is at '14' here because no shift exists yet that could lend it an
  // assignment.
  expect(patch.newCandidates.map(({ event }) => event.start.slice(11, 13))).toEqual([
    '11',
    '14',
    '11',
    '14',
    '14',
  ]);
});

test('an event at an address is the shift that it is there, also without a hospital', () => {
  const event = { ...feedRead(SEATTLE)[0]!, title: 'ER shift' };
  const state = stateOf({ mirror: [], snapshot: snapshotOf([FEED]), timeZone: SEATTLE });
  const { newCandidates } = reconcileCalendar([event], state, contextAt());
  expect(deriveCalendarEntries({ shifts: [], candidates: newCandidates })).toMatchObject([
    { zone: BOSTON, shiftType: 'day' },
  ]);
});

test('a hospital whose shift times are in another zone than its own has that at its address, too', () => {
  const [event] = feedRead(SEATTLE);
  // The address says Boston but the hospital's own zone says Chicago, so the two answers differ by
  // an hour and show which one won.
  const grove = { ...hospitals[1]!, timeZone: 'America/Chicago' };
  const startAt = (location: string) => {
    const state = stateOf({
      hospitals: [hospitals[0]!, grove],
      mirror: [],
      snapshot: snapshotOf([FEED]),
      timeZone: SEATTLE,
    });
    const events = [{ ...event!, location }];
    const patch = reconcileCalendar(events, state, contextAt(), EVERY_EVENT_IS_A_SHIFT);
    return patch.newCandidates[0]?.event.start.slice(11, 13);
  };
  expect(startAt(`${grove.name}, 1 Harbor St, Boston, MA 02110`)).toBe('12');
  expect(startAt('Bayview Medical Center, 1 Bay Rd, Boston, MA 02110')).toBe('11');
});
