import { shiftsOf } from '../assignments/assignment-shifts';
import { dayCount, isWithin } from '../dates/calendar-days';
import type { Shift } from '../records/shift';
import { billingTimeZone, shiftDayInZone, shiftLastDayInZone } from '../shifts/hospital-days';
import { isUntouchedDraft } from '../shifts/one-job';
import { wholeDays } from '../shifts/shift-days';
import type { Cents } from '../values/cents';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import type { AssignmentWork } from './assignment-work';
import {
  unansweredCounts,
  unansweredNotes,
  unansweredShifts,
  type UnansweredCounts,
} from './counted-shifts';
import { billableShifts, openSum, shiftsWithoutHours, type BillableShift } from './invoice-amount';
import { isBeforeWork, ledgerOf, type AskingInvoice } from './invoice-ledger';
import { dayOfItem, itemCents } from './invoice-lines';
import { invoiceItems, settledBySigning, workItems, type BillingDay } from './invoice-work';
import { payOfShift } from './pay';
import { unpricedNotes } from './priced-shifts';
import { signedShifts } from './signed-shifts';

/** What the user is to know of an invoice before it is saved. */
export type InvoiceDoubts = {
  /** It is for no shift, while there is pay to ask for. */
  listsNoShifts: boolean;
  /** What it leaves open of the ticked shifts. */
  shortCents: Cents;
  /** What it asks for beyond them, as for a hotel. What was sent is settled. */
  beyondCents: Cents;
  /** It will pay for the first shifts that are entered. */
  isAdvance: boolean;
  /** Another invoice lists its shifts, too. */
  isBilledTwice: boolean;
  /** Its shifts that only the offer tells of, and neither the user nor a calendar. */
  draftShifts: number;
  /** Its shifts after the last day of the assignment, which may have ended early. */
  laterShifts: number;
  /** The title of a shift that covers several days, and may be several. */
  billedOnce?: string;
};

export function invoiceDoubts(
  work: AssignmentWork,
  invoice: AskingInvoice,
  ticked: readonly Id[],
): InvoiceDoubts {
  const { id, sentOn, amountCents } = invoice;
  const shifts = billableShifts(work, invoice);
  const billed = shifts.filter((shift) => ticked.includes(shift.id));
  const askedCents = openSum(billed);
  const stored = findById(work.assignment.invoices ?? [], id);
  const isSettled = stored?.lines && stored.amountCents === amountCents;
  const isUnknown = invoiceItems(work).length === 0;
  const unsigned = isSettled ? [] : unsignedAmong(ticked, work);
  const zone = billingTimeZone(work.hospital);
  const isLater = (shift: Shift) => shiftDayInZone(shift, zone) > work.assignment.endDate;
  return {
    listsNoShifts: amountCents > 0 && ticked.length === 0 && openSum(shifts) > 0,
    shortCents: amountCents > 0 ? Math.max(0, askedCents - amountCents) : 0,
    beyondCents: isSettled || isUnknown ? 0 : Math.max(0, amountCents - askedCents),
    isAdvance: isUnknown && isBeforeWork(work, sentOn),
    isBilledTwice: isBilledTwice(work, invoice, ticked),
    draftShifts: unsigned.filter(isUntouchedDraft).length,
    laterShifts: unsigned.filter(isLater).length,
    billedOnce: isSettled
      ? undefined
      : billed.find((shift) => isPerhapsSeveral(shift, work))?.title,
  };
}

/** Those that no signed timesheet says were worked. */
function unsignedAmong(ticked: readonly Id[], { shifts, timesheets }: AssignmentWork): Shift[] {
  const { lines } = signedShifts(timesheets)(shifts);
  return shifts.filter(({ id }) => ticked.includes(id) && !lines.has(id));
}

/** A shift of whole days that is paid as one may be one on each of them, until each has its own. */
function isPerhapsSeveral({ item }: BillableShift, work: AssignmentWork): boolean {
  if (item.kind !== 'shift') return false;
  const days = wholeDays(item.shift);
  const pay = payOfShift(item.shift, work);
  if (!days || pay.lacks || pay.rate.unit !== 'shift') return false;
  const zone = billingTimeZone(work.hospital);
  const begun = workItems(work).filter((other) =>
    isWithin(dayOfItem(other, zone), days.from, days.to),
  );
  return begun.length < dayCount(days.from, days.to);
}

/** Whether two phones have billed the same shifts, and this invoice still does. */
function isBilledTwice(work: AssignmentWork, { id }: BillingDay, ticked: readonly Id[]): boolean {
  const listing = ledgerOf(work).entries.filter(({ invoice }) => invoice.billedShifts);
  const own = listing.find(({ invoice }) => invoice.id === id);
  const billed = [...(own?.billed.keys() ?? [])].filter(
    // A second shift of a paid day asks for nothing, on whichever invoice.
    (item) => ticked.includes(item.id) && itemCents(work, item) !== 0,
  );
  return listing.some((other) => other !== own && billed.some((item) => other.billed.has(item)));
}

/** Says which shifts the pay, or that of an invoice, leaves out until the user has seen to them. */
export function leftOutNotes(work: AssignmentWork, invoice?: BillingDay): string[] {
  return [
    ...unpricedNotes({ unpricedShifts: 0, shiftsWithoutHours: shiftsWithoutHours(work, invoice) }),
    ...unansweredNotes(unansweredWork(work, invoice)),
  ];
}

/** The shifts that are in no pay, or on no invoice, until the user has answered for them. */
export function unansweredWork(work: AssignmentWork, invoice?: BillingDay): UnansweredCounts {
  const { assignment, hospital, shifts, timesheets } = work;
  const zone = billingTimeZone(hospital);
  const own = shiftsOf(assignment.id, shifts).filter(
    (shift) => !invoice || shiftLastDayInZone(shift, zone) <= invoice.sentOn,
  );
  const { lines } = signedShifts(timesheets)(shifts);
  const isLeftOut = settledBySigning(work);
  return unansweredCounts(unansweredShifts(own, { shifts, lines, isLeftOut }));
}
