import { formatDateRange, formatTime } from '@/domain/dates/format-dates';
import { dateInZone } from '@/domain/dates/zone-times';
import type { TimeZone } from '@/domain/places/time-zones';
import type { CalendarEvent } from '@/domain/records/calendar-event';
import { showsTimeOnly } from '@/domain/shifts/agenda';
import { clockNameThere } from '@/domain/shifts/hospital-days';
import { allDayLastDate, eventAllDayRange, shiftEndDayOffset } from '@/domain/shifts/shift-days';
import { keepDots, keepTogether } from '@/domain/text/phrases';
import type { DateKey } from '@/domain/values/date-key';
import type { Timestamp } from '@/domain/values/timestamp';
import { dayTime, time } from './dates';

/** When an entry of the calendar takes place; `from` and `to` are its first and last day. */
export type EntryTimes = {
  readonly start: Timestamp;
  readonly end: Timestamp;
  readonly from: DateKey;
  readonly to: DateKey;
  readonly allDay?: boolean;
  /** That of the hospital. */
  readonly zone?: TimeZone;
};

// Times at a hospital go by its clock. Whoever reads them where clocks show another time is told so,
// and what it is there when the work begins.

/** The end time and, when it falls on a later day, how many days later: never broken in two. */
function endTime(start: Timestamp, end: Timestamp, zone?: TimeZone): string {
  const days = shiftEndDayOffset(start, end, zone);
  const shown = formatTime(end, zone);
  return keepTogether(days > 0 ? `${shown} +${days}` : shown);
}

/** " Pacific time (10:00 AM here)", with the day where that differs, too */
function clockNote(start: Timestamp, end: Timestamp, zone?: TimeZone): string {
  const name = clockNameThere(start, zone);
  // In the night in which only one of the two changes its clocks, they may agree at first.
  if (!name) return withSpace(clockNameThere(end, zone));
  const isSameDay = dateInZone(start, zone) === dateInZone(start);
  const here = isSameDay ? time(start) : dayTime(start);
  return `${withSpace(name)} (${here}\u00a0here)`;
}

const withSpace = (text: string | undefined) => (text ? ` ${text}` : '');

/** "Mon, Mar 3, 7:00 PM – 7:00 AM +1"; the day is written as by `dayTime`. */
export function shiftSpan(
  start: Timestamp,
  end: Timestamp,
  beside?: DateKey,
  zone?: TimeZone,
): string {
  const ends = endTime(start, end, zone);
  return `${dayTime(start, beside, zone)}\u00a0– ${ends}${clockNote(start, end, zone)}`;
}

/** "7:00 PM – 7:00 AM +1" */
export function shiftTimeSpan(start: Timestamp, end: Timestamp, zone?: TimeZone): string {
  const starts = keepTogether(formatTime(start, zone));
  return `${starts}\u00a0– ${endTime(start, end, zone)}${clockNote(start, end, zone)}`;
}

/** "Mon, Mar 3, 7:00 PM Pacific time" */
export function dayTimeThere(at: Timestamp, zone?: TimeZone): string {
  return `${dayTime(at, undefined, zone)}${withSpace(clockNameThere(at, zone))}`;
}

/** The days or the times of a calendar event. */
export function eventSpan(event: CalendarEvent, zone?: TimeZone): string {
  const range = eventAllDayRange(event);
  if (!range) return shiftSpan(event.start, event.end, undefined, zone);
  return keepDots(formatDateRange(range.startDate, allDayLastDate(range)));
}

/** "All day · Mar 3 – Mar 5, 2025" */
export function allDaySpan(from: DateKey, to: DateKey): string {
  return keepDots(`All day · ${formatDateRange(from, to)}`);
}

export function entrySpan(entry: EntryTimes, beside?: DateKey): string {
  const { start, end, from, to, allDay, zone } = entry;
  return allDay ? allDaySpan(from, to) : shiftSpan(start, end, beside, zone);
}

/** The span of an entry listed under a day, which needs no date of its own when it starts there. */
export function entrySpanUnder(entry: EntryTimes, day: DateKey): string {
  const { start, end, zone } = entry;
  const isOfDay = showsTimeOnly(entry, day) && dateInZone(start, zone) === day;
  return isOfDay ? shiftTimeSpan(start, end, zone) : entrySpan(entry);
}
