/*
 * Moves the clock around one Saturday night to show when its pay week is due, and then checks
 * which page a reminder opens. Cases start from shared default records and replace just what they
 * are about, and `dueAt` reduces the nudges to their keys, so an empty list means that nothing is
 * due.
 */
import { expect, test } from 'vitest';
import type { Shift } from '../records/shift';
import type { Timesheet } from '../records/timesheet';
import { assignmentOf, hospitalOf, local, shiftOf } from '../shifts/test-records';
import { dueTimesheetNudges, timesheetNudgeUrl } from './reminders';
import { approvedTimesheetOf, draftTimesheetOf } from './test-records';

const IN_BLOCK = { assignmentId: 'block' };
/**
 * It ends on Sunday 8 March, in the next pay week, but counts for the week of 1 March, in which it
 * starts.
 */
const SATURDAY_NIGHT = shiftOf('night', '2026-03-07 19:00', '2026-03-08 07:00', IN_BLOCK);
/** An assignment takes part from its first timesheet on. */
const OTHER_WEEK = approvedTimesheetOf('signed', [], { periodStart: '2026-03-15' });

/**
 * Passing `undefined` keeps a default, while an empty list replaces it.
 */
const recordsOf = (
  shifts: Shift[] = [SATURDAY_NIGHT],
  timesheets: Timesheet[] = [OTHER_WEEK],
  assignments = [assignmentOf('block')],
) => ({ assignments, hospitals: [hospitalOf('alder')], shifts, timesheets });
const dueAt = (time: string, records = recordsOf(), keys: string[] = []) =>
  dueTimesheetNudges(records, local(time), keys).map(({ key }) => key);

test('a week is due from a day after its last shift until 28 days after its end', () => {
  // The night ends on 8 March at 07:00, so the 24 hours are over on 9 March at 07:00 and not a
  // minute sooner.
  expect(dueAt('2026-03-09 06:59')).toEqual([]);
  expect(dueAt('2026-03-09 07:00')).toEqual(['block:2026-03-01']);
  // On 4 April, 28 days back is 7 March, the last day of the week; on 5 April it is 8 March, and
  // the week is dropped.
  expect(dueAt('2026-04-04 23:00')).toEqual(['block:2026-03-01']);
  expect(dueAt('2026-04-05 00:00')).toEqual([]);
  expect(dueAt('2026-03-10 09:00', recordsOf(), ['block:2026-03-01'])).toEqual([]);
});

test('nobody is reminded of a week that is sent, or that has nothing to be signed', () => {
  const due = (records: ReturnType<typeof recordsOf>) => dueAt('2026-03-10 09:00', records);
  const unconfirmed = { ...SATURDAY_NIGHT, origin: 'calendar_auto' as const };
  // It starts on a Wednesday, yet it is found for the week of Sunday 1 March, since weeks are
  // compared by their Sunday.
  const signed = approvedTimesheetOf('this', [], { periodStart: '2026-03-04' });
  expect(due(recordsOf([unconfirmed]))).toEqual([]);
  expect(due(recordsOf(undefined, []))).toEqual([]);
  expect(due(recordsOf(undefined, [signed]))).toEqual([]);
});

test('a week is due also once the expenses of its assignment are paid', () => {
  const paid = assignmentOf('block', { status: 'closed' });
  expect(dueAt('2026-03-10 09:00', recordsOf(undefined, undefined, [paid]))).toHaveLength(1);
});

test('a reminder opens the draft, or the weeks of the assignment', () => {
  // The slash shows that an id is encoded in the path.
  const draft = draftTimesheetOf('draft/1', []);
  const other = shiftOf('other', '2026-03-02 07:00', '2026-03-02 19:00', { assignmentId: 'b' });
  // Assignment `b` takes part through its timesheet of 15 March but has none for the week of 1
  // March, so its nudge carries no draft.
  const records = recordsOf(
    [SATURDAY_NIGHT, other],
    [draft, draftTimesheetOf('b', [], { assignmentId: 'b', periodStart: '2026-03-15' })],
    [assignmentOf('block'), assignmentOf('b')],
  );
  const [first, second] = dueTimesheetNudges(records, local('2026-03-10 09:00'), []);
  expect(first?.timesheet).toBe(draft);
  expect(timesheetNudgeUrl([])).toBe('/');
  expect(timesheetNudgeUrl([first!])).toBe('/timesheet/draft%2F1');
  expect(timesheetNudgeUrl([first!, first!])).toBe('/timesheets/block');
  expect(timesheetNudgeUrl([second!])).toBe('/timesheets/b');
  expect(timesheetNudgeUrl([first!, second!])).toBe('/');
});
