import type { BrandedDateKey, DateKey } from '../values/date-key';
import type { Timestamp } from '../values/timestamp';
import { isValidDateKey } from '../values/valid-date-key';
import { twoDigits } from './calendar-days';
import { HOUR_MS, MINUTE_MS } from './durations';

/** A span of calendar dates, both ends included. */
export type DateRange = { from: DateKey; to: DateKey };

// The phone's zone decides on which day an instant falls. `Date` asks for it each time, where a
// formatter made once would keep the zone of that moment, and these users travel.

/** The date of an instant where the phone is now. */
export function toDateKey(date: Date): DateKey {
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}

/** The same as a key that can't be mistaken for other text. Throws when the date holds no valid time. */
export function toBrandedDateKey(date: Date): BrandedDateKey {
  const key = toDateKey(date);
  if (!isValidDateKey(key)) throw new RangeError(`No valid date: ${key}`);
  return key as BrandedDateKey;
}

export function timestampToDateKey(timestamp: Timestamp): DateKey {
  return toDateKey(new Date(timestamp));
}

/** The moment a date begins where the phone is now; an invalid date when the key is no date. */
export function dateKeyToDate(key: DateKey): Date {
  if (!isValidDateKey(key)) return new Date(Number.NaN);
  const day = Number(key.slice(8));
  const date = new Date(2000, 0, 1);
  date.setFullYear(Number(key.slice(0, 4)), Number(key.slice(5, 7)) - 1, day);
  // Some countries skip the hour after midnight when summer time begins. The phone's script engine
  // then gives the last hour of the day before, and the browser's the first hour there is.
  return date.getDate() === day ? date : new Date(date.getTime() + HOUR_MS);
}

/** Hours really elapsed, also over a change of the clocks. */
export function hoursBetween(start: Timestamp, end: Timestamp): number {
  return (Date.parse(end) - Date.parse(start)) / HOUR_MS;
}

/** Hours by the clock on the wall: from 7 AM to 7 AM it is 24, also when the clocks change. */
export function wallHoursBetween(startMs: number, endMs: number): number {
  return (wallTime(endMs) - wallTime(startMs)) / HOUR_MS;
}

/** So much later by the clock on the wall: twelve hours after 7 PM it is 7 AM in any night. */
export function laterOnWall(date: Date, milliseconds: number): Date {
  return new Date(
    date.getFullYear(),
    date.getMonth(),
    date.getDate(),
    date.getHours(),
    date.getMinutes(),
    date.getSeconds(),
    date.getMilliseconds() + milliseconds,
  );
}

function wallTime(instant: number): number {
  return instant - new Date(instant).getTimezoneOffset() * MINUTE_MS;
}

/** The dates a shift touches. One that ends at midnight doesn't touch the day that begins there. */
export function shiftDateRange(start: Timestamp, end: Timestamp): DateRange {
  return {
    from: timestampToDateKey(start),
    to: toDateKey(new Date(Date.parse(end) - 1)),
  };
}
