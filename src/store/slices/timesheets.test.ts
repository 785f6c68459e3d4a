import { expect, test } from 'vitest';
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
