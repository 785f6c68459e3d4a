/*
 * Checks which shift a trip gets and which are offered, with one night shift and one day shift to
 * choose from.
 */
import { expect, test } from 'vitest';
import type { Shift } from '@/domain/records/shift';
import { tripShiftChoices } from './trip-edit';

/**
 * Times without a zone are read as local, so the shifts fall on the same calendar days wherever
 * the test runs.
 */
const shift = (id: string, start: string, end: string): Shift => ({
  id,
  title: id,
  start: new Date(start).toISOString(),
  end: new Date(end).toISOString(),
  source: 'manual',
  createdAt: '2026-03-01T00:00:00.000Z',
  updatedAt: '2026-03-01T00:00:00.000Z',
});

const shifts = [
  shift('night', '2026-03-10T19:00', '2026-03-11T07:00'),
  shift('day', '2026-03-14T07:00', '2026-03-14T19:00'),
];

// An undefined choice lets a suggestion in, while null is a chosen "none". The night shift ends on
// the 11th, so a trip on the 12th is still near it.
test.each([
  ['the day after a night suggests it', '2026-03-12', undefined, 'night', true, [null, 'night']],
  ['two days after it there is no shift', '2026-03-16', undefined, null, false, [null]],
  ['none is a choice too', '2026-03-12', null, null, false, [null, 'night']],
  ['one that is far away stays', '2026-03-12', 'day', 'day', false, ['day', null, 'night']],
  ['and so does one that is gone', '2026-03-16', 'gone', 'gone', false, ['gone', null]],
])('%s', (_, date, shiftChoice, chosen, isSuggested, offered) => {
  expect(tripShiftChoices({ date, shiftChoice }, shifts)).toEqual({ chosen, isSuggested, offered });
});

// The stored day shift is two days from the trip, so only the third argument keeps it on offer.
test('the shift that a trip has stays on offer while another is chosen', () => {
  const choose = (shiftChoice: string | null) =>
    tripShiftChoices({ date: '2026-03-12', shiftChoice }, shifts, 'day').offered;
  expect(choose('day')).toEqual(['day', null, 'night']);
  expect(choose(null)).toEqual(['day', null, 'night']);
  expect(choose('night')).toEqual(['day', null, 'night']);
});
