import { expect, test } from 'vitest';
import { shiftOf } from '@/domain/shifts/test-records';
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
  useStore.setState({ shifts: nights, changedShiftIds: nights.map(({ id }) => id) });
  const lines = [lineOf('worked', '2026-03-02 19:00', '2026-03-03 07:00')];
  state().replaceTimesheet(approvedTimesheetOf('week', lines, { status: 'submitted' }));
  expect(state().shifts).toBe(nights);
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
  expect(state().shifts[1]).toBe(copy);
});
