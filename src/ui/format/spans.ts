import { formatDateRange } from '@/domain/dates/format-dates';
import type { CalendarEvent } from '@/domain/records/calendar-event';
import { showsTimeOnly } from '@/domain/shifts/agenda';
import { allDayLastDate, eventAllDayRange, shiftEndDayOffset } from '@/domain/shifts/shift-days';
import { keepTogether } from '@/domain/text/phrases';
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
};

/** The end time and, when it falls on a later day, how many days later: never broken in two. */
function endTime(start: Timestamp, end: Timestamp): string {
  const days = shiftEndDayOffset(start, end);
  return keepTogether(days > 0 ? `${time(end)} +${days}` : time(end));
}

/** "Mon, Mar 3, 7:00 PM – 7:00 AM +1"; the day is written as by `dayTime`. */
export function shiftSpan(start: Timestamp, end: Timestamp, beside?: DateKey): string {
  return `${dayTime(start, beside)}\u00a0– ${endTime(start, end)}`;
}

/** "7:00 PM – 7:00 AM +1" */
export function shiftTimeSpan(start: Timestamp, end: Timestamp): string {
  return `${time(start)}\u00a0– ${endTime(start, end)}`;
}

/** The days or the times of a calendar event. */
export function eventSpan(event: CalendarEvent): string {
  const range = eventAllDayRange(event);
  if (!range) return shiftSpan(event.start, event.end);
  return formatDateRange(range.startDate, allDayLastDate(range));
}

/** "All day · Mar 3 – Mar 5, 2025" */
export function allDaySpan(from: DateKey, to: DateKey): string {
  return `All day · ${formatDateRange(from, to)}`;
}

export function entrySpan(entry: EntryTimes, beside?: DateKey): string {
  const { start, end, from, to, allDay } = entry;
  return allDay ? allDaySpan(from, to) : shiftSpan(start, end, beside);
}

/** The span of an entry listed under a day, which needs no date of its own when it starts there. */
export function entrySpanUnder(entry: EntryTimes, day: DateKey): string {
  return showsTimeOnly(entry, day) ? shiftTimeSpan(entry.start, entry.end) : entrySpan(entry);
}
