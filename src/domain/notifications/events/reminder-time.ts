import { addDays } from '../../dates/calendar-days';
import { dateKeyToDate } from '../../dates/local-dates';
import type { DateKey } from '../../values/date-key';
import { toTimestamp, type Timestamp } from '../../values/timestamp';

const REMINDER_HOUR = 9;
export const REMINDER_LIFETIME_DAYS = 7;

/** The moment at which clocks show the full hour, where the phone is now. */
export function hourOf(date: DateKey, hour: number): Date {
  const time = dateKeyToDate(date);
  time.setHours(hour, 0, 0, 0);
  return time;
}

/** When to remind of something on a date. */
export function reminderTime(date: DateKey): Timestamp {
  return toTimestamp(hourOf(date, REMINDER_HOUR));
}

/** Of a reminder that comes on a date, or up to a week late if the app is not in use. */
export function remindOn(date: DateKey): { notBefore: Timestamp; expiresAt: Timestamp } {
  return {
    notBefore: reminderTime(date),
    expiresAt: reminderTime(addDays(date, REMINDER_LIFETIME_DAYS)),
  };
}
