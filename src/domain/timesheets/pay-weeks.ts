import { addDays, daysBetween, earlierDay, laterDay } from '../dates/calendar-days';
import type { DateRange } from '../dates/local-dates';
import { startOfWeek } from '../dates/weeks-and-months';
import type { Assignment } from '../records/assignment';
import { TIMESHEET_STATUSES, type Timesheet } from '../records/timesheet';
import type { DateKey } from '../values/date-key';
import type { Id } from '../values/id';

/** Hospitals pay by weeks that start on Sunday, wherever the user's calendar starts them. */
export const TIMESHEET_WEEK_START_DAY = 0;

/** The pay weeks of an assignment, cut to its first and last day. */
export function timesheetPeriods({
  startDate,
  endDate,
}: Pick<Assignment, 'startDate' | 'endDate'>): DateRange[] {
  const first = payWeekOf(startDate);
  const weeks = startDate <= endDate ? Math.floor(daysBetween(first, endDate) / 7) + 1 : 0;
  return Array.from({ length: weeks || 0 }, (_, week) => {
    const [from, to] = [addDays(first, 7 * week), addDays(first, 7 * week + 6)];
    return { from: laterDay(from, startDate), to: earlierDay(to, endDate) };
  });
}

/**
 * The timesheet of a pay week. It belongs to the whole week, since the assignment may have begun on
 * another day when it was made. Two phones may each have made one: what is signed counts first, then
 * what is submitted, then the last edit.
 */
export function timesheetOfWeek(
  timesheets: readonly Timesheet[],
  assignmentId: Id,
  { from }: DateRange,
): Timesheet | undefined {
  const week = payWeekOf(from);
  return timesheets
    .filter((other) => other.assignmentId === assignmentId && payWeekOf(other.periodStart) === week)
    .sort(
      (a, b) =>
        TIMESHEET_STATUSES.indexOf(b.status) - TIMESHEET_STATUSES.indexOf(a.status) ||
        Date.parse(b.updatedAt) - Date.parse(a.updatedAt),
    )[0];
}

/** From Sunday to Saturday, whatever the days of an assignment. */
export function wholeWeek(day: DateKey): DateRange {
  const from = payWeekOf(day);
  return { from, to: addDays(from, 6) };
}

/** The Sunday that names the pay week of a day. */
export function payWeekOf(day: DateKey): DateKey {
  return startOfWeek(day, TIMESHEET_WEEK_START_DAY);
}
