/*
 * Pins down which assignments take a day's shifts, which ones a single shift may go to, and how
 * the distance from a day orders them. The tests build their records with `assignmentOf` and
 * compare only ids, in order. Statuses rank active first, then submitted and approved together,
 * then closed.
 */
import { expect, test } from 'vitest';
import type { AssignmentStatus } from '../records/assignment';
import { assignmentOf } from '../shifts/test-records';
import { assignmentChoices, assignmentsOn, nearestFirst } from './assignments-by-day';

const block = { startDate: '2026-03-02', endDate: '2026-03-04', hospitalId: 'alder' };

test('on a day, each hospital has the assignments whose expenses are least settled', () => {
  // All begin on the same day, so only status, id and last day can make a difference.
  const until = (endDate: string, status: AssignmentStatus, hospitalId = 'h1') => {
    const id = `${hospitalId} ${status}`;
    return assignmentOf(id, { hospitalId, startDate: '2024-05-01', endDate, status });
  };
  const assignments = [
    until('2024-05-04', 'closed'),
    until('2024-05-03', 'approved'),
    until('2024-05-03', 'submitted'),
    until('2024-05-02', 'active'),
    until('2024-05-02', 'closed', 'h2'),
  ];
  const found = (date: string) => assignmentsOn(date, assignments).map(({ id }) => id);
  expect(found('2024-04-30')).toEqual([]);
  expect(found('2024-05-01')).toEqual(['h1 active', 'h2 closed']);
  // The active one ended the day before. Approved and submitted share a turn, so both stay, and
  // the id orders them.
  expect(found('2024-05-03')).toEqual(['h1 approved', 'h1 submitted']);
  expect(found('2024-05-04')).toEqual(['h1 closed']);
  expect(found('2024-05-05')).toEqual([]);
});

test('a shift can go to a closed assignment on its own days, or where it is already', () => {
  const assignments = [
    assignmentOf('paid', { ...block, endDate: '2026-03-09', status: 'closed' }),
    assignmentOf('sent', { ...block, endDate: '2026-03-05', status: 'submitted' }),
    assignmentOf('active', block),
  ];
  const choices = (day: string, chosenId?: string) =>
    assignmentChoices(assignments, day, chosenId).map(({ id }) => id);
  // All three have this day, so each distance is 0 and the stable sort keeps the order by status.
  expect(choices('2026-03-04')).toEqual(['active', 'sent', 'paid']);
  // Distance outranks status: "paid" has the day, "sent" ended 4 days before it and "active" 5.
  expect(choices('2026-03-09')).toEqual(['paid', 'sent', 'active']);
  expect(choices('2026-03-10')).toEqual(['sent', 'active']);
  expect(choices('2026-03-10', 'paid')).toEqual(['paid', 'sent', 'active']);
});

test('the assignments of a day come first, then those nearest to it', () => {
  const assignments = [
    assignmentOf('long-ago', { startDate: '2026-01-01', endDate: '2026-01-09' }),
    assignmentOf('next', { startDate: '2026-03-10', endDate: '2026-03-20' }),
    assignmentOf('last', { startDate: '2026-02-01', endDate: '2026-03-01' }),
    assignmentOf('current', block),
  ];
  // The distances are 0, 3, 6 and 54 days.
  const ids = nearestFirst(assignments, '2026-03-04').map(({ id }) => id);
  expect(ids).toEqual(['current', 'last', 'next', 'long-ago']);
});
