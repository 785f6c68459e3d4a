import { expect, test } from 'vitest';
import { formatWeekdayRange } from './format-dates';
import {
  addMonths,
  monthDays,
  monthWeeks,
  startOfWeek,
  weekdayOrder,
  weekStartFromIsoDay,
} from './weeks-and-months';

test('a week starts where the device says', () => {
  expect([1, 6, 7, 0, 8, 1.5, undefined].map(weekStartFromIsoDay)).toEqual([1, 6, 0, 0, 0, 0, 0]);
  expect(weekdayOrder(1)).toEqual([1, 2, 3, 4, 5, 6, 0]);
  // 1 March 2026 is a Sunday, 7 March a Saturday.
  expect(startOfWeek('2026-03-01')).toBe('2026-03-01');
  expect(startOfWeek('2026-03-01', 1)).toBe('2026-02-23');
  expect(startOfWeek('2026-03-07', 6)).toBe('2026-03-07');
});

test.each([
  ['2026-02-14', 0, 4, '2026-02-01'],
  ['2026-02-14', 1, 5, '2026-01-26'],
  ['2026-08-31', 0, 6, '2026-07-26'],
  ['2026-08-01', 1, 6, '2026-07-27'],
  ['2026-03-31', 0, 5, '2026-03-01'],
  ['2026-03-31', 1, 6, '2026-02-23'],
])('the month of %s with weeks from day %i has %i rows from %s', (day, start, count, first) => {
  const rows = monthWeeks(day, start);
  expect([rows.length, rows[0]?.[0]]).toEqual([count, first]);
});

test('months are counted as months, whatever the day', () => {
  expect(addMonths('2026-01-31', 1)).toBe('2026-02-01');
  expect(addMonths('2025-12-15', 1)).toBe('2026-01-01');
  expect(addMonths('2025-12-15', -12)).toBe('2024-12-01');
  expect(monthDays('2028-02-10')).toHaveLength(29);
});

test('a range of weekdays is written short', () => {
  expect(formatWeekdayRange('2026-03-02', '2026-03-04')).toBe('Mon – Wed');
  expect(formatWeekdayRange('2026-03-01', '2026-03-01')).toBe('Sun');
});
