import { MINUTE_MS } from '@/domain/dates/durations';
import {
  formatDateBeside,
  formatDateKey,
  formatShortDateKey,
  formatTime,
  monthName,
} from '@/domain/dates/format-dates';
import { timestampToDateKey } from '@/domain/dates/local-dates';
import { weekdayOf } from '@/domain/dates/weeks-and-months';
import { dateInZone } from '@/domain/dates/zone-times';
import type { TimeZone } from '@/domain/places/time-zones';
import { keepTogether } from '@/domain/text/phrases';
import type { DateKey } from '@/domain/values/date-key';
import type { Timestamp } from '@/domain/values/timestamp';
import { clock } from '@/platform/clock';

const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'] as const;

const LONG_WEEKDAYS = [
  'Sunday',
  'Monday',
  'Tuesday',
  'Wednesday',
  'Thursday',
  'Friday',
  'Saturday',
] as const;

/** "Mar 3" */
export function shortDate(date: DateKey): string {
  return formatShortDateKey(date);
}

/** "March 3, 2025" */
export function longDate(at: Timestamp): string {
  const date = timestampToDateKey(at);
  return `${monthName(date)} ${Number(date.slice(8))}, ${Number(date.slice(0, 4))}`;
}

/** "Monday, March 3" */
export function dayTitle(date: DateKey): string {
  return `${LONG_WEEKDAYS[weekdayOf(date)]}, ${monthName(date)} ${Number(date.slice(8))}`;
}

/** "7:00 AM", where the phone is now, and never broken in two. */
export function time(at: Timestamp): string {
  return keepTogether(formatTime(at));
}

/** "Mon" */
export function weekday(date: DateKey): string {
  return WEEKDAYS[weekdayOf(date)] ?? '';
}

/** "Mon, Mar 3, 2025" */
export function weekdayDate(date: DateKey): string {
  return `${weekday(date)}, ${formatDateKey(date)}`;
}

/**
 * "Mon, Mar 3, 7:00 PM", by the clock of the zone, or else of the phone; with the year when it isn't
 * that of a date given beside it.
 */
export function dayTime(at: Timestamp, beside?: DateKey, zone?: TimeZone): string {
  const day = dateInZone(at, zone);
  const shown = keepTogether(formatTime(at, zone));
  return `${weekday(day)}, ${formatDateBeside(day, beside ?? day)}, ${shown}`;
}

/** How long ago: "just now", "5m ago", "2d ago"; "never" without a time. */
export function relative(at: Timestamp | null | undefined): string {
  if (!at) return 'never';
  const minutes = Math.round((clock.now().getTime() - Date.parse(at)) / MINUTE_MS);
  if (minutes < 1) return 'just now';
  if (minutes < 60) return `${minutes}m ago`;
  const hours = Math.round(minutes / 60);
  return hours < 24 ? `${hours}h ago` : `${Math.round(hours / 24)}d ago`;
}
