import { z } from 'zod';
import type { DateKey } from '../values/date-key';
import { isValidDateKey } from '../values/valid-date-key';
import { addDays, daysBetween, daysFrom, twoDigits, yearOf } from './calendar-days';

/** The day on which weeks start: 0 is Sunday, 6 is Saturday. */
export const WeekStartDaySchema = z.int().min(0).max(6);
export type WeekStartDay = z.infer<typeof WeekStartDaySchema>;

export const DEFAULT_WEEK_START: WeekStartDay = 0;

const A_SUNDAY = '2000-01-02';

/** The first day of the week as a device names it, from 1 (Monday) to 7 (Sunday). */
export function weekStartFromIsoDay(value?: number): WeekStartDay {
  const isIsoDay = value !== undefined && Number.isInteger(value) && value >= 1 && value <= 7;
  return isIsoDay ? value % 7 : DEFAULT_WEEK_START;
}

export function weekdayOf(day: DateKey): number {
  return remainder(daysBetween(A_SUNDAY, day), 7);
}

/** The weekdays in the order in which a week shows them. */
export function weekdayOrder(weekStart: WeekStartDay = DEFAULT_WEEK_START): number[] {
  return Array.from({ length: 7 }, (_, index) => (weekStart + index) % 7);
}

export function startOfWeek(day: DateKey, weekStart: WeekStartDay = DEFAULT_WEEK_START): DateKey {
  return addDays(day, -remainder(weekdayOf(day) - weekStart, 7));
}

export function weekDays(day: DateKey, weekStart: WeekStartDay = DEFAULT_WEEK_START): DateKey[] {
  return daysFrom(startOfWeek(day, weekStart), 7);
}

export function shiftWeek(day: DateKey, weeks: number): DateKey {
  return addDays(day, 7 * weeks);
}

/** The month of a day, named by its first day. */
export function monthOf(day: DateKey): DateKey {
  return `${day.slice(0, 7)}-01`;
}

/** The months since the year 0. */
export function monthCount(day: DateKey): number {
  return yearOf(day) * 12 + Number(day.slice(5, 7)) - 1;
}

/** How many months later the month of `b` is than that of `a`. */
export function monthsBetween(a: DateKey, b: DateKey): number {
  return monthCount(b) - monthCount(a);
}

/** The month so many months later. It counts months, as no date need exist in the next one. */
export function addMonths(day: DateKey, months: number): DateKey {
  const count = monthCount(day) + months;
  const year = String(Math.floor(count / 12)).padStart(4, '0');
  return `${year}-${twoDigits(remainder(count, 12) + 1)}-01`;
}

/** The same day so many years later; February 28 where there is no 29th. */
export function addYears(day: DateKey, years: number): DateKey {
  const year = String(yearOf(day) + years).padStart(4, '0');
  const moved = `${year}${day.slice(4)}`;
  return isValidDateKey(moved) ? moved : `${year}-02-28`;
}

export function monthDays(day: DateKey): DateKey[] {
  const first = monthOf(day);
  return daysFrom(first, daysBetween(first, addMonths(day, 1)));
}

/** The rows of a month's grid, filled up with days of the months around it. */
export function monthWeeks(
  day: DateKey,
  weekStart: WeekStartDay = DEFAULT_WEEK_START,
): DateKey[][] {
  const nextMonth = addMonths(day, 1);
  const rows: DateKey[][] = [];
  let first = startOfWeek(monthOf(day), weekStart);
  while (first < nextMonth) {
    rows.push(weekDays(first, weekStart));
    first = shiftWeek(first, 1);
  }
  return rows;
}

/** What is left of a division, never below zero. */
function remainder(value: number, divisor: number): number {
  return ((value % divisor) + divisor) % divisor;
}
