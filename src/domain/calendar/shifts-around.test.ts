/*
 * The lookup by sorted spans has to find the same shifts as a plain filter over all 300, for 200
 * random dates.
 */
import { expect, test } from 'vitest';
import { randomNumbers } from '../../../tests/random-numbers';
import { addDays, daysBetween } from '../dates/calendar-days';
import { shiftOn } from '../receipts/test-records';
import { shiftTouchedDays } from './shift-days';
import { shiftsAround } from './shifts-around';

test('the shifts around a date are those that looking at every shift finds', () => {
  const random = randomNumbers(7);
  const shifts = Array.from({ length: 300 }, (_, i) => {
    const start = addDays('2025-01-01', random(200));
    // About one shift in ten may last weeks, so that some start long before a date and still reach
    // it.
    const days = random(10) === 0 ? random(60) : random(3);
    return shiftOn(start, { id: `${i}`, end: `${addDays(start, days)}T23:59:00.000Z` });
  });
  for (let round = 0; round < 200; round += 1) {
    const date = addDays('2024-12-20', random(240));
    const expected = shifts.filter((shift) => {
      const { from, to } = shiftTouchedDays(shift);
      return Math.max(0, daysBetween(date, from), daysBetween(to, date)) <= 2;
    });
    // The comparison covers the order too: results come as listed, not by start.
    expect(shiftsAround(date, 2, shifts).map(({ shift }) => shift)).toEqual(expected);
  }
});
