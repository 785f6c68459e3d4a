import type { AssignmentWork } from '../billing/assignment-work';
import { earlierDay, isWithin, laterDay } from '../dates/calendar-days';
import type { DateRange } from '../dates/local-dates';
import type { Shift } from '../records/shift';
import type { Timesheet, TimesheetLine } from '../records/timesheet';
import { isConfirmedShift, outboundShifts } from '../shifts/confirmation';
import {
  billingTimeZone,
  shiftDayInZone,
  shiftInstantsInZone,
  startingWithin,
} from '../shifts/hospital-days';
import { twinOf } from '../shifts/one-job';
import { compareText } from '../text/compare-text';
import { appendTo } from '../values/append-to';
import type { DateKey } from '../values/date-key';
import type { Id } from '../values/id';
import { payWeekOf, timesheetPeriods, wholeWeek } from './pay-weeks';

// An assignment may have been worked, and signed for, on other days than it has now.

/**
 * The shifts of an assignment that no approver has signed yet. One that was called off may have been
 * worked all the same: whoever has it signed keeps it. A job that stands twice is there once.
 */
export function shiftsToSign(work: AssignmentWork): Shift[] {
  const { assignment, shifts } = work;
  const isSigned = signedTest(work);
  return shifts.filter(
    (shift) =>
      shift.assignmentId === assignment.id &&
      !shift.deletedAt &&
      isConfirmedShift(shift) &&
      !isSigned(shift) &&
      !twinOf(shift, shifts),
  );
}

/**
 * Tells the shifts that are signed. One that has moved since, to a day beyond its timesheet, was
 * signed for work that it no longer is.
 */
function signedTest(work: AssignmentWork): (shift: Shift) => boolean {
  const signed = new Map<Id, { timesheet: Timesheet; line: TimesheetLine }[]>();
  for (const timesheet of work.timesheets) {
    if (timesheet.assignmentId !== work.assignment.id || timesheet.status !== 'approved') continue;
    for (const line of timesheet.lines) {
      if (line.shiftId) appendTo(signed, line.shiftId, { timesheet, line });
    }
  }
  const zone = billingTimeZone(work.hospital);
  return (shift) =>
    (signed.get(shift.id) ?? []).some(({ timesheet: { periodStart, periodEnd }, line }) => {
      const { start, end } = shiftInstantsInZone(shift, zone);
      if (Date.parse(line.start) < end && start < Date.parse(line.end)) return true;
      return isWithin(shiftDayInZone(shift, zone), periodStart, periodEnd);
    });
}

/** The pay weeks of an assignment's dates, of its shifts and of its timesheets, in order. */
export function workedWeeks(work: AssignmentWork): DateRange[] {
  const { assignment, timesheets } = work;
  const ofDates = timesheetPeriods(assignment).map((week) => withDaysWorked(week, work));
  const listed = new Set(ofDates.map(({ from }) => payWeekOf(from)));
  const dayOf = dayAt(work);
  const shifts = shiftsToSign(work);
  const { startDate: from, endDate: to } = assignment;
  const within = new Set(startingWithin({ from, to }, shifts, dayOf));
  const others = new Set(
    [
      ...shifts.filter((shift) => !within.has(shift)).map(dayOf),
      ...timesheets
        .filter(({ assignmentId }) => assignmentId === assignment.id)
        .map(({ periodStart }) => periodStart),
    ]
      .map(payWeekOf)
      .filter((week) => !listed.has(week)),
  );
  return [...ofDates, ...[...others].map(wholeWeek)].sort((a, b) => compareText(a.from, b.from));
}

/** The days of a draft as its assignment and its shifts have them now. */
export function presentWeek(
  { periodStart, periodEnd }: Pick<Timesheet, 'periodStart' | 'periodEnd'>,
  work: AssignmentWork,
): DateRange {
  const week = payWeekOf(periodStart);
  const present = timesheetPeriods(work.assignment).find(({ from }) => payWeekOf(from) === week);
  return withDaysWorked(present ?? { from: periodStart, to: periodEnd }, work);
}

/** The first and the last week end with the assignment, unless a shift of theirs lies beyond. */
function withDaysWorked(week: DateRange, work: AssignmentWork): DateRange {
  const whole = wholeWeek(week.from);
  if (week.from === whole.from && week.to === whole.to) return week;
  const dayOf = dayAt(work);
  const days = startingWithin(whole, shiftsToSign(work), dayOf).map(dayOf);
  return { from: days.reduce(earlierDay, week.from), to: days.reduce(laterDay, week.to) };
}

/**
 * How many of these weeks have shifts that nobody has sent or signed, though others are signed. Who
 * signs none doesn't use timesheets.
 */
export function forgottenWeeks(work: AssignmentWork, weeks: readonly DateRange[]): number {
  const own = work.timesheets.filter(({ assignmentId }) => assignmentId === work.assignment.id);
  const [first, last] = [weeks[0], weeks.at(-1)];
  if (!first || !last || !own.some(({ status }) => status === 'approved')) return 0;
  const settled = new Set(
    own.filter(({ status }) => status !== 'draft').map(({ periodStart }) => payWeekOf(periodStart)),
  );
  const dayOf = dayAt(work);
  const span = { from: first.from, to: last.to };
  const unsigned = outboundShifts(shiftsToSign(work));
  const worked = new Set(
    startingWithin(span, unsigned, dayOf).map((shift) => payWeekOf(dayOf(shift))),
  );
  return [...worked].filter((week) => !settled.has(week)).length;
}

/**
 * Whether a shift of the week may have been worked for the assignment, but has none: it is at the
 * same hospital, or at none that is known.
 */
export function hasUnassignedShift(work: AssignmentWork, week: DateRange): boolean {
  const { hospitalId } = work.assignment;
  const loose = outboundShifts(work.shifts).filter(
    (shift) =>
      !shift.assignmentId && !shift.deletedAt && (shift.hospitalId ?? hospitalId) === hospitalId,
  );
  return startingWithin(week, loose, dayAt(work)).length > 0;
}

/** The day of a shift by the hospital's clock. */
function dayAt({ hospital }: AssignmentWork): (shift: Shift) => DateKey {
  const zone = billingTimeZone(hospital);
  return (shift) => shiftDayInZone(shift, zone);
}
