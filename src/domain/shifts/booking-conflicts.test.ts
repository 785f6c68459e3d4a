/*
 * Checks which bookings, days off and events in review are told of as conflicts, and in which
 * words. Small builders make a span and a context with defaults, so that a test names only what
 * matters to it. Most results are compared as label texts, which covers finding a conflict and
 * wording it in one step. The later tests turn to events in review, to their limit in number and
 * to the lines that gather equal texts.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { TimeOff } from '../records/time-off';
import {
  bookingConflictLabel,
  bookingConflictLines,
  bookingConflicts,
  candidateConflicts,
  entryConflicts,
  type BookingContext,
} from './booking-conflicts';
import { deriveCalendarEntries } from './calendar-entries';
import { OFFER_DRAFT_SHIFT_NOTE } from './one-job';
import {
  allDayShiftOf,
  assignmentOf,
  candidateOf,
  hospitalOf,
  local,
  shiftOf,
} from './test-records';

// One test below sets the time zone; left in place, it would shift the local times of those that
// follow.
afterEach(() => {
  vi.unstubAllEnvs();
});

const hospitals = [
  hospitalOf('alder', { location: 'Austin', state: 'TX' }),
  hospitalOf('birch', { location: 'Dallas, TX' }),
];

function timeOffOf(from: string, to: string, fields: Partial<TimeOff> = {}): TimeOff {
  const at = local('2026-01-01 12:00');
  return { id: 'off', createdAt: at, updatedAt: at, kind: 'vacation', from, to, ...fields };
}

/**
 * Each call gives a new object, and what is made ready for a context is kept by that object, so no
 * test meets the shifts of another.
 */
const contextOf = (fields: Partial<BookingContext>): BookingContext => ({
  shifts: [],
  timeOff: [],
  assignments: [assignmentOf('block')],
  hospitals,
  travelBufferHours: 12,
  ...fields,
});

const spanOf = (start: string, end: string, fields = {}) => ({
  start: local(start),
  end: local(end),
  ...fields,
});

const labels = (span: ReturnType<typeof spanOf>, fields: Partial<BookingContext>) =>
  bookingConflicts(span, contextOf(fields)).map(bookingConflictLabel);

// A day off counts from its first midnight up to the next one. A span that ends at 00:00 on March
// 5 hasn't touched that day, and one that starts at 00:00 on March 6 has left it.
test.each([
  ['2026-03-04 19:00', '2026-03-05 07:00', 1],
  ['2026-03-04 12:00', '2026-03-05 00:00', 0],
  ['2026-03-05 23:00', '2026-03-06 07:00', 1],
  ['2026-03-06 00:00', '2026-03-06 07:00', 0],
])('from %s to %s touches %i day off', (start, end, count) => {
  const timeOff = [timeOffOf('2026-03-05', '2026-03-05')];
  expect(labels(spanOf(start, end), { timeOff })).toHaveLength(count);
});

const onlyHours = (hours: number) =>
  `Only ${hours} h from “ED shift” in another city (buffer 12 h)`;

// The night ends at 07:00, so a start at 18:58 leaves 11 h 58 min: less than the buffer, though
// the label rounds it to 12. At 19:00 the gap equals the buffer, which is enough. A start at 09:15
// leaves 2.25 h, told as 2.3. The same hospital rules out travel whatever the location text says.
test.each([
  ['another city', { hospitalId: 'birch' }, '07:00', onlyHours(0)],
  ['another city, nearly the buffer away', { hospitalId: 'birch' }, '18:58', onlyHours(12)],
  ['another city, the buffer away', { hospitalId: 'birch' }, '19:00', undefined],
  ['the same hospital', { hospitalId: 'alder', location: 'Dallas, TX' }, '07:00', undefined],
  ['another room', { location: 'Main Campus, ICU' }, '07:00', undefined],
  ['a city in its own text', { location: 'Dallas, TX, USA' }, '09:15', onlyHours(2.3)],
])('after a night at Alder: %s', (_name, place, start, label) => {
  // The shift's hospital is that of its assignment, which comes before its own text.
  const shifts = [
    shiftOf('night', '2026-03-04 19:00', '2026-03-05 07:00', {
      assignmentId: 'block',
      location: 'Main Campus, ED',
    }),
  ];
  const span = spanOf(`2026-03-05 ${start}`, '2026-03-05 23:00', place);
  expect(labels(span, { shifts })).toEqual(label ? [label] : []);
  // With no buffer even a gap of zero is long enough, so a change of city is no longer told of.
  expect(labels(span, { shifts, travelBufferHours: 0 })).toEqual([]);
});

// The shift that ends at 07:00 only meets the start of the span, and overlaps are compared
// strictly. The one of three years starts far before the 48 hours that the search for short shifts
// looks back, so it is found only because long ones are kept in a list of their own.
test('a shift meets neither itself nor a deleted one, but any long one', () => {
  const deletedAt = local('2026-03-01 12:00');
  const shifts = [
    shiftOf('own', '2026-03-05 07:00', '2026-03-05 19:00'),
    shiftOf('gone', '2026-03-05 07:00', '2026-03-05 19:00', { deletedAt }),
    shiftOf('before', '2026-03-04 19:00', '2026-03-05 07:00'),
    allDayShiftOf('years', ['2024-01-01', '2027-01-01'], '-06:00', { title: 'On staff' }),
  ];
  const span = spanOf('2026-03-05 07:00', '2026-03-05 19:00', { shiftId: 'own' });
  expect(labels(span, { shifts })).toEqual(['Overlaps “On staff”']);
});

test.each(['America/New_York', 'America/Los_Angeles'])(
  'an all-day shift synced in Chicago collides only on its dates in %s',
  (zone) => {
    // Midnight in Chicago is 01:00 in New York and 22:00 of the day before in Los Angeles.
    // Compared by those instants, the shift would run into March 6 in the one zone and begin on
    // March 4 in the other. The counts hold in both only if its dates are taken as local days.
    vi.stubEnv('TZ', zone);
    const shifts = [allDayShiftOf('call', ['2026-03-05', '2026-03-06'], '-06:00')];
    const countOn = (start: string, end: string) => labels(spanOf(start, end), { shifts }).length;
    expect(countOn('2026-03-04 12:00', '2026-03-05 00:00')).toBe(0);
    expect(countOn('2026-03-05 23:00', '2026-03-06 07:00')).toBe(1);
    expect(countOn('2026-03-06 00:00', '2026-03-06 12:00')).toBe(0);

    // The second date of an all-day shift is the day after its last, so days off on either side of
    // March 5 leave it alone.
    const timeOff = [timeOffOf('2026-03-04', '2026-03-04'), timeOffOf('2026-03-06', '2026-03-06')];
    expect(bookingConflicts(shifts[0]!, contextOf({ timeOff }))).toEqual([]);
  },
);

test('events in review are compared with shifts and with each other', () => {
  const candidates = [
    candidateOf('a', '2026-03-05 07:00', '2026-03-05 19:00', { title: 'A' }),
    candidateOf('b', '2026-03-05 18:00', '2026-03-06 04:00', { title: 'B' }),
    candidateOf('free', '2026-03-09 07:00', '2026-03-09 19:00'),
  ];
  const shifts = [
    shiftOf('a-itself', '2026-03-05 07:00', '2026-03-05 19:00', {
      source: 'google',
      externalId: 'event-a',
    }),
    // The same number in another calendar names another event.
    shiftOf('other', '2026-03-09 12:00', '2026-03-09 20:00', {
      source: 'ics',
      externalId: 'event-free',
    }),
  ];
  // The stored copy of A is passed over for A by its identity but still collides with B, from
  // 18:00 to 19:00. Stored shifts are searched before the events in review, which sets the order
  // of the labels for B.
  const conflicts = candidateConflicts(candidates, contextOf({ shifts }));
  expect([...conflicts].map(([id, found]) => [id, ...found.map(bookingConflictLabel)])).toEqual([
    ['a', 'Overlaps “B” (also in review)'],
    ['b', 'Overlaps “ED shift”', 'Overlaps “A” (also in review)'],
    ['free', 'You may have this shift already: “ED shift”'],
  ]);
});

// The titles differ in all three cases, so a title alone doesn't make two jobs. Another city does,
// and so do hours that cover only part of the shift.
test.each([
  ['the same hours', '07:00', {}, 'You may have this shift already: “Coverage for Dr. Patel”'],
  ['another city', '07:00', { location: 'Dallas, TX' }, 'Overlaps “Coverage for Dr. Patel”'],
  ['a few hours of it', '14:00', {}, 'Overlaps “Coverage for Dr. Patel”'],
])(
  'an event of another calendar may be a shift that is stored: %s',
  (_case, start, place, text) => {
    const shift = shiftOf('known', '2026-03-05 07:00', '2026-03-05 19:00', {
      title: 'Coverage for Dr. Patel',
      location: 'Austin, TX',
      source: 'google',
      externalId: 'patel',
    });
    const event = {
      provider: 'ics',
      calendarId: 'feed',
      title: 'Hospitalist Day',
      ...place,
    } as const;
    const candidate = candidateOf('day', `2026-03-05 ${start}`, '2026-03-05 19:00', event);
    const context = contextOf({ shifts: [shift] });
    const inReview = candidateConflicts([candidate], context).get('day');
    expect(inReview?.map(bookingConflictLabel)).toEqual([text]);
    // The calendar reaches its conflicts by another path, through its entries, and must tell the
    // same about the event as the review does.
    const entries = deriveCalendarEntries({ ...context, candidates: [candidate] });
    const inCalendar = entryConflicts(entries, context, [candidate]).get('day');
    expect(inCalendar).toEqual(inReview);

    // A shift that was called off still overlaps, but it no longer passes for the same job.
    const calledOff = contextOf({ shifts: [{ ...shift, sourceState: 'cancelled' }] });
    const besideIt = candidateConflicts([candidate], calledOff).get('day');
    expect(besideIt?.map(bookingConflictLabel)).toEqual(['Overlaps “Coverage for Dr. Patel”']);
  },
);

// Unlimited, each event would list the 4,999 others, some 25 million conflicts in all. The search
// stops at 50 for one span, yet every event still has its own place in the map.
test('thousands of events at one time are told of in a moment', () => {
  const candidates = Array.from({ length: 5_000 }, (_, i) =>
    candidateOf(`c${i}`, '2026-03-04 07:00', '2026-03-04 19:00'),
  );
  const conflicts = candidateConflicts(candidates, contextOf({}));
  expect(conflicts.size).toBe(5_000);
  expect(conflicts.get('c0')?.length).toBeLessThan(100);
}, 10_000);

test('events say of how many drafts they take the place, and the day of one that guessed another', () => {
  const onDay = (day: number) => [`2026-03-0${day} 07:00`, `2026-03-0${day} 19:00`] as const;
  const drafts = [3, 4, 7].map((day) =>
    shiftOf(`draft${day}`, ...onDay(day), {
      assignmentId: 'block',
      hospitalId: 'alder',
      notes: OFFER_DRAFT_SHIFT_NOTE,
      userEditedFields: [],
    }),
  );
  const sure = (value: string) => ({ value, confidence: 1, needsReview: false, reason: '' });
  const inference = { hospitalId: sure('alder'), assignmentId: sure('block') };
  // The events of March 3 and 4 find drafts on their own days. That of March 5 is left with the
  // draft of March 7, so only its label names a day, and the two equal labels are counted
  // together.
  const candidates = [3, 4, 5].map((day) => ({
    ...candidateOf(`event${day}`, ...onDay(day)),
    inference,
  }));
  const conflicts = candidateConflicts(candidates, contextOf({ shifts: drafts }));
  expect(bookingConflictLines([...conflicts.values()].flat()).map(({ label }) => label)).toEqual([
    'Takes the place of 2 draft shifts',
    'Takes the place of the draft shift of Mar\u00a07',
  ]);
});

// Days off are collected before shifts, so their line comes first. Its two equal texts share a
// line without a number, as only overlaps and drafts are counted in words.
test('conflicts that read alike share a line', () => {
  const night = (id: string) =>
    shiftOf(id, '2026-03-05 19:00', '2026-03-06 07:00', { title: 'Night' });
  const timeOff = [1, 2].map((id) =>
    timeOffOf('2026-03-05', '2026-03-09', { id: `${id}`, note: 'Family trip' }),
  );
  const context = contextOf({ shifts: ['1', '2', '3'].map(night), timeOff });
  const conflicts = bookingConflicts(spanOf('2026-03-05 20:00', '2026-03-05 23:00'), context);
  expect(bookingConflictLines(conflicts).map(({ label }) => label)).toEqual([
    'Time off: Family trip · Mar 5 – Mar 9, 2026',
    'Overlaps 3 shifts “Night”',
  ]);
});
