import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { workOfAssignment } from '@/domain/billing/assignment-work';
import type { Shift } from '@/domain/records/shift';
import type { Timesheet } from '@/domain/records/timesheet';
import { assignmentOf, hospitalOf, local, shiftOf } from '@/domain/shifts/test-records';
import { presentTimesheet } from '@/domain/timesheets/lines';
import type { Id } from '@/domain/values/id';
import { useStore } from '@/store/store';
import { saveDraft, startTimesheet } from './timesheet-actions';
import { timesheetFormDefaults, timesheetFormSchema } from './timesheet-form';

const WEEK = { from: '2026-03-01', to: '2026-03-07' };
const friday = shiftOf('fri', '2026-03-06 07:00', '2026-03-06 19:00', { assignmentId: 'block' });

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-07T12:00:00Z') });
  useStore.setState({
    hospitals: [hospitalOf('alder')],
    assignments: [assignmentOf('block')],
    shifts: [friday],
    timesheets: [],
  });
});
afterEach(() => vi.useRealTimers());

/** The end of the only line as the timesheet shows it, after the shift has got another one. */
function endAfter(end: string, id: Id): string | undefined {
  const shift: Shift = { ...friday, end: local(end) };
  useStore.setState({ shifts: [shift] });
  const state = useStore.getState();
  const work = workOfAssignment(state, 'block')!;
  return presentTimesheet(storedOf(id), work).lines[0]?.end;
}

const storedOf = (id: Id): Timesheet =>
  useStore.getState().timesheets.find((timesheet) => timesheet.id === id)!;

test('the lines of a draft follow the shifts until one of them is typed', () => {
  const id = startTimesheet('block', WEEK)!;
  vi.advanceTimersByTime(60_000);
  saveDraft(id, { approverName: 'Ada Lindqvist' });
  expect(endAfter('2026-03-06 20:00', id)).toBe(local('2026-03-06 20:00'));

  // As the form gives them back, when a break was typed and taken back again.
  const form = timesheetFormDefaults(saveDraft(id, {})!);
  vi.advanceTimersByTime(60_000);
  saveDraft(id, timesheetFormSchema.parse(form));
  expect(endAfter('2026-03-06 21:00', id)).toBe(local('2026-03-06 21:00'));

  const [line] = form.lines;
  const typed = { ...form, lines: [{ ...line!, breakMinutes: '30' }] };
  vi.advanceTimersByTime(60_000);
  saveDraft(id, timesheetFormSchema.parse(typed));
  expect(endAfter('2026-03-06 22:00', id)).toBe(local('2026-03-06 20:00'));
  expect(storedOf(id).approverName).toBe('Ada Lindqvist');
});
