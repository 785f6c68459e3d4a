import { daysBetween, isWithin, laterDay } from '../dates/calendar-days';
import { timestampToDateKey, type DateRange } from '../dates/local-dates';
import { sumCents } from '../money/sums';
import type { Assignment } from '../records/assignment';
import { billingTimeZone } from '../shifts/hospital-days';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Timestamp } from '../values/timestamp';
import { workOfAssignment, type AssignmentWork, type WorkRecords } from './assignment-work';
import { openWork } from './invoice-amount';
import { dayOfItem, itemCents } from './invoice-lines';
import { effectivePay, hasRate } from './pay';
import { hasWorkedShift } from './raises';

// Pay stays in sight until its payer was asked for it. What is about work goes by days: the status of
// an assignment is that of its expenses, which may be paid while nobody was asked for the pay.

/** For so long after an assignment is over and closed, its open pay is shown. */
const TOLD_DAYS = 90;

type Standing = Pick<Assignment, 'endDate' | 'status' | 'statusSetAt'>;

/** Whether its work is over and its expenses are paid. */
export function isEnded({ endDate, status }: Standing, today: DateKey): boolean {
  return status === 'closed' && endDate <= today;
}

/** Whether its work was over in the last months, whatever became of its expenses. */
export function hasEndedLately({ endDate }: Standing, today: DateKey): boolean {
  const days = daysBetween(endDate, today);
  return days >= 0 && days <= TOLD_DAYS;
}

function hasEndedLongAgo(assignment: Standing, today: DateKey): boolean {
  if (!isEnded(assignment, today)) return false;
  const { endDate, statusSetAt } = assignment;
  const closedOn = statusSetAt ? timestampToDateKey(statusSetAt) : endDate;
  return daysBetween(laterDay(endDate, closedOn), today) > TOLD_DAYS;
}

/**
 * Whether the payer of an assignment may still have to be asked for pay. Who never closes any isn't
 * reminded for years of invoices that a payer doesn't want.
 */
export function isPayAwaited(
  records: WorkRecords,
  assignment: Assignment,
  today: DateKey,
): boolean {
  const isRecent = daysBetween(assignment.endDate, today) <= TOLD_DAYS;
  if (isRecent && !isEnded(assignment, today)) return true;
  return !hasEndedLongAgo(assignment, today) && !isPaidWithoutInvoices(records, assignment, today);
}

/**
 * Whether the pay comes without invoices, as wages do: it did so for an earlier assignment of the
 * payer. Of a user who has never written an invoice, any earlier assignment tells.
 */
function isPaidWithoutInvoices(
  records: WorkRecords,
  assignment: Assignment,
  today: DateKey,
): boolean {
  const { assignments, hospitals } = records;
  const isInvoiced = ({ invoices = [] }: Assignment) => invoices.length > 0;
  if (isInvoiced(assignment)) return false;
  const others = workOfAssignment(records, assignment.id)?.others;
  const telling = assignments.some(isInvoiced)
    ? assignments.filter(({ id }) => others?.includes(id))
    : assignments;
  // One without a rate tells of expenses alone.
  const isPaid = ({ pay, hospitalId }: Assignment) =>
    hasRate(effectivePay(pay, findById(hospitals, hospitalId)?.pay));
  return (
    !telling.some(isInvoiced) &&
    telling.some((other) => hasEndedLongAgo(other, today) && isPaid(other))
  );
}

/**
 * Whether an assignment is worked, and nobody has said what it pays. Who cleared its rate, invoiced it
 * without one, or closed another job without a rate at that hospital knows that it has none.
 */
export function isRateMissing(
  { assignments, hospitals, shifts }: WorkRecords,
  assignment: Assignment,
  now: Timestamp,
): boolean {
  const { id, hospitalId, pay } = assignment;
  const hospital = findById(hospitals, hospitalId);
  const isUnpaid = (one: Assignment) =>
    !one.invoices?.length && !hasRate(effectivePay(one.pay, hospital?.pay));
  const isCleared = pay !== undefined && !pay.payer;
  const isAccepted = assignments.some(
    (one) => one.hospitalId === hospitalId && one.status === 'closed' && isUnpaid(one),
  );
  return isUnpaid(assignment) && !isCleared && !isAccepted && hasWorkedShift(id, shifts, now);
}

/** What an assignment has brought by now that is on no invoice, as long as its payer may be asked. */
export function openPayOf(records: WorkRecords, assignment: Assignment, now: Timestamp): Cents {
  const today = timestampToDateKey(now);
  const work = isPayAwaited(records, assignment, today)
    ? workOfAssignment(records, assignment.id)
    : undefined;
  if (!work) return 0;
  const open = openWork(work).filter(([{ end }, cents]) => cents > 0 && end <= Date.parse(now));
  // A shift that was billed for less, as agreed with the payer, is no reason to come back to it.
  const isForgotten = open.some(([item, cents]) => cents === itemCents(work, item));
  return isForgotten || !isEnded(assignment, today) ? sumCents(open.map(([, cents]) => cents)) : 0;
}

/** The same of all assignments. */
export function openPayCents(records: WorkRecords, now: Timestamp): Cents {
  return sumCents(records.assignments.map((assignment) => openPayOf(records, assignment, now)));
}

/**
 * What an assignment has brought in a period that no invoice asks for, also where its payer wants none.
 * What was billed for less is settled.
 */
export function neverInvoicedCents(
  work: AssignmentWork,
  { from, to }: DateRange,
  now: Timestamp,
): Cents {
  const zone = billingTimeZone(work.hospital);
  const own = openWork(work).filter(
    ([item, cents]) =>
      item.end <= Date.parse(now) &&
      cents === itemCents(work, item) &&
      isWithin(dayOfItem(item, zone), from, to),
  );
  return sumCents(own.map(([, cents]) => cents));
}
