/*
 * Covers how typed miles become a number, what an empty form reports as missing, and the round
 * trip from a stored record to form texts and back through the schema.
 */
import { expect, test } from 'vitest';
import type { Trip } from '@/domain/records/trip';
import { formIssues } from '@/ui/forms/form-issues';
import { parseMiles, tripFormDefaults, tripFormSchema } from './trip-form';

const NOW = '2026-03-05T12:00:00.000Z';
const trip: Trip = {
  id: 't',
  createdAt: NOW,
  updatedAt: NOW,
  date: '2026-03-05',
  from: 'Hotel',
  to: 'Mercy',
  miles: 12.5,
  purpose: 'Shift',
  roundTrip: true,
};

// A comma is read both ways: "12,5" has a decimal part, while "1,250" groups thousands. 10000 is
// the upper limit itself and still passes; zero, negatives and an empty text give undefined, not
// 0.
test.each([
  ['12,5', 12.5],
  [' 7 ', 7],
  ['1,250', 1250],
  ['10000', 10_000],
  ['1e9', undefined],
  ['0', undefined],
  ['-3', undefined],
  ['abc', undefined],
  ['', undefined],
])('"%s" is read as %s miles', (text, miles) => {
  expect(parseMiles(text)).toBe(miles);
});

test('a new trip says what it lacks, in the order of its fields', () => {
  const empty = tripFormDefaults(undefined, '2026-03-05');
  expect(formIssues(tripFormSchema, empty).map(({ message }) => message)).toEqual([
    'from',
    'to',
    'miles',
    'business purpose',
  ]);
  expect(empty.shiftChoice).toBeUndefined();
});

test('a trip comes out of its form as it went in, also one without a shift', () => {
  const { date, from, to, miles, purpose, roundTrip } = trip;
  // The date passed here differs from the trip's own, which has to win. A trip without a shift
  // gives null, since undefined would mean that nobody has chosen yet.
  expect(tripFormSchema.parse(tripFormDefaults(trip, '2026-01-01'))).toEqual({
    date,
    from,
    to,
    miles,
    purpose,
    roundTrip,
    notes: undefined,
    shiftChoice: null,
  });
});
