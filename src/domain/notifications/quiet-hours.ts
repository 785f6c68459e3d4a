import { MINUTE_MS } from '../dates/durations';
import type { QuietHours } from '../records/notification-preferences';

// Quiet hours go by the clock of where the phone is.

const DAY_MINUTES = 24 * 60;

function minuteOfDay(time: string): number {
  const [hours, minutes] = time.split(':').map(Number);
  return hours! * 60 + minutes!;
}

const minuteOf = (moment: Date): number => moment.getHours() * 60 + moment.getMinutes();

export function isQuietAt(moment: Date, quietHours: QuietHours): boolean {
  if (!quietHours.enabled) return false;
  const start = minuteOfDay(quietHours.start);
  const end = minuteOfDay(quietHours.end);
  const minute = minuteOf(moment);
  return start <= end ? start <= minute && minute < end : minute >= start || minute < end;
}

/** The moment itself, or the end of the quiet hours that it lies in. */
export function outsideQuietHours(moment: Date, quietHours: QuietHours): Date {
  if (!isQuietAt(moment, quietHours)) return moment;
  const minutesLeft =
    (minuteOfDay(quietHours.end) - minuteOf(moment) + DAY_MINUTES) % DAY_MINUTES;
  const wholeMinute = Math.floor(moment.getTime() / MINUTE_MS) * MINUTE_MS;
  const end = new Date(wholeMinute + minutesLeft * MINUTE_MS);
  if (end.getTimezoneOffset() === moment.getTimezoneOffset()) return end;

  // The clocks change in between, and may skip the very minute at which the quiet hours end.
  let next = new Date(wholeMinute);
  for (let steps = 0; steps < 2 * DAY_MINUTES && isQuietAt(next, quietHours); steps += 1) {
    next = new Date(next.getTime() + MINUTE_MS);
  }
  return next;
}

/** When to alert at a given time: never in quiet hours, unless waiting for their end is too late. */
export function timedAlertTime(
  wanted: Date,
  expiresAt: Date | undefined,
  quietHours: QuietHours,
): Date {
  const moved = outsideQuietHours(wanted, quietHours);
  return expiresAt && moved >= expiresAt ? wanted : moved;
}
