/*
 * Checks what saving and signing a timesheet does to the timesheet and to the shifts behind it.
 * Records are often put in with `setState`, to start from a state that the actions would stamp
 * differently. The last two tests move the clock on, because what a signed week leaves out depends
 * on when a shift got its assignment.
 */
import { expect, test } from 'vitest';
import { leftOutBySigning } from '@/domain/billing/counted-shifts';
import type { Shift } from '@/domain/records/shift';
import { assignmentOf, shiftOf } from '@/domain/shifts/test-records';
import { approvedTimesheetOf, lineOf } from '@/domain/timesheets/test-records';
import { useStore } from '../store';
import { LATER, NOW, setClock, startFresh, state } from '../test-store';

startFresh();

test('a timesheet keeps its status when its lines are saved', () => {
  const week = {
    assignmentId: 'a1',
    periodStart: '2026-02-23',
    periodEnd: '2026-03-01',
    lines: [],
  };
  const id = state().saveTimesheet(week);
  const [draft] = state().timesheets;
  if (!draft) throw new Error('Not saved');
  expect(draft).toMatchObject({ ...week, id, status: 'draft', createdAt: NOW, userEditedAt: NOW });
  // `saveTimesheet` below names no status, so 'submitted' can only come from the stored timesheet.
  state().replaceTimesheet({ ...draft, status: 'submitted', submittedAt: NOW });
  setClock(LATER);
  state().saveTimesheet({ ...week, id, notes: 'Swapped Friday' });
  expect(state().timesheets).toMatchObject([
    { id, status: 'submitted', notes: 'Swapped Friday', createdAt: NOW, userEditedAt: LATER },
  ]);
});

test('who has a shift signed that was called off keeps it', () => {
  const nights = ['worked', 'not signed'].map((id) =>
    shiftOf(id, '2026-03-02 19:00', '2026-03-03 07:00', { sourceState: 'cancelled' }),
  );
  // Both shifts start out as changed, so that the end of the test can show which one leaves that
  // list.
  useStore.setState({ shifts: nights, changedShiftIds: nights.map(({ id }) => id) });
  const lines = [lineOf('worked', '2026-03-02 19:00', '2026-03-03 07:00')];
  state().replaceTimesheet(approvedTimesheetOf('week', lines, { status: 'submitted' }));
  // A submitted week is not signed yet, so even the array of shifts has to be the same one.
  expect(state().shifts).toBe(nights);
  // Now the week is approved. Its only line is for 'worked', so that shift alone gets `keptAt`.
  state().replaceTimesheet(approvedTimesheetOf('week', lines));
  expect(state().shifts.map(({ keptAt }) => keptAt)).toEqual([NOW, undefined]);
  expect(state().changedShiftIds).toEqual(['not signed']);
});

test('to have both copies of one job signed makes no second job of it', () => {
  const times = ['2026-03-02 19:00', '2026-03-03 07:00'] as const;
  const copy = shiftOf('copy', ...times, { sourceState: 'cancelled', sameJobAs: 'kept' });
  useStore.setState({ shifts: [shiftOf('kept', ...times), copy] });
  const lines = ['kept', 'copy'].map((id) => lineOf(id, ...times));
  state().replaceTimesheet(approvedTimesheetOf('week', lines));
  // The very same object is expected: the copy was called off and its line is signed, yet it gets
  // no `keptAt`, as 'kept' already stands for the job.
  expect(state().shifts[1]).toBe(copy);
});

test('a signed week leaves out what was in its assignment by then, and nothing given to it later', () => {
  // Without a second argument the shift has no assignment, so only 'left out' belongs to the block
  // at first.
  const dayShift = (id: string, assignmentId?: string) =>
    shiftOf(id, '2026-03-02 07:00', '2026-03-02 19:00', { assignmentId });
  useStore.setState({
    assignments: [assignmentOf('block')],
    shifts: [dayShift('left out', 'block'), dayShift('chosen'), dayShift('taken in')],
    timesheets: [approvedTimesheetOf('week', [])],
  });
  setClock('2026-03-09T16:00:00.000Z');
  const edit = (id: string, change: Partial<Shift>) =>
    state().saveShift({ ...state().shifts.find((shift) => shift.id === id)!, ...change });
  // A shift can get its assignment by its own edit or by the joining ids of `saveAssignment`. Both
  // are tried a week after the start, and neither shift may count as left out.
  edit('chosen', { assignmentId: 'block' });
  state().saveAssignment(state().assignments[0]!, ['taken in']);
  // Whatever else is said of a shift later gives it to nobody.
  setClock('2026-03-10T16:00:00.000Z');
  for (const { id } of state().shifts) edit(id, { notes: 'Swapped' });

  const left = state().shifts.filter(leftOutBySigning(state()));
  expect(left.map(({ id }) => id)).toEqual(['left out']);
});

test('what an older version of the app edited later stays left out, unless it got its assignment then', () => {
  const left = shiftOf('left out', '2026-03-02 07:00', '2026-03-02 19:00', {
    assignmentId: 'block',
    source: 'google',
  });
  // Both shifts were edited after the signing, and no field says when they got their assignment.
  // Only the edited fields tell them apart: 'given' lists `assignmentId`, the other lists nothing.
  const edited = { ...left, userEditedAt: '2026-03-09T16:00:00.000Z' };
  useStore.setState({
    assignments: [assignmentOf('block')],
    shifts: [
      { ...edited, notes: 'Swapped', userEditedFields: [] },
      { ...edited, id: 'given', userEditedFields: ['assignmentId'] },
    ],
    timesheets: [approvedTimesheetOf('week', [])],
  });
  // A function, so that each call reads the store anew, before and after the saves.
  const leftIds = () =>
    state()
      .shifts.filter(leftOutBySigning(state()))
      .map(({ id }) => id);
  expect(leftIds()).toEqual(['left out']);

  setClock('2026-03-10T16:00:00.000Z');
  // New notes must not change the answer for either shift, although both are saved with their
  // assignment in the input.
  for (const shift of state().shifts) state().saveShift({ ...shift, notes: 'Swapped with Amy' });
  expect(leftIds()).toEqual(['left out']);
});
