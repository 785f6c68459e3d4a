import type { DateKey } from '../values/date-key';
import type { Timestamp } from '../values/timestamp';
import { HOUR_MS, MINUTE_MS } from './durations';
import { dateKeyToDate, toDateKey, wallHoursBetween } from './local-dates';
import { wallClockAt, type WallClock } from './wall-clock';
import { wallClockToInstant, zoneOffsetMs } from './zone-instants';

// Dates and times by the clock of a place, such as a hospital's. Without a zone they go by the clock
// of the phone, which may have flown home since.

/** What the clock shows at an instant. */
export function clockInZone(at: Timestamp | number, zone?: string): WallClock {
  const date = new Date(at);
  const shown = zone === undefined ? undefined : wallClockAt(date.getTime(), zone);
  return shown ?? { date: toDateKey(date), minutes: date.getHours() * 60 + date.getMinutes() };
}

/** The date of an instant. */
export function dateInZone(at: Timestamp | number, zone?: string): DateKey {
  return clockInZone(at, zone).date;
}

/** The instant at which a date begins, in milliseconds. */
export function startOfDateInZone(key: DateKey, zone?: string): number {
  if (zone === undefined) return dateKeyToDate(key).getTime();
  return wallClockToInstant(Date.parse(key), (instant) => zoneOffsetMs(instant, zone));
}

/** The instant at which the clock shows this, in milliseconds. */
export function instantInZone({ date, minutes }: WallClock, zone?: string): number {
  if (zone === undefined) return dateKeyToDate(date).setHours(0, minutes);
  const wall = Date.parse(date) + minutes * MINUTE_MS;
  return wallClockToInstant(wall, (instant) => zoneOffsetMs(instant, zone));
}

/** Hours by the clock on the wall: from 7 AM to 7 AM it is 24, also when the clocks change. */
export function wallHoursInZone(startMs: number, endMs: number, zone?: string): number {
  if (zone === undefined) return wallHoursBetween(startMs, endMs);
  const wallTime = (instant: number) => instant + zoneOffsetMs(instant, zone);
  return (wallTime(endMs) - wallTime(startMs)) / HOUR_MS;
}

/** A time of the phone that reads as the zone's does at an instant: pickers know no other zone. */
export function pickerDate(at: Timestamp, zone?: string): Date {
  return new Date(zone === undefined ? at : instantInZone(clockInZone(at, zone)));
}

/** The instant that was picked, in milliseconds. */
export function pickedInstant(shown: Date, zone?: string): number {
  const at = shown.getTime();
  return zone === undefined ? at : instantInZone(clockInZone(at), zone);
}
