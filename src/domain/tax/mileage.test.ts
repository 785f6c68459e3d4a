/*
 * Runs the mileage functions on hand-made trips and shifts. The first two tests go through
 * mileageTotals, so the rate lookup, the rounding of miles and the period filter are checked
 * together. The last one checks which shifts a trip's day brings up and in what order.
 */
import { expect, test } from 'vitest';
import type { Trip } from '../records/trip';
import { shiftOf } from '../shifts/test-records';
import { mileageTotals, suggestShiftForTrip, tripShiftCandidates } from './mileage';

function tripOf(date: string, miles: number, roundTrip = false): Trip {
  const at = '2026-01-01T12:00:00.000Z';
  const route = { from: 'Home', to: 'Alder', purpose: 'Shift' };
  return { id: date, createdAt: at, updatedAt: at, date, miles, roundTrip, ...route };
}

// Dates sit on the edges of the rate periods: 2023-12-31 precedes the first rate and gets it
// anyway, 67 × 10 = 670, and June 30 still has 72.5, so 24.6 miles are 1783.5, rounded to 1784.
test.each([
  ['2023-12-31', 10, false, 10, 670],
  ['2025-12-31', 40, true, 80, 5600],
  ['2026-06-30', 24.6, false, 24.6, 1784],
  ['2026-07-01', 10, false, 10, 760],
  // Doubled before it is rounded: 2 × 10.26 is 20.52.
  ['2026-07-01', 10.26, true, 20.5, 1558],
])('on %s, %d miles (there and back: %s) are %d and bring %i', (date, miles, back, all, cents) => {
  expect(mileageTotals([tripOf(date, miles, back)])).toMatchObject({
    trips: 1,
    miles: all,
    deductionCents: cents,
  });
});

test('totals add what each trip shows, within a period', () => {
  const trips = [tripOf('2026-01-01', 0.1), tripOf('2026-01-31', 0.2), tripOf('2026-02-01', 50)];
  // Both ends of the period count. The miles need a second rounding after the sum, as 0.1 + 0.2
  // isn't exactly 0.3 in floating point.
  const january = { from: '2026-01-01', to: '2026-01-31' };
  // 7.25 and 14.5 cents.
  expect(mileageTotals(trips, january)).toEqual({
    trips: 2,
    miles: 0.3,
    deductionCents: 22,
    rateNotes: [],
  });
});

test('a trip most likely served a shift of its day', () => {
  const shifts = [
    shiftOf('next', '2026-03-04 07:00', '2026-03-04 19:00'),
    shiftOf('night', '2026-03-02 19:00', '2026-03-03 07:00'),
    shiftOf('gone', '2026-03-03 07:00', '2026-03-03 19:00', { deletedAt: '2026-03-01' }),
    shiftOf('far', '2026-03-05 07:00', '2026-03-05 19:00'),
  ];
  // "next" comes before "night" in the input, so the expected order must come from the sort.
  const ids = tripShiftCandidates('2026-03-03', shifts).map(({ id }) => id);
  expect(ids).toEqual(['night', 'next']);
  expect(suggestShiftForTrip('2026-03-10', shifts)).toBeUndefined();
});
