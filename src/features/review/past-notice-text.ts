import { formatDateRange } from '@/domain/dates/format-dates';
import { hoursBetween, timestampToDateKey } from '@/domain/dates/local-dates';
import type { PastShiftCalendarValues, PastShiftNotice } from '@/domain/records/past-shift-notice';
import type { ShiftSourceField } from '@/domain/records/shift';
import { allDayLastDate } from '@/domain/shifts/shift-days';
import type { DateKey } from '@/domain/values/date-key';
import { shortDate, time } from '@/ui/format/dates';
import { shiftSpan, shiftTimeSpan } from '@/ui/format/spans';

/** What the calendar did to a past shift, in a sentence. */
export function pastNoticeText(
  { change, fields, calendar, record }: PastShiftNotice,
  place?: string,
): string {
  const day = record.dates?.startDate ?? timestampToDateKey(record.start);
  const where = place ? `${shortDate(day)} at ${place}` : shortDate(day);
  if (change === 'cancelled' || !calendar) {
    return `Your calendar cancelled a past shift (${where}). Your record is unchanged.`;
  }
  // Start and end read the same, so that a moved shift is told of once.
  const changes = new Set(fields.map((field) => changeText(field, calendar, day)));
  return `Your calendar changed a past shift (${where}): now ${[...changes].join(', ')}. Your record is unchanged.`;
}

function changeText(
  field: ShiftSourceField,
  calendar: PastShiftCalendarValues,
  recordedDay: DateKey,
): string {
  const { title, location, start, end, dates } = calendar;
  if (field === 'title') return `titled “${title}”`;
  if (field === 'location') return location ? `at ${location}` : 'with no location';
  if (dates) return formatDateRange(dates.startDate, allDayLastDate(dates));
  if (timestampToDateKey(start) !== recordedDay) return shiftSpan(start, end);
  // A shift that now lasts a day longer would read as before.
  if (hoursBetween(start, end) >= 24) return shiftTimeSpan(start, end);
  return `${time(start)} – ${time(end)}`;
}
