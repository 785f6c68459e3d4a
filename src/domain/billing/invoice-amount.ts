import { formatDateKey } from '../dates/format-dates';
import { sumCents } from '../money/sums';
import type { DefaultPayTerms, PayTerms } from '../records/pay-terms';
import type { PayerBillingProfile } from '../records/payer-profile';
import { formatHours, joinAnd, plural } from '../text/phrases';
import { timesheetTotals } from '../timesheets/hours';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { presentFields } from '../values/present-fields';
import type { AssignmentWork } from './assignment-work';
import { invoiceDocumentLines, linesTotalCents } from './invoice-document';
import { invoiceWork, type BillingDay } from './invoice-work';
import { DEFAULT_NET_DAYS } from './invoices';
import { effectivePay } from './pay';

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

/**
 * The amount that a new invoice starts with; nothing when there is none to ask for. That is also so
 * where the other invoices come to as much as all work up to that day: some bill ahead.
 */
export function proposedInvoiceCents(work: AssignmentWork, sentOn: DateKey): Cents | undefined {
  const openCents = unbilledCents(work, sentOn);
  if (openCents === 0) return undefined;
  const lines = invoiceDocumentLines(work, { sentOn });
  // A shift that was entered after its days were billed is on no later invoice: one without lines of
  // its own asks for it as a single sum.
  return lines.length > 0 ? linesTotalCents(lines) || undefined : openCents;
}

/** What the assignment will still bring beyond its invoices, with the shifts ahead. */
export function uninvoicedCents(work: AssignmentWork): Cents {
  return unbilledCents(work, '9999-12-31');
}

/** By how much the work up to a day comes to more than all invoices. */
function unbilledCents(work: AssignmentWork, day: DateKey): Cents {
  const { invoices = [], ...assignment } = work.assignment;
  const allWork = invoiceDocumentLines({ ...work, assignment }, { sentOn: day });
  const billedCents = sumCents(invoices.map(({ amountCents }) => amountCents));
  return Math.max(0, linesTotalCents(allWork) - billedCents);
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
  const items = invoiceWork(work, invoice);
  const signed = items.filter((item) => item.kind === 'timesheet');
  if (signed.length === 0) return undefined;

  const terms = effectivePay(work.assignment.pay, work.hospital?.pay);
  const { workedHours, callHours, shifts } = timesheetTotals(signed.map(({ line }) => line));
  return presentFields({
    amountCents: terms?.rateCents
      ? linesTotalCents(invoiceDocumentLines(work, invoice))
      : undefined,
    workedHours,
    callHours,
    callPriced: Boolean(terms?.rateCents && terms.callRateCents),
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
