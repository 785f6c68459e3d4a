import type { WorkRecords } from '../billing/assignment-work';
import { leftOutBySigning } from '../billing/counted-shifts';
import { effectivePay, hasRate, isSameRate, ratesOf, termsOn } from '../billing/pay';
import { payerKey, payerLabel } from '../billing/payers';
import { earlierDay, laterDay } from '../dates/calendar-days';
import { draftsToReturn } from '../offers/returning-drafts';
import { effectiveRules } from '../receipts/classification';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { PayTerms } from '../records/pay-terms';
import type { ReimbursementRules } from '../records/receipt-category';
import type { Shift } from '../records/shift';
import { billingTimeZone, shiftDayInZone, startingWithin } from '../shifts/hospital-days';
import { shiftIdsSent } from '../timesheets/approved-lines';
import { appendTo } from '../values/append-to';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { isSame } from '../values/is-same';
import { presentFields } from '../values/present-fields';
import type { Timestamp } from '../values/timestamp';
import { isWithoutShifts } from './assignment-shifts';
import { assignmentsOn, hasDay } from './assignments-by-day';
import { hospitalIdForShift } from './shift-hospital';

// A long job may be divided into its stays: one assignment gets fewer days, and another one, at the same
// hospital and for the same payer, has the others. In whichever order the user does that, each shift goes
// to the assignment of its day, and brings the same there.

/**
 * The shifts whose assignment has lost their day to another one, by the assignment that they go to, after
 * one was saved. `before` is what that was: only days that it has got or lost count, so that a shift stays
 * where the user has put it. Deleted drafts of an offer return where `now` is given, as far as those
 * `joining` by themselves leave some.
 */
export function shiftsOfOtherStays(
  saved: Assignment,
  before: Assignment | undefined,
  records: WorkRecords,
  now?: Timestamp,
  joining: readonly Shift[] = [],
): Map<Id, Shift[]> {
  const { assignments, hospitals, shifts } = records;
  const hospital = findById(hospitals, saved.hospitalId);
  const zone = billingTimeZone(hospital);
  const dayOf = (shift: Shift) => shiftDayInZone(shift, zone);
  const known = before?.hospitalId === saved.hospitalId ? before : undefined;
  const span = {
    from: earlierDay(saved.startDate, known?.startDate ?? saved.startDate),
    to: laterDay(saved.endDate, known?.endDate ?? saved.endDate),
  };
  const strays = startingWithin(span, shifts, dayOf).filter((shift) => {
    const job = findById(assignments, shift.assignmentId);
    const day = dayOf(shift);
    const isStray =
      job &&
      !hasDay(job, day) &&
      hasDay(saved, day) !== (known !== undefined && hasDay(known, day));
    return isStray && hospitalIdForShift(shift, assignments) === saved.hospitalId;
  });
  const byStay = new Map<Id, Shift[]>();
  if (strays.length === 0) return byStay;

  const isSettled = staysWithJob(records);
  const following = [
    ...strays.filter((shift) => !shift.deletedAt && !isSettled(shift)),
    ...(now ? draftsToReturn(strays, shifts, zone, now, joining) : []),
  ];
  for (const shift of following) {
    const job = findById(assignments, shift.assignmentId)!;
    const day = dayOf(shift);
    const mayTake = (one: Assignment) => {
      const isEmpty = isWithoutShifts(one.id, shifts);
      return isOfJob(one, job, hospital)
        ? isEmpty || isPaidAlike(one, job, hospital)
        : (isEmpty || !before) && replacesPayer(one, job, shift);
    };
    const stays = hasDay(saved, day) ? [saved] : assignments;
    const [stay] = assignmentsOn(day, stays.filter(mayTake));
    if (stay) appendTo(byStay, stay.id, shift);
  }
  return byStay;
}

/**
 * Tells the shifts that stay in their assignment: an approver has read them there, or one of its invoices
 * asks for them without naming any.
 */
function staysWithJob(records: WorkRecords): (shift: Shift) => boolean {
  const sent = shiftIdsSent(records.timesheets);
  const isLeftOut = leftOutBySigning(records);
  return (shift) => {
    const { invoices = [] } = findById(records.assignments, shift.assignmentId) ?? {};
    const isBilledUnnamed = invoices.some(({ billedShifts }) => !billedShifts);
    return isBilledUnnamed || sent.has(shift.id) || isLeftOut(shift);
  };
}

/**
 * Whether an assignment may take a shift over from another payer, as when an agency is replaced. It has to
 * be new or empty: one with shifts may cover the day beside the job, whose end was mistyped.
 */
function replacesPayer(stay: Assignment, { hospitalId, invoices = [] }: Assignment, shift: Shift) {
  const isBilled = invoices.some(({ billedShifts = [] }) =>
    billedShifts.some(({ id }) => id === shift.id),
  );
  return stay.hospitalId === hospitalId && hasRate(stay.pay) && !isBilled;
}

/** Whether an assignment may be another stay of a job. Until somebody says who pays for it, it may. */
function isOfJob(stay: Assignment, job: Assignment, hospital: Hospital | undefined): boolean {
  if (stay.hospitalId !== job.hospitalId) return false;
  const isUntold = !hasRate(stay.pay) && !stay.pay?.payer?.trim() && !hospital?.agency?.trim();
  const [payer, other] = [stay, job].map((one) => payerKey(payerLabel(one, hospital)));
  return isUntold || payer === other;
}

/** Whether the shifts of a job bring the same in a stay, unless the user has typed another rate for it. */
function isPaidAlike(stay: Assignment, job: Assignment, hospital: Hospital | undefined): boolean {
  if (hasRate(stay.pay)) return true;
  const [own, other] = [stay, job].map(({ pay }) => effectivePay(pay, hospital?.pay));
  return !hasRate(own) || isSameRate(own, other);
}

type TermRecords = Omit<WorkRecords, 'timesheets'> & { globalRules: ReimbursementRules };

/**
 * An assignment that takes in shifts of a job, with the terms of that where it says nothing of its own.
 * Else they would lose their pay, and receipts that were sent would become deductions.
 */
export function withTermsOfJob(
  stay: Assignment,
  joiningIds: readonly Id[],
  { assignments, globalRules, hospitals, shifts }: TermRecords,
): Assignment {
  const hospital = findById(hospitals, stay.hospitalId);
  const job = joiningIds
    .map((id) => findById(assignments, findById(shifts, id)?.assignmentId))
    .find((one) => one && one.id !== stay.id && isOfJob(stay, one, hospital));
  if (!job) return stay;
  const reimbursedBy = (one?: Assignment) =>
    [...effectiveRules(one, hospital, globalRules).reimbursableCategories].sort();
  const hasUsualRules = isSame(reimbursedBy(stay), reimbursedBy());
  const { awayFromTaxHome, pay, perDiem, rules, spendingCaps } = job;
  // The meals that were provided are counted over all of the job.
  const allowance = perDiem && presentFields({ ...perDiem, providedMeals: undefined });
  return {
    ...presentFields({ awayFromTaxHome, perDiem: allowance, spendingCaps }),
    ...presentFields(stay),
    ...(rules && hasUsualRules && { rules }),
    ...(pay &&
      !isRateTyped(stay, pay, hospital) && {
        pay: presentFields({ ...pay, ...stay.pay, ...ratesOf(pay) }),
      }),
  };
}

/**
 * Whether the user has said what a stay pays. Its form proposes what the job pays on its first day, and
 * knows of no raise after that.
 */
function isRateTyped(
  { pay, startDate }: Assignment,
  payOfJob: PayTerms,
  hospital: Hospital | undefined,
): boolean {
  // Terms that bring nothing were saved so, as for work that a W-2 reports.
  if (!hasRate(effectivePay(pay, hospital?.pay))) return pay !== undefined;
  return (
    hasRate(pay) && (pay?.earlier !== undefined || !isSameRate(pay, termsOn(payOfJob, startDate)))
  );
}
