/*
 * Checks the indexed search of shiftsAround against a plain filter over the whole list, for the
 * same ids in the same order.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { randomNumbers } from '../../../tests/random-numbers';
import { addDays, daysBetween } from '../dates/calendar-days';
import { shiftTouchedDays } from './shift-days';
import { shiftsAround } from './shifts-around';
import { allDayShiftOf, shiftOf } from './test-records';

afterEach(() => vi.unstubAllEnvs());

test('the shifts around a date are those that looking at every shift finds, wherever it is', () => {
  const random = randomNumbers(7);
  const shifts = Array.from({ length: 300 }, (_, i) => {
    const start = addDays('2025-01-01', random(200));
    // Occasional longer spans overlap many later, shorter shifts, so a search that stopped at the
    // first shift already over would miss them.
    const end = addDays(start, 1 + (random(10) === 0 ? random(60) : random(3)));
    return random(4) === 0
      ? allDayShiftOf(`${i}`, [start, end], '-05:00')
      : shiftOf(`${i}`, `${start} 19:00`, `${end} 07:00`);
  });
  // The phone travels with the user while the list stays the same.
  for (const zone of ['America/Chicago', 'Pacific/Kiritimati', 'Pacific/Pago_Pago']) {
    // The array is shared by all three zones, so touched days kept from one zone must be worked
    // out again in the next.
    vi.stubEnv('TZ', zone);
    for (let date = '2024-12-25'; date < '2025-09-30'; date = addDays(date, 4)) {
      const expected = shifts.filter((shift) => {
        const { from, to } = shiftTouchedDays(shift);
        // Within the shift's days neither distance is positive, so 0 wins; outside them the
        // positive one is the gap.
        return Math.max(0, daysBetween(date, from), daysBetween(to, date)) <= 2;
      });
      expect(shiftsAround(date, 2, shifts).map(({ shift }) => shift.id)).toEqual(
        expected.map(({ id }) => id),
      );
    }
  }
});
