import { CALENDAR_POLICY } from '../calendar/policy';
import { addDays, daysBetween } from '../dates/calendar-days';
import { HOUR_MS } from '../dates/durations';
import {
  dateKeyToDate,
  hoursBetween,
  shiftDateRange,
  timestampToDateKey,
  toDateKey,
  type DateRange,
} from '../dates/local-dates';
import { dateInZone } from '../dates/zone-times';
import type { TimeZone } from '../places/time-zones';
import type { AllDayRange, EventTime } from '../records/calendar-event';
import type { ShiftEditableField } from '../records/shift';
import type { DateKey } from '../values/date-key';
import { toTimestamp, type Timestamp } from '../values/timestamp';
import { isValidDateKey } from '../values/valid-date-key';

/** What says when a shift or a calendar event takes place. */
export type DaySubject = {
  start: Timestamp;
  end: Timestamp;
  /** Events say whether they cover whole days; shifts don't. */
  allDay?: boolean;
  dates?: AllDayRange;
  /** Only shifts have these two. */
  sourceDates?: AllDayRange;
  userEditedFields?: readonly ShiftEditableField[];
};

/** The longest timed shift that the calendar still shows on one day. */
export const SINGLE_DAY_MAX_HOURS = CALENDAR_POLICY.view.singleDayMaxHours;

const HALF_DAY_MS = 12 * HOUR_MS;

/** At least one day long, whatever the end says; nothing when the start is no date. */
export function allDayRange(startDate: string, endDateExclusive?: string): AllDayRange | undefined {
  const dayAfter = addDays(startDate, 1);
  // Also of 9999-12-31 there is no range: the day after it can't be written.
  if (!isValidDateKey(startDate) || !isValidDateKey(dayAfter)) return undefined;
  const ends =
    endDateExclusive !== undefined && daysBetween(startDate, endDateExclusive) >= 1
      ? endDateExclusive
      : dayAfter;
  return { startDate, endDateExclusive: ends };
}

export function allDayDayCount(range: AllDayRange): number {
  return daysBetween(range.startDate, range.endDateExclusive);
}

export function allDayLastDate(range: AllDayRange): DateKey {
  return addDays(range.endDateExclusive, -1);
}

/** The midnights between which the days lie where the phone is now. */
export function allDayLocalInstants(range: AllDayRange): { start: Timestamp; end: Timestamp } {
  return {
    start: toTimestamp(dateKeyToDate(range.startDate)),
    end: toTimestamp(dateKeyToDate(range.endDateExclusive)),
  };
}

/**
 * The days of an all-day event that was stored without them. Its midnights may be those of another
 * zone than today's; noon falls on the right date in both, unless they are half a day apart.
 */
export function legacyAllDayRange(start: Timestamp, end: Timestamp): AllDayRange | undefined {
  const dateAtNoon = (midnight: Timestamp) =>
    toDateKey(new Date(Date.parse(midnight) + HALF_DAY_MS));
  return allDayRange(dateAtNoon(start), dateAtNoon(end));
}

export function eventAllDayRange(event: DaySubject): AllDayRange | undefined {
  return event.allDay ? (event.dates ?? legacyAllDayRange(event.start, event.end)) : undefined;
}

export function eventTimeOf(event: DaySubject): EventTime {
  const range = eventAllDayRange(event);
  if (!range) return { kind: 'timed', start: event.start, end: event.end };
  const { startDate, endDateExclusive } = range;
  return { kind: 'allDay', startDate, endDateExclusive };
}

export function sameEventTime(a: DaySubject, b: DaySubject): boolean {
  const first = eventTimeOf(a);
  const second = eventTimeOf(b);
  if (first.kind === 'allDay' && second.kind === 'allDay') {
    return (
      first.startDate === second.startDate && first.endDateExclusive === second.endDateExclusive
    );
  }
  if (first.kind === 'timed' && second.kind === 'timed') {
    return sameInstant(first.start, second.start) && sameInstant(first.end, second.end);
  }
  return false;
}

/** Whether two texts name one instant, also when they are written with different offsets. */
export function sameInstant(a: Timestamp, b: Timestamp): boolean {
  return Date.parse(a) === Date.parse(b);
}

/** The dates that a shift or an event reaches into. */
export function eventDateRange(subject: DaySubject): DateRange {
  const range = subject.allDay === undefined ? subject.dates : eventAllDayRange(subject);
  return range ? daysOf(range) : shiftDateRange(subject.start, subject.end);
}

function daysOf(range: AllDayRange): DateRange {
  return { from: range.startDate, to: allDayLastDate(range) };
}

/** Gives an all-day event that was stored without its dates the dates it had. */
export function withAllDayDates<Event extends DaySubject>(event: Event): Event {
  if (!event.allDay || event.dates) return event;
  const dates = legacyAllDayRange(event.start, event.end);
  return dates ? { ...event, dates } : event;
}

/** The days that an all-day calendar event gives a shift, until the user sets its times. */
export function calendarOwnedDays(shift: DaySubject): DateRange | undefined {
  const { sourceDates, userEditedFields = [] } = shift;
  const timesEdited = userEditedFields.includes('start') || userEditedFields.includes('end');
  return sourceDates && !timesEdited ? daysOf(sourceDates) : undefined;
}

export function isCalendarOwnedAllDay(shift: DaySubject): boolean {
  return calendarOwnedDays(shift) !== undefined;
}

/** The date on which an instant falls where the phone is now. */
export const shiftDay = timestampToDateKey;

/** The dates of a shift or an event that covers whole days; nothing when it has hours. */
export function wholeDays(subject: DaySubject): DateRange | undefined {
  const owned = calendarOwnedDays(subject);
  if (owned) return owned;
  return (subject.allDay ?? subject.dates) ? eventDateRange(subject) : undefined;
}

/**
 * When a shift or an event begins and ends, in milliseconds. Whole days lie between the midnights
 * of where the phone is now: the stored ones are those of the place where they were synced.
 */
export function shiftInstants(subject: DaySubject): { start: number; end: number } {
  const days = wholeDays(subject);
  if (!days) return { start: Date.parse(subject.start), end: Date.parse(subject.end) };
  return {
    start: dateKeyToDate(days.from).getTime(),
    end: dateKeyToDate(addDays(days.to, 1)).getTime(),
  };
}

/** The days on which the calendar shows a shift: a night belongs to the day on which it starts. */
export function shiftCalendarDays(subject: DaySubject): DateRange {
  const days = wholeDays(subject);
  if (days) return days;

  if (hoursBetween(subject.start, subject.end) <= SINGLE_DAY_MAX_HOURS) {
    const from = timestampToDateKey(subject.start);
    return { from, to: from };
  }
  return shiftDateRange(subject.start, subject.end);
}

/** The one day that names a shift on the phone; what leaves it goes by the hospital's clock. */
export function shiftOwningDay(subject: DaySubject): DateKey {
  return shiftCalendarDays(subject).from;
}

/** Every day on which a receipt or a trip may belong to the shift. */
export function shiftTouchedDays(subject: DaySubject): DateRange {
  return calendarOwnedDays(subject) ?? eventDateRange(subject);
}

/** How many days after its start a shift ends: the "+1" behind the end time of a night. */
export function shiftEndDayOffset(start: Timestamp, end: Timestamp, zone?: TimeZone): number {
  const lastDay = dateInZone(Date.parse(end) - 1, zone);
  return Math.max(0, daysBetween(dateInZone(start, zone), lastDay));
}
