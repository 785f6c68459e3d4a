import type { DateKey } from '../values/date-key';
import { isValidDateKey } from '../values/valid-date-key';
import { DAY_MS } from './durations';

// Days are counted between UTC midnights: there a change of the clocks adds or loses no day.
function utcMidnight(key: DateKey): number {
  return isValidDateKey(key) ? Date.parse(key) : Number.NaN;
}

/** The date so many whole days later; text that is no valid key when `key` is none. */
export function addDays(key: DateKey, days: number): DateKey {
  const date = new Date(utcMidnight(key) + Math.trunc(days) * DAY_MS);
  const year = String(date.getUTCFullYear()).padStart(4, '0');
  return `${year}-${twoDigits(date.getUTCMonth() + 1)}-${twoDigits(date.getUTCDate())}`;
}

/** So many days in a row. */
export function daysFrom(first: DateKey, count: number): DateKey[] {
  return Array.from({ length: count }, (_, at) => addDays(first, at));
}

/** Whole days from `a` to `b`, negative when `b` is earlier; NaN when either is no valid date. */
export function daysBetween(a: DateKey, b: DateKey): number {
  return (utcMidnight(b) - utcMidnight(a)) / DAY_MS;
}

/** A day as a number, for rules that compare thousands of them; NaN for no valid date. */
export function dayNumber(key: DateKey): number {
  return utcMidnight(key) / DAY_MS;
}

/** How many days a range has, with its first and its last one. */
export function dayCount(from: DateKey, to: DateKey): number {
  return daysBetween(from, to) + 1;
}

/** The last day of what is moved to another first day and lasts as long as before. */
export function movedLastDay(
  first: DateKey,
  { startDate, endDate }: { readonly startDate: DateKey; readonly endDate: DateKey },
): DateKey {
  return addDays(first, Math.max(0, daysBetween(startDate, endDate)));
}

export function isWithin(key: DateKey, from: DateKey, to: DateKey): boolean {
  return from <= key && key <= to;
}

export function earlierDay(a: DateKey, b: DateKey): DateKey {
  return a < b ? a : b;
}

export function laterDay(a: DateKey, b: DateKey): DateKey {
  return a > b ? a : b;
}

export function yearOf(key: DateKey): number {
  return Number(key.slice(0, 4));
}

export function twoDigits(value: number): string {
  return String(value).padStart(2, '0');
}
