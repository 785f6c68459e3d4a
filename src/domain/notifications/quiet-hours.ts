import { MINUTE_MS } from '../dates/durations';
import { clockInZone } from '../dates/zone-times';
import type { QuietHours } from '../records/notification-preferences';

// Quiet hours go by the clock of where the phone is. Its zone has to be named after a flight: until
// the app starts anew, its own dates are still those of the place before.

const DAY_MINUTES = 24 * 60;

function minuteOfDay(time: string): number {
  const [hours, minutes] = time.split(':').map(Number);
  return hours! * 60 + minutes!;
}

const minuteOf = (moment: Date, zone?: string): number =>
  clockInZone(moment.getTime(), zone).minutes;

export function isQuietAt(moment: Date, quietHours: QuietHours, zone?: string): boolean {
  if (!quietHours.enabled) return false;
  const start = minuteOfDay(quietHours.start);
  const end = minuteOfDay(quietHours.end);
  const minute = minuteOf(moment, zone);
  return start <= end ? start <= minute && minute < end : minute >= start || minute < end;
}

/** The moment itself, or the end of the quiet hours that it lies in. */
export function outsideQuietHours(moment: Date, quietHours: QuietHours, zone?: string): Date {
  if (!isQuietAt(moment, quietHours, zone)) return moment;
  const endMinute = minuteOfDay(quietHours.end);
  const minutesLeft = (endMinute - minuteOf(moment, zone) + DAY_MINUTES) % DAY_MINUTES;
  const wholeMinute = Math.floor(moment.getTime() / MINUTE_MS) * MINUTE_MS;
  const end = new Date(wholeMinute + minutesLeft * MINUTE_MS);
  if (minuteOf(end, zone) === endMinute) return end;

  // The clocks change in between, and may skip the very minute at which the quiet hours end.
  let next = new Date(wholeMinute);
  for (let steps = 0; steps < 2 * DAY_MINUTES && isQuietAt(next, quietHours, zone); steps += 1) {
    next = new Date(next.getTime() + MINUTE_MS);
  }
  return next;
}

/** When to alert at a given time: never in quiet hours, unless waiting for their end is too late. */
export function timedAlertTime(
  wanted: Date,
  expiresAt: Date | undefined,
  quietHours: QuietHours,
  zone?: string,
): Date {
  const moved = outsideQuietHours(wanted, quietHours, zone);
  return expiresAt && moved >= expiresAt ? wanted : moved;
}
