import { formatDateKey } from '../dates/format-dates';
import { timestampToDateKey } from '../dates/local-dates';
import { sumCents } from '../money/sums';
import type { Invoice } from '../records/assignment';
import type { DefaultPayTerms, PayRate, PayTerms } from '../records/pay-terms';
import type { PayerBillingProfile } from '../records/payer-profile';
import { billingTimeZone, shiftLastDayInZone } from '../shifts/hospital-days';
import { formatHours, joinAnd, plural } from '../text/phrases';
import { timesheetsOf } from '../timesheets/approved-lines';
import { timesheetTotals } from '../timesheets/hours';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import { presentFields } from '../values/present-fields';
import type { Timestamp } from '../values/timestamp';
import type { AssignmentWork, WorkRecords } from './assignment-work';
import { unansweredCounts, unansweredShifts, type UnansweredCounts } from './counted-shifts';
import { invoiceTerms, termsOfItem, workCents } from './invoice-lines';
import {
  addedCentsOf,
  ALL_DAYS,
  firstThatCost,
  inOrderOfSending,
  invoiceShare,
  invoiceWork,
  isCost,
  isForCost,
  notedShifts,
  shiftsLeftOpen,
  workOnceSaved,
  type AskingInvoice,
} from './invoice-shares';
import { settledBySigning, type BillingDay, type InvoiceWorkItem } from './invoice-work';
import { DEFAULT_NET_DAYS } from './invoices';
import { payOfShift } from './pay';
import { signedShifts } from './signed-shifts';

// What the editor proposes for an invoice. There is one amount, the sum of the lines as printed:
// the payer adds them up.

/** The days to pay of a new invoice: the first answer counts, also when it is 0. */
export function invoiceNetDays(
  /** The assignment's own terms: in those in force, the hospital's would outrank the payer's. */
  own?: PayTerms,
  profile?: PayerBillingProfile,
  hospital?: DefaultPayTerms,
): number {
  return own?.netDays ?? profile?.netDays ?? hospital?.netDays ?? DEFAULT_NET_DAYS;
}

/** The amount that a new invoice starts with; nothing when there is none to ask for. */
export function proposedInvoiceCents(work: AssignmentWork, sentOn: DateKey): Cents | undefined {
  const { own, leftOpenCents } = invoiceShare(work, { sentOn });
  // What was added to work that is billed, as hours on call, has no line: it is asked for as one sum.
  return workCents(work, own) || leftOpenCents || undefined;
}

/** What is open of the shifts that others bill, and that a new invoice doesn't ask for. */
export function openBesideCents(
  work: AssignmentWork,
  { sentOn, amountCents }: Pick<Invoice, 'sentOn' | 'amountCents'>,
): Cents {
  const { own, leftOpenCents } = invoiceShare(work, { sentOn });
  const ownCents = workCents(work, own);
  return ownCents === 0 || amountCents === ownCents + leftOpenCents ? 0 : leftOpenCents;
}

/** What the assignment will still bring beyond its invoices, with the shifts ahead. */
export function uninvoicedCents(work: AssignmentWork): Cents {
  const { own, leftOpenCents } = invoiceShare(work, { sentOn: ALL_DAYS });
  return workCents(work, own) + leftOpenCents;
}

/**
 * What is over by now and on no invoice, of all assignments that the user hasn't closed. An invoice
 * may bill the shift that goes on, which is still counted among those ahead.
 */
export function openPayCents(records: WorkRecords, now: Timestamp): Cents {
  const { assignments, hospitals, shifts } = records;
  const timesheets = timesheetsOf(assignments, records.timesheets);
  const today = timestampToDateKey(now);
  const open = assignments.filter(({ status }) => status !== 'closed');
  return sumCents(
    open.map((assignment) => {
      const hospital = findById(hospitals, assignment.hospitalId);
      const work = { assignment, hospital, shifts, timesheets };
      const { own, free, leftOpenCents } = invoiceShare(work, { sentOn: today });
      // Where the hospital's clocks show the next day, what is over is still ahead for an invoice.
      const over = [...own, ...free].filter(({ end }) => end <= Date.parse(now));
      return workCents(work, over) + leftOpenCents;
    }),
  );
}

/**
 * The work that an invoice of this amount is for: what comes to just that, or else what leaves the
 * least to be explained. A new one bills what is over by its day, and one that names its shifts the
 * same again. Some pay for shifts ahead, which the next one must not list again. None for a cost, and
 * for what others left open of their shifts; nothing when the app knows no work for it.
 */
function billedWork(
  work: AssignmentWork,
  invoice: AskingInvoice,
): readonly InvoiceWorkItem[] | undefined {
  const { sentOn, amountCents } = invoice;
  const stored = findById(work.assignment.invoices ?? [], invoice.id);
  const terms = invoiceTerms(work, stored);
  const { own, free, leftOpenCents } = invoiceShare(work, invoice);
  // An advance that gets another amount stays one.
  if (!stored?.billedShifts && own.some(({ lastDay }) => lastDay > sentOn)) return undefined;
  const open = [...own, ...free].sort((a, b) => a.start - b.start);
  const over = open.filter((item) => item.lastDay <= sentOn && !lacksHours(item, work));
  const isNaming = Boolean(stored?.billedShifts?.length);
  const known = stored && isNaming ? invoiceWork(work, stored) : over;
  if (known.length === 0 && amountCents <= leftOpenCents) return [];
  if (!isNaming && isCost(amountCents, open, sentOn, work, terms)) return [];

  const overCents = workCents(work, over, terms);
  const restOfKnown = Math.abs(amountCents - workCents(work, known, terms));
  // What is due by that day is for no shift ahead, but for what was added to earlier ones.
  if (restOfKnown > 0 && overCents < amountCents && amountCents !== overCents + leftOpenCents) {
    const ahead = open.filter(({ lastDay }) => lastDay > sentOn);
    const paidAhead = firstThatCost(amountCents - overCents, ahead, work, terms);
    // An advance for the whole assignment names none: if one is called off, it pays the next one. On
    // the first day, what would pay that day twice is one, and no flight.
    const isBeforeAll = sentOn <= work.assignment.startDate;
    if (isBeforeAll && (paidAhead || amountCents >= 2 * overCents)) return undefined;
    if (paidAhead) return [...over, ...paidAhead];
  }
  const billed = Math.abs(amountCents - overCents) < restOfKnown ? over : known;
  if (billed.length === 0) return undefined;
  if (workCents(work, billed, terms) <= amountCents) return billed;
  // Just some may be billed, and the others left to the next one.
  const first = firstThatCost(amountCents, billed, work, terms);
  return first?.length ? first : billed;
}

/** The work that an invoice will list once it is saved. */
export function listedWork(
  work: AssignmentWork,
  invoice: AskingInvoice,
): readonly InvoiceWorkItem[] {
  return workOnceSaved(work, withBilledWork(work, invoice));
}

/** Whether an invoice of this amount is for a cost, while there is pay to ask for. */
export function leavesPayOpen(work: AssignmentWork, invoice: AskingInvoice): boolean {
  if (invoice.amountCents === 0) return false;
  const { billedShifts, addedCents } = withBilledWork(work, invoice);
  return billedShifts?.length === 0 && addedCents === 0 && uninvoicedCents(work) > 0;
}

/** Whether an amount has more than its shifts come to, as with a hotel. What was sent is settled. */
export function asksBeyondWork(work: AssignmentWork, invoice: AskingInvoice): boolean {
  const stored = findById(work.assignment.invoices ?? [], invoice.id);
  if (stored?.lines && stored.amountCents === invoice.amountCents) return false;
  const saved = withBilledWork(work, invoice);
  const terms = invoiceTerms(work, saved);
  const workedCents = workCents(work, workOnceSaved(work, saved), terms) + addedCentsOf(saved);
  return invoice.amountCents > workedCents;
}

/** How many of the listed shifts the invoice before could have billed, had they been known then. */
export function olderThanLastInvoice(
  work: AssignmentWork,
  { id, sentOn }: BillingDay,
  listed: readonly InvoiceWorkItem[],
): number {
  const { invoices = [] } = work.assignment;
  const sent = inOrderOfSending(
    invoices.filter((invoice) => invoice.id === id || !isForCost(work, invoice)),
  );
  const at = sent.findIndex((invoice) => invoice.id === id);
  const earlier = at === -1 ? sent.filter((other) => other.sentOn <= sentOn) : sent.slice(0, at);
  const last = earlier.at(-1);
  return last ? listed.filter(({ lastDay }) => lastDay <= last.sentOn).length : 0;
}

/**
 * The invoice with what its amount is for, and the rate by which that is to be priced. While a stored
 * one keeps its amount, it is for the same as before, whatever was entered since.
 */
export function withBilledWork<Fields extends AskingInvoice>(
  work: AssignmentWork,
  invoice: Fields,
): Fields & Pick<Invoice, 'billedShifts' | 'addedCents' | 'addedTo' | 'rate'> {
  const stored = findById(work.assignment.invoices ?? [], invoice.id);
  if (stored?.amountCents === invoice.amountCents) {
    const { billedShifts, addedCents, addedTo, rate } = stored;
    return presentFields({ ...invoice, billedShifts, addedCents, addedTo, rate });
  }
  const billed = billedWork(work, invoice);
  const isAtPresentRate =
    !stored || billed?.length === 0 || workCents(work, billed ?? []) === invoice.amountCents;
  const terms = invoiceTerms(work, isAtPresentRate ? undefined : stored);
  const written = presentFields({
    ...invoice,
    billedShifts: billed && notedShifts(work, billed, terms),
    addedCents: billed && askedOfOthersCents(work, invoice, billed),
    addedTo: undefined,
    rate: isAtPresentRate ? presentRate(work) : stored.rate,
  });
  return written.addedCents
    ? presentFields({ ...written, addedTo: shiftsLeftOpen(work, written) })
    : written;
}

/**
 * What an invoice asks for, beyond its own work, of that which others left open: all of it, or a part.
 * Anything else is a cost.
 */
function askedOfOthersCents(
  work: AssignmentWork,
  invoice: AskingInvoice,
  billed: readonly InvoiceWorkItem[],
): Cents {
  const stored = findById(work.assignment.invoices ?? [], invoice.id);
  const terms = invoiceTerms(work, stored);
  const { own, free, leftOpenCents } = invoiceShare(work, invoice);
  const restCents = invoice.amountCents - workCents(work, billed, terms);
  if (restCents <= 0) return 0;
  // One that has asked for some of it goes on to, whatever its amount is corrected to.
  if (stored && addedCentsOf(stored) > 0) return Math.min(restCents, leftOpenCents);
  if (restCents >= leftOpenCents) return restCents === leftOpenCents ? restCents : 0;
  const open = [...own, ...free].filter((item) => !billed.includes(item));
  return isCost(restCents, open, invoice.sentOn, work, terms) ? 0 : restCents;
}

function presentRate(work: AssignmentWork): PayRate | undefined {
  const terms = invoiceTerms(work);
  if (!terms?.rateCents && !terms?.callRateCents) return undefined;
  const { rateCents, unit, callRateCents, earlier } = terms;
  return presentFields({ rateCents, unit, callRateCents, earlier });
}

/** How many shifts an invoice leaves to a later one, for want of the hours that they are paid by. */
export function shiftsWithoutHours(work: AssignmentWork, invoice: BillingDay): number {
  const { own, free } = invoiceShare(work, invoice);
  return [...own, ...free].filter(
    (item) => item.lastDay <= invoice.sentOn && lacksHours(item, work),
  ).length;
}

/** What the pay, or that of an invoice, leaves out until the user has answered for it. */
export function unansweredWork(work: AssignmentWork, invoice?: BillingDay): UnansweredCounts {
  const { assignment, hospital, shifts, timesheets } = work;
  const zone = billingTimeZone(hospital);
  const own = shifts.filter(
    (shift) =>
      shift.assignmentId === assignment.id &&
      (!invoice || shiftLastDayInZone(shift, zone) <= invoice.sentOn),
  );
  const { lines } = signedShifts(timesheets)(shifts);
  const isLeftOut = settledBySigning(work);
  return unansweredCounts(unansweredShifts(own, { shifts, lines, isLeftOut }));
}

function lacksHours(item: InvoiceWorkItem, work: AssignmentWork): boolean {
  return item.kind === 'shift' && payOfShift(item.shift, work).lacks === 'hours';
}

/** What an invoice comes to that bills approved timesheets, and the work behind it. */
export type ApprovedTimesheetAmount = {
  /** The sum of all its lines; absent for an assignment without a rate. */
  amountCents?: Cents;
  workedHours: number;
  callHours: number;
  /** Whether hours on call have a rate. */
  callPriced: boolean;
  /** The signed ones. */
  shifts: number;
  /** The shifts that it bills by their own times. */
  unsignedShifts: number;
  /** The first days of the timesheets, in order. */
  weeks: DateKey[];
};

/** Nothing when no approved timesheet falls to the invoice. */
export function approvedTimesheetAmount(
  work: AssignmentWork,
  invoice: BillingDay,
): ApprovedTimesheetAmount | undefined {
  const items = invoiceWork(work, invoice).filter((item) => !lacksHours(item, work));
  const signed = items.filter((item) => item.kind === 'timesheet');
  if (signed.length === 0) return undefined;

  const terms = invoiceTerms(work, findById(work.assignment.invoices ?? [], invoice.id));
  const { workedHours, callHours, shifts } = timesheetTotals(signed.map(({ line }) => line));
  return presentFields({
    amountCents: workCents(work, items, terms) || undefined,
    workedHours,
    callHours,
    callPriced: signed.every(
      (item) => item.line.callHours === 0 || termsOfItem(item, terms, work.hospital)?.callRateCents,
    ),
    shifts,
    unsignedShifts: items.length - signed.length,
    weeks: [...new Set(signed.map(({ timesheet }) => timesheet.periodStart))].sort(),
  });
}

/** "36 h across 3 shifts (week of Mar 2, 2025) · 12 h call, not priced and 1 shift without …" */
export function approvedTimesheetSummary(amount: ApprovedTimesheetAmount): string {
  const { workedHours, callHours, callPriced, shifts, unsignedShifts, weeks } = amount;
  const word = weeks.length === 1 ? 'week' : 'weeks';
  const weeksText = `${word} of ${joinAnd(weeks.map(formatDateKey))}`;
  return [
    `${formatHours(workedHours)} across ${plural(shifts, 'shift')} (${weeksText})`,
    callHours > 0 ? ` · ${formatHours(callHours)} call${callPriced ? '' : ', not priced'}` : '',
    unsignedShifts > 0
      ? ` and ${plural(unsignedShifts, 'shift')} without an approved timesheet`
      : '',
  ].join('');
}
