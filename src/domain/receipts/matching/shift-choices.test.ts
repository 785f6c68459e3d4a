/*
 * Pins the full order of the choices for one receipt date, where the suggested shift is also one
 * of the days around it and so must be listed once.
 */
import { expect, test } from 'vitest';
import { shiftOn } from '../test-records';
import { shiftChoices } from './shift-choices';

test('the likeliest shifts stand first, then those of the nearest months', () => {
  const days = [
    '2016-03-05',
    '2025-02-01',
    '2025-03-02',
    '2025-03-04',
    '2025-03-05',
    '2025-03-06',
    '2025-03-20',
    '2025-04-01',
  ];
  const shifts = days.map((day) => shiftOn(day, { id: day }));
  // April is one month ahead and gets place 1, February one month back and gets 2, so April comes
  // first.
  expect(shiftChoices('2025-03-05', ['2025-03-06'], shifts)).toEqual([
    '2025-03-06',
    '2025-03-04',
    '2025-03-05',
    '2025-03-02',
    '2025-03-20',
    '2025-04-01',
    '2025-02-01',
    '2016-03-05',
  ]);
});
