import type { DateKey } from '../values/date-key';
import { DAY_MS } from './durations';

const DATE_KEY_FORM = /^\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])$/;

/** Dates found valid so far: loading and long lists ask for the same few thousand every time. */
const validKeys = new Set<string>();

/** Whether the text is a date of the calendar, written as "YYYY-MM-DD". */
export function isValidDateKey(text: string): boolean {
  if (validKeys.has(text)) return true;
  if (!DATE_KEY_FORM.test(text)) return false;
  const time = Date.parse(text);
  // The parser carries 30 February over into March, so the date must read back as it was written.
  if (Number.isNaN(time) || !new Date(time).toISOString().startsWith(text)) return false;
  validKeys.add(text);
  return true;
}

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

/** Whole days from `a` to `b`, negative when `b` is earlier; NaN when either is no valid date. */
export function daysBetween(a: DateKey, b: DateKey): number {
  return (utcMidnight(b) - utcMidnight(a)) / DAY_MS;
}

export function isWithin(key: DateKey, from: DateKey, to: DateKey): boolean {
  return from <= key && key <= to;
}

export function twoDigits(value: number): string {
  return String(value).padStart(2, '0');
}
