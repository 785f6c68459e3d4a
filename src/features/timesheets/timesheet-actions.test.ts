/*
 * Checks how the lines of a timesheet relate to the shifts they came from, using the real store
 * and a faked clock. Each test starts a timesheet for the same week, saves, sends or deletes it,
 * then gives all shifts another end and looks at which lines went along. Drafts follow their
 * shifts except where a line was typed over, and a submitted timesheet keeps its times until it is
 * reopened.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { workOfAssignment } from '@/domain/billing/assignment-work';
import type { Timesheet } from '@/domain/records/timesheet';
import { assignmentOf, hospitalOf, local, shiftOf } from '@/domain/shifts/test-records';
import { presentTimesheet } from '@/domain/timesheets/lines';
import { reopenTimesheet, submitTimesheet } from '@/domain/timesheets/sign-off';
import type { Id } from '@/domain/values/id';
import { nowIso } from '@/platform/clock';
import { applyRevertibly } from '@/store/edits/revert';
import { useStore } from '@/store/store';
import { saveDraft, startTimesheet } from './timesheet-actions';
import { timesheetFormDefaults, timesheetFormSchema } from './timesheet-form';

const WEEK = { from: '2026-03-01', to: '2026-03-07' };
/**
 * The day doubles as the id of its shift, which lets endsAfter build a new end from `shift.id`.
 */
const shifts = ['2026-03-02', '2026-03-06'].map((day) =>
  shiftOf(day, `${day} 07:00`, `${day} 19:00`, { assignmentId: 'block' }),
);

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-07T12:00:00Z') });
  useStore.setState({
    hospitals: [hospitalOf('alder')],
    assignments: [assignmentOf('block')],
    shifts,
    timesheets: [],
  });
});
afterEach(() => vi.useRealTimers());

/** When the lines end as the timesheet shows them, after all shifts have got another end. */
function endsAfter(hour: number, id: Id): number[] {
  const end = (day: string) => local(`${day} ${hour}:00`);
  // Starts from the original shifts each time, so a call replaces the ends set by an earlier one.
  useStore.setState({ shifts: shifts.map((shift) => ({ ...shift, end: end(shift.id) })) });
  const work = workOfAssignment(useStore.getState(), 'block')!;
  return presentTimesheet(storedOf(id), work).lines.map((line) => new Date(line.end).getHours());
}

const storedOf = (id: Id): Timesheet =>
  useStore.getState().timesheets.find((timesheet) => timesheet.id === id)!;

function saveLater(id: Id, changes: Parameters<typeof saveDraft>[1]): Timesheet {
  // Moves the clock on first, so that the save is stamped later than the step before it.
  vi.advanceTimersByTime(60_000);
  return saveDraft(id, changes)!;
}

test('the lines of a draft follow the shifts, but for those that are typed', () => {
  const id = startTimesheet('block', WEEK)!;
  saveLater(id, { approverName: 'Ada Lindqvist' });
  expect(endsAfter(20, id)).toEqual([20, 20]);

  // As the form gives them back, when a break was typed and taken back again.
  const form = timesheetFormDefaults(saveDraft(id, {})!);
  saveLater(id, timesheetFormSchema.parse(form));
  expect(endsAfter(21, id)).toEqual([21, 21]);

  // Reads the lines anew, now ending at 21:00, since those in `form` still end at 20:00.
  const [line, ...others] = timesheetFormDefaults(saveDraft(id, {})!).lines;
  const typed = { ...form, lines: [{ ...line!, breakMinutes: '30' }, ...others] };
  saveLater(id, timesheetFormSchema.parse(typed));
  // The first line keeps the 21:00 it had when its break was typed; the untouched second one moves
  // to 22:00.
  expect(endsAfter(22, id)).toEqual([21, 22]);
  expect(storedOf(id).approverName).toBe('Ada Lindqvist');
});

test('a timesheet that is reopened has the times of shifts that were corrected since', () => {
  const id = startTimesheet('block', WEEK)!;
  const sent = submitTimesheet(saveLater(id, { approverName: 'Ada Lindqvist' }), nowIso());
  if (sent.ok) useStore.getState().replaceTimesheet(sent.value);
  // Still the original 19:00, although the shifts now end at 20:00.
  expect(endsAfter(20, id)).toEqual([19, 19]);
  vi.advanceTimersByTime(60_000);
  useStore.getState().replaceTimesheet(reopenTimesheet(storedOf(id), nowIso()));
  expect(endsAfter(20, id)).toEqual([20, 20]);
});

test('a draft that is back after it was deleted still follows its shifts', () => {
  const id = startTimesheet('block', WEEK)!;
  const undo = applyRevertibly(() => useStore.getState().deleteTimesheet(id));
  vi.advanceTimersByTime(60_000);
  // Brings the draft back a minute after it was deleted, so its stamps are older than the
  // deletion.
  undo();
  expect(endsAfter(20, id)).toEqual([20, 20]);
});
