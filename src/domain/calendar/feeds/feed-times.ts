import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../dates/durations';
import { wallClockToInstant, type OffsetAt } from '../../dates/zone-instants';

/** The zone in which a feed writes times. */
export type FeedZone = {
  readonly offsetAt: OffsetAt;
  /** The feed names no zone, so that times are those of wherever the phone is. */
  readonly isPhones?: boolean;
};

/** A time as a feed writes it. */
export type FeedTime = {
  /** What clocks show, as if it were a time of UTC. Of a whole day it is midnight. */
  readonly wall: number;
  readonly isDate: boolean;
  readonly zone: FeedZone;
};

export type EventLength = {
  readonly ms: number;
  /** A night from 7 PM to 7 AM ends at 7 AM, also when the clocks change meanwhile. */
  readonly byTheClock: boolean;
};

/** One of a list, which may tell how long its occurrence lasts. */
export type ListedTime = FeedTime & { readonly length?: EventLength };

export const UTC: FeedZone = { offsetAt: () => 0 };

// Google writes some days as "20131210Z".
const WRITTEN = /^(\d{4})-?(\d\d)-?(\d\d)(?:T(\d\d):?(\d\d):?(\d\d)?(Z)?|Z)?$/i;

// 400 years have a whole number of weeks and the same calendar as the 400 before. Without them,
// `Date.UTC` takes the year 1, with which some programs begin a time zone, for 1901.
const CALENDAR_CYCLE_MS = 146_097 * DAY_MS;

/**
 * Reads "20250303", "20250303T070000" and "20250303T130000Z"; nothing when there is no such day.
 */
export function readTime(text: string, zone: FeedZone): FeedTime | undefined {
  const [, year, month, day, hour, minute, second, utc] = WRITTEN.exec(text.trim()) ?? [];
  if (!year || !month || !day) return undefined;
  const date = utcDay(Number(year), Number(month), Number(day));
  const clock =
    Number(hour ?? 0) * HOUR_MS + Number(minute ?? 0) * MINUTE_MS + Number(second ?? 0) * 1000;
  const isDay = new Date(date).getUTCDate() === Number(day) && Number(month) <= 12;
  if (!isDay || clock > DAY_MS) return undefined;
  return { wall: date + clock, isDate: hour === undefined, zone: utc ? UTC : zone };
}

/** Midnight of a day, in UTC. Months count from 1; those beyond a year's end belong to the next. */
export function utcDay(year: number, month: number, day: number): number {
  return Date.UTC(year + 400, month - 1, day) - CALENDAR_CYCLE_MS;
}

export function instantOf({ wall, zone }: Pick<FeedTime, 'wall' | 'zone'>): number {
  return wallClockToInstant(wall, zone.offsetAt);
}

/** What clocks show at a time in another zone. */
export function wallIn(time: FeedTime, zone: FeedZone): number {
  if (time.zone === zone) return time.wall;
  const instant = instantOf(time);
  return instant + zone.offsetAt(instant);
}

/**
 * Gives a time that belongs to a series the form of its start. Some programs name an occurrence
 * with hours by its day alone, or a whole day by its midnight.
 */
export function timeInSeries(time: FeedTime, start: FeedTime): FeedTime {
  if (time.isDate === start.isDate) return time;
  // Of a whole day, the start is a midnight itself.
  const sinceMidnight = start.wall - midnightOf(start.wall);
  return { ...start, wall: midnightOf(time.wall) + sinceMidnight };
}

function midnightOf(wall: number): number {
  return Math.floor(wall / DAY_MS) * DAY_MS;
}

const DURATION = /^([+-])?P(?:(\d+)W)?(?:(\d+)D)?(?:T(?:(\d+)H)?(?:(\d+)M)?(?:(\d+)S)?)?$/i;

/** Reads "PT12H" or "P2D"; in milliseconds. */
export function readDuration(text: string): number | undefined {
  const [written, sign, ...parts] = DURATION.exec(text.trim()) ?? [];
  if (written === undefined) return undefined;
  const [weeks = 0, days = 0, hours = 0, minutes = 0, seconds = 0] = parts.map((part) =>
    Number(part ?? 0),
  );
  const length =
    (7 * weeks + days) * DAY_MS + hours * HOUR_MS + minutes * MINUTE_MS + seconds * 1000;
  return sign === '-' ? -length : length;
}

export function lengthBetween(start: FeedTime, end: FeedTime): EventLength {
  const byTheClock = end.zone === start.zone;
  const ms = byTheClock ? end.wall - start.wall : instantOf(end) - instantOf(start);
  return { ms, byTheClock };
}

/** Reads a time, or a period: "20250303T130000Z/PT12H", or with its end behind the slash. */
export function readListedTime(text: string, zone: FeedZone): ListedTime | undefined {
  const [first = '', rest] = text.split('/', 2);
  const start = readTime(first, zone);
  if (!start || rest === undefined) return start;
  const end = readTime(rest, zone);
  const length = end
    ? lengthBetween(start, end)
    : { ms: readDuration(rest) ?? Number.NaN, byTheClock: false };
  return isPossible(length) ? { ...start, length } : undefined;
}

const LONGEST_MS = 3_660 * DAY_MS;

export function isPossible({ ms }: EventLength): boolean {
  return Math.abs(ms) <= LONGEST_MS;
}
