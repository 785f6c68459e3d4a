/*
 * Puts a notice about a past shift into one sentence: the recorded day and place first, then what
 * the calendar says now. `changeText` words each changed field, and equal wordings are merged.
 */
import { formatDateRange } from '@/domain/dates/format-dates';
import { dateInZone } from '@/domain/dates/zone-times';
import type { TimeZone } from '@/domain/places/time-zones';
import type { PastShiftCalendarValues, PastShiftNotice } from '@/domain/records/past-shift-notice';
import type { ShiftSourceField } from '@/domain/records/shift';
import { allDayLastDate } from '@/domain/shifts/shift-days';
import type { DateKey } from '@/domain/values/date-key';
import { shortDate } from '@/ui/format/dates';
import { shiftSpan, shiftTimeSpan } from '@/ui/format/spans';

/** What the calendar did to a past shift, in a sentence. */
export function pastNoticeText(
  { change, fields, calendar, record }: PastShiftNotice,
  place?: string,
  /** The hospital's. */
  zone?: TimeZone,
): string {
  // A shift of whole days already has its date; a timed one needs the zone, since the same moment
  // can fall on different days.
  const day = record.dates?.startDate ?? dateInZone(record.start, zone);
  const where = place ? `${shortDate(day)} at ${place}` : shortDate(day);
  // A notice without calendar values has nothing new to tell and reads as cancelled.
  if (change === 'cancelled' || !calendar) {
    return `Your calendar cancelled a past shift (${where}). Your record is unchanged.`;
  }
  // Start and end read the same, so that a moved shift is told of once.
  const changes = new Set(fields.map((field) => changeText(field, calendar, { day, zone })));
  return `Your calendar changed a past shift (${where}): now ${[...changes].join(', ')}. Your record is unchanged.`;
}

function changeText(
  field: ShiftSourceField,
  calendar: PastShiftCalendarValues,
  recorded: { day: DateKey; zone: TimeZone | undefined },
): string {
  const { title, location, start, end, dates } = calendar;
  if (field === 'title') return `titled “${title}”`;
  if (field === 'location') return location ? `at ${location}` : 'with no location';
  // The stored end is exclusive: an end of March 5 reads as “Mar 3 – Mar 4, 2026”.
  if (dates) return formatDateRange(dates.startDate, allDayLastDate(dates));
  const { day, zone } = recorded;
  // Only the start decides whether the date is repeated; an end on the next day still gives times
  // alone, marked “+1”.
  return dateInZone(start, zone) === day
    ? shiftTimeSpan(start, end, zone)
    : shiftSpan(start, end, undefined, zone);
}
