import type { DateKey } from '../values/date-key';
import type { Timestamp } from '../values/timestamp';
import { isValidDateKey } from '../values/valid-date-key';
import { twoDigits, yearOf } from './calendar-days';
import { weekdayOf } from './weeks-and-months';
import { clockInZone } from './zone-times';

// The names are written here and not taken from the platform: a date reads the same on every
// phone, and a list of a thousand dates needs no formatter. A text that is no date stays as it is.
// prettier-ignore
const MONTHS = [
  'January', 'February', 'March', 'April', 'May', 'June',
  'July', 'August', 'September', 'October', 'November', 'December',
] as const;

const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'] as const;

/** "March" */
export function monthName(key: DateKey): string {
  return MONTHS[Number(key.slice(5, 7)) - 1] ?? '';
}

/** "March 2025" */
export function monthTitle(key: DateKey): string {
  return `${monthName(key)} ${yearOf(key)}`;
}

/** "Mar" */
function shortMonthName(key: DateKey): string {
  return monthName(key).slice(0, 3);
}

/** "Mar 5" */
export function formatShortDateKey(key: DateKey): string {
  return isValidDateKey(key) ? `${shortMonthName(key)} ${Number(key.slice(8))}` : key;
}

/** "Mar 5, 2025" */
export function formatDateKey(key: DateKey): string {
  return isValidDateKey(key) ? `${formatShortDateKey(key)}, ${yearOf(key)}` : key;
}

/** "Mar 5" beside another date of its year, else "Mar 5, 2025". */
export function formatDateBeside(key: DateKey, other: DateKey): string {
  return key.slice(0, 4) === other.slice(0, 4) ? formatShortDateKey(key) : formatDateKey(key);
}

/** "Mar 2025" */
export function formatMonthYear(key: DateKey): string {
  return isValidDateKey(key) ? `${shortMonthName(key)} ${yearOf(key)}` : key;
}

/** "Mar 5 – Mar 9, 2025"; the first year is written only where it differs. */
export function formatDateRange(from: DateKey, to: DateKey): string {
  if (from === to) return formatDateKey(from);
  const sameYear = from.slice(0, 4) === to.slice(0, 4);
  return `${sameYear ? formatShortDateKey(from) : formatDateKey(from)} – ${formatDateKey(to)}`;
}

/** "7:00 AM", by the clock of the zone, or else of the phone. */
export function formatTime(at: Timestamp, zone?: string): string {
  const { minutes } = clockInZone(at, zone);
  const hours = Math.floor(minutes / 60);
  return `${hours % 12 || 12}:${twoDigits(minutes % 60)} ${hours < 12 ? 'AM' : 'PM'}`;
}

/** "Mar 5, 2025, 7:00 AM", by the same clock. */
export function formatDateTime(at: Timestamp, zone?: string): string {
  return `${formatDateKey(clockInZone(at, zone).date)}, ${formatTime(at, zone)}`;
}

/** "Mar 5 – Mar 9" beside another date of their year, else with the year. */
export function formatDateRangeBeside(from: DateKey, to: DateKey, other: DateKey): string {
  const isSameYear = [from, to].every((key) => key.slice(0, 4) === other.slice(0, 4));
  if (!isSameYear) return formatDateRange(from, to);
  return `${formatShortDateKey(from)} – ${formatShortDateKey(to)}`;
}

/** "Mon – Wed", or "Mon" for one day. */
export function formatWeekdayRange(from: DateKey, to: DateKey): string {
  const [first, last] = [from, to].map((key) => WEEKDAYS[weekdayOf(key)] ?? key);
  return from === to ? `${first}` : `${first} – ${last}`;
}
