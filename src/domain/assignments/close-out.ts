import { sharesByShift } from '../receipts/matching/shift-shares';
import { amountsOf } from '../receipts/reimbursement/owed-balances';
import {
  AssignmentStatusSchema,
  type Assignment,
  type AssignmentStatus,
} from '../records/assignment';
import type { ReportScope } from '../records/report';
import type { Shift } from '../records/shift';
import { buildReport, submittedBeforeText, type ExpenseReport } from '../reports/expense-report';
import { scopeRange, unmatchedInScope, type ReportContext } from '../reports/report-scope';
import { takesPlace } from '../shifts/confirmation';
import { shiftCalendarDays } from '../shifts/shift-days';
import { compareText } from '../text/compare-text';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import type { Id } from '../values/id';
import type { Timestamp } from '../values/timestamp';
import { shiftsOf } from './assignment-shifts';
import type { ReimbursementRowInput } from './reimbursement-row';

// An assignment is worked (active), its expense report is sent (submitted), the payer accepts it
// (approved), and the money arrives (closed).

/** An assignment with what its payer owes for its receipts. */
export type CloseoutSummary = { assignment: Assignment; report: ExpenseReport };

/** The step before; an active assignment has none. */
export function previousStatus(status: AssignmentStatus): AssignmentStatus | undefined {
  const order = AssignmentStatusSchema.options;
  return order[order.indexOf(status) - 1];
}

/**
 * Whether a closed assignment is worked again: with its new last day, it has work ahead. One whose claim
 * is on its way keeps its status, or nobody would ask for that money.
 */
export function isWorkedAgain(
  before: Pick<Assignment, 'status' | 'endDate'>,
  { endDate }: Pick<Assignment, 'endDate'>,
  today: DateKey,
): boolean {
  return before.status === 'closed' && endDate > before.endDate && endDate >= today;
}

/**
 * Finds until when an assignment lasts: a calendar may have moved one of its shifts past its dates,
 * and until then it is not over.
 */
export function untilLastShift(
  shifts: readonly Shift[],
): <Ending extends Pick<Assignment, 'id' | 'endDate'>>(assignment: Ending) => Ending {
  const last = new Map<Id, Shift>();
  for (const shift of shifts) {
    const { assignmentId, end } = shift;
    if (!assignmentId || !takesPlace(shift)) continue;
    const latest = last.get(assignmentId);
    if (!latest || end > latest.end) last.set(assignmentId, shift);
  }
  return (assignment) => {
    const shift = last.get(assignment.id);
    const day = shift && shiftCalendarDays(shift).to;
    return day && day > assignment.endDate ? { ...assignment, endDate: day } : assignment;
  };
}

/** Whether the last day has come, and the expenses still have to be sent. */
export function isCloseoutCandidate(
  { status, endDate }: Pick<Assignment, 'status' | 'endDate'>,
  today: DateKey,
): boolean {
  return status === 'active' && endDate <= today;
}

/** Whether the work has been over since yesterday: time for a reminder. */
export function isReadyToClose(
  { status, endDate }: Pick<Assignment, 'status' | 'endDate'>,
  today: DateKey,
): boolean {
  return status === 'active' && endDate < today;
}

/**
 * The assignments whose money is on its way, and then those where it could be. What was sent alone
 * after the rest was paid is on its way like any other, so a closed one with such a receipt counts as
 * submitted. A receipt that came after its claim was paid is still to be sent, which nobody would
 * notice.
 */
export function assignmentsAwaitingPayment(records: ReportContext): Assignment[] {
  const awaited = records.assignments.flatMap((assignment): Assignment | Assignment[] => {
    const { id, status } = assignment;
    if (status === 'submitted' || status === 'approved') return assignment;
    if (status !== 'closed') return [];
    const claim = claimOf(id, records);
    if (claim.isUnderWay) return { ...assignment, status: 'submitted' };
    return claim.unsentCents > 0 ? assignment : [];
  });
  const isPaid = ({ status }: Assignment) => status === 'closed';
  return awaited.sort((a, b) => Number(isPaid(a)) - Number(isPaid(b)));
}

/** What an assignment's receipts come to that its payer was not asked for yet. */
export function unsentCents(assignmentId: Id, records: ReportContext): Cents {
  return claimOf(assignmentId, records).unsentCents;
}

/** What the receipts of an assignment come to. */
function claimOf(assignmentId: Id, records: ReportContext) {
  const shares = sharesByShift(records);
  const amountsOfShift = amountsOf(records.rates);
  const claim = { matchedCount: 0, owedCents: 0, unsentCents: 0, isUnderWay: false };
  for (const { id } of shiftsOf(assignmentId, records.shifts)) {
    const own = shares.get(id);
    if (!own) continue;
    const { owedCents, submittedCents, isUnderWay } = amountsOfShift(own);
    claim.matchedCount += own.length;
    claim.owedCents += owedCents;
    claim.unsentCents += owedCents - submittedCents;
    claim.isUnderWay ||= isUnderWay;
  }
  return claim;
}

/** The assignments to close out, the one that ended last first. */
export function closeoutCandidates(
  { assignments, shifts }: Pick<ReportContext, 'assignments' | 'shifts'>,
  today: DateKey,
): Assignment[] {
  const lasting = untilLastShift(shifts);
  return assignments
    .map((assignment) => ({ assignment, until: lasting(assignment) }))
    .filter(({ until }) => isCloseoutCandidate(until, today))
    .sort((a, b) => compareText(b.until.endDate, a.until.endDate))
    .map(({ assignment }) => assignment);
}

/** How the receipts of an assignment stand before its report is sent, and what that would claim. */
export function closeoutStanding(
  assignment: Assignment,
  records: ReportContext,
): ReimbursementRowInput & { dueCents: Cents } {
  const scope = scopeOf(assignment);
  const unmatched = unmatchedInScope(scope, scopeRange(scope, assignment), records);
  const { matchedCount, owedCents } = claimOf(assignment.id, records);
  return {
    status: assignment.status,
    matchedCount,
    unmatchedCount: unmatched.length,
    dueCents: owedCents,
  };
}

export function closeoutSummary(
  assignment: Assignment,
  records: ReportContext,
  generatedAt: Timestamp,
): CloseoutSummary {
  return { assignment, report: buildReport(scopeOf(assignment), records, generatedAt) };
}

/** What to think of before a report goes out: the payer may have some of it, or all. */
export function sentAlreadyText(report: ExpenseReport): string {
  return submittedBeforeText(report) ?? 'If this report has gone out, mark it submitted.';
}

/** What was sent for an assignment, and what has come in since. */
export type SentClaims = { sent: ExpenseReport; notYetSubmitted: ExpenseReport };

export function sentClaims(
  assignment: Assignment,
  records: ReportContext,
  generatedAt: Timestamp,
): SentClaims {
  const scope = scopeOf(assignment);
  return {
    sent: buildReport(scope, records, generatedAt, 'submitted'),
    notYetSubmitted: buildReport(scope, records, generatedAt, 'notYetSubmitted'),
  };
}

function scopeOf({ id }: Assignment): ReportScope {
  return { kind: 'assignment', assignmentId: id };
}
