import { shiftsOf } from '../assignments/assignment-shifts';
import type { AssignmentWork, WorkRecords } from '../billing/assignment-work';
import { addDays } from '../dates/calendar-days';
import { HOUR_MS } from '../dates/durations';
import type { DateRange } from '../dates/local-dates';
import { dateInZone } from '../dates/zone-times';
import { pathTo } from '../paths';
import type { Assignment } from '../records/assignment';
import type { Timesheet } from '../records/timesheet';
import { billingTimeZone } from '../shifts/hospital-days';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import type { Timestamp } from '../values/timestamp';
import { timesheetLinesFromShifts } from './lines';
import { timesheetOfWeek, timesheetPeriods } from './pay-weeks';

/** So long after its last shift the timesheet of a week is due. */
export const TIMESHEET_NUDGE_AFTER_HOURS = 24;

/** A week that ended more days ago than this is left alone. */
export const TIMESHEET_NUDGE_LOOKBACK_DAYS = 28;

/** A pay week whose timesheet is still to be submitted. */
export type TimesheetNudge = {
  key: string;
  assignment: Assignment;
  period: DateRange;
  /** The draft, if there is one. */
  timesheet?: Timesheet;
};

/** Only of assignments that use timesheets: those that have one, of whatever week. */
export function dueTimesheetNudges(
  { assignments, hospitals, shifts, timesheets }: WorkRecords,
  now: Timestamp,
  notifiedKeys: readonly string[],
): TimesheetNudge[] {
  // After ten years, most have ended long ago by the clocks of any hospital.
  const oldest = addDays(now.slice(0, 10), -TIMESHEET_NUDGE_LOOKBACK_DAYS - 1);
  return assignments
    .filter(({ endDate }) => endDate >= oldest)
    .filter(({ id }) => timesheets.some(({ assignmentId }) => assignmentId === id))
    .flatMap((assignment) =>
      dueWeeks(
        {
          assignment,
          hospital: findById(hospitals, assignment.hospitalId),
          shifts: shiftsOf(assignment.id, shifts),
          timesheets,
        },
        Date.parse(now),
        notifiedKeys,
      ),
    );
}

function dueWeeks(
  work: AssignmentWork,
  now: number,
  notifiedKeys: readonly string[],
): TimesheetNudge[] {
  const { assignment, hospital, timesheets } = work;
  const lastEnd = now - TIMESHEET_NUDGE_AFTER_HOURS * HOUR_MS;
  const today = dateInZone(now, billingTimeZone(hospital));
  const oldest = addDays(today, -TIMESHEET_NUDGE_LOOKBACK_DAYS);
  return timesheetPeriods(assignment).flatMap((period) => {
    const key = timesheetNudgeKey(assignment.id, period);
    if (period.to < oldest || notifiedKeys.includes(key)) return [];
    const timesheet = timesheetOfWeek(timesheets, assignment.id, period);
    if (timesheet && timesheet.status !== 'draft') return [];
    const lines = timesheetLinesFromShifts(work, period);
    const isDue = lines.length > 0 && lines.every(({ end }) => Date.parse(end) <= lastEnd);
    return isDue ? [{ key, assignment, period, ...(timesheet && { timesheet }) }] : [];
  });
}

/** Names a week, so that it is reminded of once. */
export function timesheetNudgeKey(assignmentId: Id, { from }: Pick<DateRange, 'from'>): string {
  return `${assignmentId}:${from}`;
}

/** What a reminder of these weeks opens. */
export function timesheetNudgeUrl(nudges: readonly TimesheetNudge[]): string {
  const [first] = nudges;
  if (!first) return pathTo();
  if (nudges.length === 1 && first.timesheet) return pathTo('timesheet', first.timesheet.id);
  const { id } = first.assignment;
  return nudges.every(({ assignment }) => assignment.id === id)
    ? pathTo('timesheets', id)
    : pathTo();
}
