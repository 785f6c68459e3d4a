/*
 * Checks counting and formatting of date keys, which depend on no zone, and the step between
 * instants and calendar days, which does. That step goes through `Date` and so follows the zone of
 * the process, which two tests replace by stubbing `TZ`. The hook after each test takes back the
 * stubbed zone and the mocked `Date` method, so later tests start from Chicago again.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { isValidDateKey } from '../values/valid-date-key';
import { addDays, daysBetween, isWithin } from './calendar-days';
import {
  formatDateKey,
  formatDateRange,
  formatDateRangeBeside,
  formatMonthYear,
  formatShortDateKey,
} from './format-dates';
import {
  dateKeyToDate,
  hoursBetween,
  shiftDateRange,
  timestampToDateKey,
  toDateKey,
} from './local-dates';
import { rangePeriod, yearPeriod } from './periods';

// These tests run in Chicago, which changed to summer time on 9 March 2025.

afterEach(() => {
  // A zone left behind would shift what later tests expect: in New York, 2025-03-05 begins at
  // 05:00 UTC, not at 06:00.
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

// Parts of days are cut towards zero, so -1.5 goes back one day and 1.9 goes on one. Years before
// 1000 need their zeros, as keys are compared as text.
test.each([
  ['2025-03-08', 1, '2025-03-09'],
  ['2025-03-09', 1, '2025-03-10'],
  ['2024-02-28', 1, '2024-02-29'],
  ['2025-01-31', 1, '2025-02-01'],
  ['2025-03-05', -1.5, '2025-03-04'],
  ['2025-03-05', 1.9, '2025-03-06'],
  ['0099-12-31', 1, '0100-01-01'],
])('%s and %d days is %s', (key, days, expected) => {
  expect(addDays(key, days)).toBe(expected);
});

test('days are counted on the calendar, hours as they really pass', () => {
  // Local midnights are only 47 hours apart here, UTC midnights 48, which gives two whole days.
  expect(daysBetween('2025-03-08', '2025-03-10')).toBe(2);
  expect(daysBetween('2025-03-09', '2025-03-05')).toBe(-4);
  expect(hoursBetween('2025-03-08T19:00:00-06:00', '2025-03-09T07:00:00-05:00')).toBe(11);
});

test('what is no date gives no date and never throws', () => {
  const results = [
    addDays('2025-02-30', 1),
    addDays('2025-03-05', Number.POSITIVE_INFINITY),
    timestampToDateKey('soon'),
    toDateKey(new Date(Number.NaN)),
  ];
  // Invalid dates don't throw here: their parts are NaN, which ends up in the text and makes it no
  // valid key.
  expect(results.filter(isValidDateKey)).toEqual([]);
  expect(daysBetween('2025-02-30', '2025-03-05')).toBeNaN();
  expect(dateKeyToDate('2025-02-30').getTime()).toBeNaN();
  expect(formatDateRange('soon', 'later')).toBe('soon – later');
});

test('an instant falls on the day of the place where the phone is', () => {
  const lateEvening = '2025-03-06T05:30:00.000Z';
  expect(timestampToDateKey(lateEvening)).toBe('2025-03-05');
  // `Date` is asked for the zone on each call, so the same instant moves from 23:30 in Chicago to
  // 00:30 the next day.
  vi.stubEnv('TZ', 'America/New_York');
  expect(timestampToDateKey(lateEvening)).toBe('2025-03-06');
});

test('a date begins at local midnight', () => {
  expect(dateKeyToDate('2025-03-05').toISOString()).toBe('2025-03-05T06:00:00.000Z');
  expect(toDateKey(dateKeyToDate('2025-03-09'))).toBe('2025-03-09');
});

test('a date without a midnight begins an hour later, also on phones', () => {
  vi.stubEnv('TZ', 'America/Havana');
  // Stands in for an engine that gives 23:00 of the day before. `getDate()` is then 8 instead of
  // 9, and the added hour leads to 05:00 UTC.
  vi.spyOn(Date.prototype, 'setFullYear').mockImplementation(function (this: Date) {
    return this.setTime(Date.parse('2025-03-08T23:00:00-05:00'));
  });
  expect(dateKeyToDate('2025-03-09').toISOString()).toBe('2025-03-09T05:00:00.000Z');
});

test('a range holds both its ends', () => {
  const within = ['2025-03-04', '2025-03-05', '2025-03-07', '2025-03-08'].filter((key) =>
    isWithin(key, '2025-03-05', '2025-03-07'),
  );
  expect(within).toEqual(['2025-03-05', '2025-03-07']);
});

test('dates read as US English', () => {
  expect(formatShortDateKey('2025-09-05')).toBe('Sep 5');
  expect(formatDateKey('2025-03-05')).toBe('Mar 5, 2025');
  expect(formatMonthYear('2025-12-05')).toBe('Dec 2025');
});

test.each([
  ['2025-03-05', '2025-03-05', 'Mar 5, 2025'],
  ['2025-03-28', '2025-04-02', 'Mar 28 – Apr 2, 2025'],
  ['2024-12-30', '2025-01-02', 'Dec 30, 2024 – Jan 2, 2025'],
])('%s to %s reads "%s"', (from, to, text) => {
  expect(formatDateRange(from, to)).toBe(text);
});

test.each([
  ['2025-03-05', '2025-03-09', 'Mar 5 – Mar 9'],
  ['2024-03-05', '2024-03-09', 'Mar 5 – Mar 9, 2024'],
  ['2024-12-30', '2025-01-02', 'Dec 30, 2024 – Jan 2, 2025'],
])('in 2025, %s to %s reads "%s"', (from, to, text) => {
  // The year is dropped only when both ends share it with the third date.
  expect(formatDateRangeBeside(from, to, '2025-06-01')).toBe(text);
});

test('periods carry their label', () => {
  expect(yearPeriod(2025)).toEqual({ from: '2025-01-01', to: '2025-12-31', label: '2025' });
  expect(rangePeriod('2025-03-05', '2025-03-09').label).toBe('Mar 5 – Mar 9, 2025');
});

test('a shift that ends at midnight stays within its day', () => {
  const night = shiftDateRange('2025-03-05T19:00:00-06:00', '2025-03-06T07:00:00-06:00');
  expect(night).toEqual({ from: '2025-03-05', to: '2025-03-06' });
  // One millisecond is taken off the end, so midnight counts as 23:59:59.999 on March 5.
  const day = shiftDateRange('2025-03-05T07:00:00-06:00', '2025-03-06T00:00:00-06:00');
  expect(day).toEqual({ from: '2025-03-05', to: '2025-03-05' });
});
