/*
 * Checks on which day an assignment made for a shift starts and how far it reaches. One test
 * varies the shifts around a first night on 7 March; the other sets the day in the hospital's time
 * zone against the day that a caller asks for.
 */
import { expect, test } from 'vitest';
import type { Shift } from '../records/shift';
import { shiftOf } from '../shifts/test-records';
import { startingDays } from './starting-days';

const location = 'Mercy General, Duluth, MN';
const night = (date: string, fields: Partial<Shift> = {}) =>
  shiftOf(date, `${date} 19:00`, `${date} 23:00`, { title: 'ED night', location, ...fields });
const first = night('2026-03-07');

test('an assignment reaches to the last shift like its own in that month that has none', () => {
  const lastDay = (...others: Shift[]) =>
    startingDays(first, [first, ...others], undefined).lastShiftDay;
  expect(lastDay(night('2026-03-01'), night('2026-04-04'))).toBe('2026-03-07');
  // Case and double spaces in a title make no difference, and the list is out of order, as the
  // latest day counts and not the last entry.
  expect(lastDay(night('2026-03-21', { title: 'ED  Night' }), night('2026-03-14'))).toBe(
    '2026-03-21',
  );
  const others: Partial<Shift>[] = [
    { title: 'Clinic' },
    { location: 'St. Luke’s, Duluth, MN' },
    { assignmentId: 'march' },
    { deletedAt: first.createdAt },
    { sourceState: 'cancelled' },
  ];
  // All five are passed at once: if a single one were taken for the same work, the result would be
  // 28 March.
  expect(lastDay(...others.map((fields) => night('2026-03-28', fields)))).toBe('2026-03-07');
  const known = { ...first, hospitalId: 'mercy' };
  const elsewhere = night('2026-03-28', { hospitalId: 'luke' });
  expect(startingDays(known, [known, elsewhere], undefined).lastShiftDay).toBe('2026-03-07');
});

test('its days are those of the hospital, wherever the phone is', () => {
  // In Los Angeles, 06:30 UTC on 8 March is 22:30 on the 7th.
  const late = { ...first, start: '2026-03-08T06:30:00Z', end: '2026-03-08T14:00:00Z' };
  const start = (asked?: string) => startingDays(late, [late], 'America/Los_Angeles', asked);
  // The phone's day is that of a caller who knows no hospital.
  for (const asked of [undefined, '2026-03-08', '2026-03-07']) {
    expect(start(asked).startDate).toBe('2026-03-07');
  }
  // In its editor, a shift may be about to move.
  expect(start('2026-03-20')).toEqual({ startDate: '2026-03-20', lastShiftDay: '2026-03-20' });
});
