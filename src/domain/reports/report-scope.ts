import { shiftsOf } from '../assignments/assignment-shifts';
import { latestFirst } from '../assignments/assignments-by-day';
import { hospitalIdForShift } from '../assignments/shift-hospital';
import { countedDay } from '../billing/counted-shifts';
import { addDays, isWithin } from '../dates/calendar-days';
import { formatDateRange } from '../dates/format-dates';
import type { DateRange } from '../dates/local-dates';
import type { RateBook } from '../money/rate-book';
import { GLOBAL_DEFAULT_RULES } from '../receipts/classification';
import { isWithinTravelWindow, type MatchContext } from '../receipts/matching/match-suggestions';
import { paidBackCategories } from '../receipts/matching/shiftless-costs';
import { unmatchedReceipts } from '../receipts/matching/unmatched-receipts';
import type { Assignment } from '../records/assignment';
import type { Receipt } from '../records/receipt';
import type { ReimbursementRules } from '../records/receipt-category';
import type { ReportScope } from '../records/report';
import type { Shift } from '../records/shift';
import type { Trip } from '../records/trip';
import { startingWithin } from '../shifts/hospital-days';
import { compareText } from '../text/compare-text';
import { appendTo } from '../values/append-to';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { remembered } from '../values/remembered';

// What an expense report is about, which the user chooses, and the records that belong to it.

/** What a report is made from. */
export type ReportContext = MatchContext & {
  trips?: readonly Trip[];
  /** Those of the user, for what neither assignment nor hospital rules. */
  globalRules?: ReimbursementRules;
  /** The user's own exchange rates. */
  rates?: RateBook;
};

/** The active assignment under way, or else the last one that has begun. */
function assignmentToReport(
  assignments: readonly Assignment[],
  today: DateKey,
): Assignment | undefined {
  const begun = latestFirst(assignments).filter(
    ({ status, startDate }) => status === 'active' && startDate <= today,
  );
  return begun.find(({ endDate }) => endDate >= today) ?? begun[0];
}

/** The assignment whose report the user most likely wants: none only where there is none. */
export function defaultReportAssignment(
  assignments: readonly Assignment[],
  today: DateKey,
): Assignment | undefined {
  return assignmentToReport(assignments, today) ?? latestFirst(assignments)[0];
}

/** The dates offered for a new report: those of the assignment under way, or of the last one. */
export function defaultReportRange(assignments: readonly Assignment[], today: DateKey): DateRange {
  const chosen = assignmentToReport(assignments, today);
  return chosen
    ? { from: chosen.startDate, to: chosen.endDate }
    : { from: addDays(today, -30), to: addDays(today, 30) };
}

export function scopeTitle(
  scope: ReportScope,
  { assignments, hospitals }: Pick<ReportContext, 'assignments' | 'hospitals'>,
): string {
  switch (scope.kind) {
    case 'assignment':
      return findById(assignments, scope.assignmentId)?.title ?? 'Assignment';
    case 'hospital':
      return findById(hospitals, scope.hospitalId)?.name ?? 'Hospital';
    case 'range':
      return formatDateRange(scope.from, scope.to);
  }
}

export function shiftsInScope(
  scope: ReportScope,
  context: Pick<ReportContext, 'assignments' | 'hospitals' | 'shifts'>,
): readonly Shift[] {
  const { assignments, shifts } = context;
  switch (scope.kind) {
    case 'assignment':
      return shiftsOf(scope.assignmentId, shifts);
    case 'hospital':
      return shifts.filter((shift) => hospitalIdForShift(shift, assignments) === scope.hospitalId);
    case 'range':
      return startingWithin(scope, shifts, (shift) => countedDay(shift, context));
  }
}

/** The days of a report; the shifts of a hospital have none in common. */
export function scopeRange(scope: ReportScope, assignment?: Assignment): DateRange | undefined {
  if (scope.kind === 'range') return { from: scope.from, to: scope.to };
  return assignment && { from: assignment.startDate, to: assignment.endDate };
}

/** The receipts of the days of a report that wait for their shift, in the same order on every phone. */
export function unmatchedInScope(
  scope: ReportScope,
  period: DateRange | undefined,
  { globalRules = GLOBAL_DEFAULT_RULES, ...context }: ReportContext,
): Receipt[] {
  if (!period) return [];
  const { from, to } = period;
  const paidBack = paidBackCategories({ ...context, globalRules });
  return unmatchedReceipts(context.receipts, context.allocations, paidBack)
    .filter((receipt) =>
      scope.kind === 'assignment'
        ? isWithinTravelWindow(receipt, from, to)
        : isWithin(receipt.date, from, to),
    )
    .sort((a, b) => compareText(a.date, b.date) || compareText(a.id, b.id));
}

/** A trip goes with its shift, whatever its date; by its date only when it has no living one. */
export function tripsInScope(
  inScope: readonly Shift[],
  period: DateRange | undefined,
  { trips = [], shifts }: ReportContext,
): Trip[] {
  const { ofShifts, loose } = sortedTrips(trips)(shifts);
  const own = inScope.flatMap(({ id }) => ofShifts.get(id) ?? []);
  const others = period ? loose.filter(({ date }) => isWithin(date, period.from, period.to)) : [];
  return [...own, ...others].sort((a, b) => compareText(a.date, b.date));
}

/** The trips to living shifts by these, and those without one. */
const sortedTrips = remembered((trips: readonly Trip[]) =>
  remembered((shifts: readonly Shift[]) => {
    const ofShifts = new Map<Id, Trip[]>();
    const loose: Trip[] = [];
    for (const trip of trips) {
      if (trip.deletedAt) continue;
      const shift = findById(shifts, trip.shiftId);
      if (shift && !shift.deletedAt) appendTo(ofShifts, shift.id, trip);
      else loose.push(trip);
    }
    return { ofShifts, loose };
  }),
);
