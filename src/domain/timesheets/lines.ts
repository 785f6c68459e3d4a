import type { AssignmentWork } from '../billing/assignment-work';
import { isPaidAsCall, termsOfShift, type PricedBy } from '../billing/pay';
import { addDays } from '../dates/calendar-days';
import type { DateRange } from '../dates/local-dates';
import { startOfDateInZone } from '../dates/zone-times';
import type { Shift } from '../records/shift';
import type { Timesheet, TimesheetLine } from '../records/timesheet';
import { billingTimeZone, shiftDayInZone, startingWithin } from '../shifts/hospital-days';
import { wholeDays } from '../shifts/shift-days';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { isSame } from '../values/is-same';
import { toTimestamp, type Timestamp } from '../values/timestamp';
import { callFields } from './hours';
import { presentWeek, shiftsToSign } from './worked-weeks';

// What a timesheet takes from the shifts of its assignment. Days and midnights are those of the
// hospital.

/**
 * A line for each shift of a pay week, in order. A night belongs to the week in which it starts.
 * Shifts that an approver has signed already, on a timesheet of other days, are left out.
 */
export function timesheetLinesFromShifts(work: AssignmentWork, week: DateRange): TimesheetLine[] {
  const zone = billingTimeZone(work.hospital);
  return startingWithin(week, shiftsToSign(work), (shift) => shiftDayInZone(shift, zone))
    .map((shift) => lineOfShift(shift, work))
    .sort((a, b) => Date.parse(a.start) - Date.parse(b.start));
}

/** What tells whether a shift is on a timesheet. */
type KnownLine = Pick<TimesheetLine, 'shiftId' | 'start' | 'end' | 'timesMissing'>;

/**
 * Lines for the shifts of the week that the timesheet doesn't have yet. One that was deleted and
 * entered anew is there already: it would be paid twice.
 */
export function timesheetLinesToAdd(
  lines: readonly KnownLine[],
  work: AssignmentWork,
  week: DateRange,
): TimesheetLine[] {
  const present = new Set(lines.map(({ shiftId }) => shiftId));
  const withoutShift = lines.filter(({ shiftId }) => shiftId && !ownShift(shiftId, work));
  return timesheetLinesFromShifts(work, week).filter(
    (line) => !present.has(line.shiftId) && !withoutShift.some((other) => isSameWork(other, line)),
  );
}

/**
 * Whether the user has deleted the shift of a line since, or moved it to another assignment. One that
 * was entered anew has no line of its own among those of the timesheet.
 */
export function isWithdrawn(
  line: KnownLine,
  lines: readonly KnownLine[],
  work: AssignmentWork,
): boolean {
  if (!line.shiftId || ownShift(line.shiftId, work)) return false;
  const listed = new Set(lines.map(({ shiftId }) => shiftId));
  return !work.shifts.some(
    (shift) => ownShift(shift.id, work) && !listed.has(shift.id) && isSameWork(line, shift),
  );
}

function ownShift(shiftId: Id, { assignment, shifts }: AssignmentWork): Shift | undefined {
  const shift = findById(shifts, shiftId);
  return shift?.assignmentId === assignment.id && !shift.deletedAt ? shift : undefined;
}

/** Whole days may have been entered anew as the shifts in them, which the line doesn't stand for. */
function isSameWork(line: KnownLine, { start, end }: Pick<Shift, 'start' | 'end'>): boolean {
  const overlaps =
    Date.parse(line.start) < Date.parse(end) && Date.parse(start) < Date.parse(line.end);
  return overlaps && !line.timesMissing;
}

/**
 * A draft as it is with the assignment and the shifts of now. Its week follows the assignment's
 * dates, and until the user has edited them, its lines follow the shifts: one that was made on Monday
 * would keep Friday's shift after it was called off. Once one of them is typed, the others still have
 * the times of their shifts.
 */
export function presentTimesheet(timesheet: Timesheet, work: AssignmentWork): Timesheet {
  if (timesheet.status !== 'draft') return timesheet;
  const { createdAt, updatedAt, lines } = timesheet;
  const week = presentWeek(timesheet, work);
  const present = timesheetLinesFromShifts(work, week);
  const presentLine = (line: TimesheetLine) =>
    (line.asShift && present.find(({ shiftId }) => shiftId === line.shiftId)) || line;
  return {
    ...timesheet,
    periodStart: week.from,
    periodEnd: week.to,
    lines: createdAt === updatedAt ? present : lines.map(presentLine),
  };
}

/** The timesheet as it is saved: it notes which of its lines say what their shifts do. */
export function withLinesNoted(
  timesheet: Timesheet,
  work: AssignmentWork,
  now: Timestamp,
): Timesheet {
  const week = { from: timesheet.periodStart, to: timesheet.periodEnd };
  const present = timesheetLinesFromShifts(work, week);
  const lines = timesheet.lines.map((line) => {
    const asShift = present.some((other) => isSame(other, { ...line, asShift: true }));
    return { ...line, asShift: asShift || undefined };
  });
  // One whose lines are all as the shifts goes on as if it were just made.
  const isAsMade = lines.length === present.length && lines.every(({ asShift }) => asShift);
  return { ...timesheet, lines, ...(isAsMade && { createdAt: now }) };
}

function lineOfShift(shift: Shift, by: PricedBy): TimesheetLine {
  const zone = billingTimeZone(by.hospital);
  const onCall = isPaidAsCall(shift, termsOfShift(shift, by)) || undefined;
  const line = {
    id: `line_${shift.id}`,
    shiftId: shift.id,
    asShift: true,
    breakMinutes: 0,
    callHours: 0,
  };
  const { start, end } = shift;
  const days = wholeDays(shift);
  if (!days && Date.parse(start) < Date.parse(end)) {
    return { ...line, start, end, ...(onCall && callFields(shift, 0)) };
  }

  // Nobody works from midnight to midnight: all that is known is the days. So it is of an event that
  // ends as it starts.
  const day = shiftDayInZone(shift, zone);
  const midnight = (date: DateKey) => toTimestamp(new Date(startOfDateInZone(date, zone)));
  return {
    ...line,
    start: midnight(day),
    end: midnight(addDays(days?.to ?? day, 1)),
    timesMissing: true,
    ...(onCall && { onCall }),
  };
}
