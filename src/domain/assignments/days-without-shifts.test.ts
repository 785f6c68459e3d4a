/*
 * Checks which booked days are still told as lacking shifts, first for calendar blocks alone and
 * then for the single next thing to enter. Most tests vary one shared set of records: two accepted
 * blocks of the assignment "winter", whose two shifts lie outside both. Each variation spreads the
 * shared records into a new object, so no test changes what another one sees.
 */
import { expect, test } from 'vitest';
import { blockOf } from '../calendar/test-world/records';
import type { AssignmentSuggestion } from '../records/assignment-suggestion';
import type { Shift } from '../records/shift';
import { assignmentOf, hospitalOf, shiftOf } from '../shifts/test-records';
import { blocksWithoutShifts, nextWithoutShifts } from './days-without-shifts';

const TODAY = '2026-12-01';

const acceptedBlock = (id: string, from: string, until: string): AssignmentSuggestion => {
  // The second date is exclusive: a block until 2026-12-14 has 2026-12-13 as its last day, as
  // `days` below says.
  const event = blockOf(from, until, { title: id, externalId: id });
  const decision = { status: 'accepted', assignmentId: 'winter' } as const;
  return { id, event, reasons: [], discoveredAt: event.updated, ...decision };
};
const week = acceptedBlock('Locums 7on', '2026-12-07', '2026-12-14');
const days = { startDate: '2026-12-07', endDate: '2026-12-13' };
const shiftOn = (day: string, fields: Partial<Shift> = {}) =>
  shiftOf(day, `${day} 07:00`, `${day} 19:00`, { assignmentId: 'winter', ...fields });

/**
 * The later block comes first, so that the results show the sorting by nearness.
 */
const records = {
  assignmentSuggestions: [acceptedBlock('Second', '2026-12-21', '2026-12-28'), week],
  assignments: [
    assignmentOf('winter', { startDate: '2026-11-02', endDate: '2026-12-31' }),
    assignmentOf('other', { hospitalId: 'birch' }),
  ],
  hospitals: [hospitalOf('alder'), hospitalOf('birch')],
  shifts: [shiftOn('2026-11-05'), shiftOn('2026-12-20')],
};
const blocksWith = (shifts: Shift[], today = TODAY) =>
  blocksWithoutShifts({ ...records, shifts: [...records.shifts, ...shifts] }, today).map(
    ({ title }) => title,
  );

test('a booked week is told until its last day, or until it has a shift at its hospital', () => {
  expect(blocksWithoutShifts(records, TODAY)[0]).toEqual({
    title: 'Locums 7on',
    assignmentId: 'winter',
    ...days,
  });
  // The last day itself still counts; a block drops out only when its end is before today.
  expect(blocksWith([], '2026-12-13')).toEqual(['Locums 7on', 'Second']);
  expect(blocksWith([], '2026-12-14')).toEqual(['Second']);

  expect(blocksWith([shiftOn('2026-12-13')])).toEqual(['Second']);
  // For a shift whose hospital can't be told, the block's own hospital is assumed, so this one is
  // enough.
  expect(blocksWith([shiftOn('2026-12-13', { assignmentId: undefined })])).toEqual(['Second']);
  // Neither counts: one is at another hospital, the other is deleted.
  const otherWork = shiftOn('2026-12-08', { assignmentId: 'other' });
  const deleted = shiftOn('2026-12-09', { deletedAt: `${TODAY}T12:00:00.000Z` });
  expect(blocksWith([otherWork, deleted])).toHaveLength(2);
});

test('a week that is off, waits or has lost its assignment is told no more', () => {
  const off = { ...week, event: { ...week.event, status: 'cancelled' as const } };
  const waiting = { ...week, status: 'pending' as const };
  const lost = { ...week, assignmentId: 'gone' };
  // Each fails a different check: the event is cancelled, the suggestion isn't accepted, or no
  // assignment has its id.
  const assignmentSuggestions = [off, waiting, lost];
  expect(blocksWithoutShifts({ ...records, assignmentSuggestions }, TODAY)).toEqual([]);
});

test('what is booked is told also once its first expenses are paid, but for a job never worked', () => {
  const [winter, ...others] = records.assignments;
  const assignments = [{ ...winter!, status: 'closed' as const }, ...others];
  // "winter" is closed but has shifts, so it is being worked and its blocks still await theirs.
  expect(blocksWithoutShifts({ ...records, assignments }, TODAY)).toHaveLength(2);
  // Closed and without any shift, it counts as never worked, which silences its blocks too.
  expect(nextWithoutShifts({ ...records, assignments, shifts: [] }, TODAY)).toBeUndefined();
});

test('where no shift is ahead, assignments without any are told, too', () => {
  const assignments = [
    ...records.assignments,
    assignmentOf('typed', { startDate: '2026-12-05', endDate: '2026-12-09' }),
  ];
  const next = (found = records.assignmentSuggestions, today = TODAY) =>
    nextWithoutShifts({ ...records, assignments, assignmentSuggestions: found }, today)?.title;
  // From 2026-12-01, "typed" is 4 days away and the nearest block 6.
  expect(next()).toBe('Block typed');
  // Passing undefined keeps the default blocks. "typed" ended the day before, so the running week
  // is next.
  expect(next(undefined, '2026-12-10')).toBe('Locums 7on');
  expect(next([], '2026-12-10')).toBeUndefined();
  // Its blocks tell the days of an assignment better than it does itself.
  expect(nextWithoutShifts({ ...records, shifts: [] }, TODAY)).toMatchObject(days);
});

test('of an assignment, too, nothing is told once the calendar has called off all of its days', () => {
  const { event } = week;
  const off = { ...week, event: { ...event, status: 'cancelled' as const } };
  const titleOf = (assigned: typeof days) => {
    const assignments = [assignmentOf('winter', assigned)];
    const found = { assignments, assignmentSuggestions: [off], shifts: [] };
    return nextWithoutShifts({ ...records, ...found }, TODAY)?.title;
  };
  // The cancelled block covers all days of the assignment.
  expect(titleOf(days)).toBeUndefined();
  // Days after 2026-12-13 were never called off, so the assignment is told under its own title.
  expect(titleOf({ ...days, endDate: '2026-12-31' })).toBe('Block winter');
});
