import { formatDateKey } from '../dates/format-dates';
import { sumCents } from '../money/sums';
import type { Invoice } from '../records/assignment';
import type { DefaultPayTerms, PayTerms } from '../records/pay-terms';
import type { PayerBillingProfile } from '../records/payer-profile';
import { formatHours, joinAnd, plural } from '../text/phrases';
import { timesheetTotals } from '../timesheets/hours';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { presentFields } from '../values/present-fields';
import { remembered } from '../values/remembered';
import type { AssignmentWork } from './assignment-work';
import { linesTotalCents, printedLines } from './invoice-document';
import {
  invoiceWork,
  openWork,
  unnamedWork,
  workItems,
  type BillingDay,
  type InvoiceWorkItem,
} from './invoice-work';
import { DEFAULT_NET_DAYS } from './invoices';
import { effectivePay, payOfShift } from './pay';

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
  const openCents = unbilledCents(work, { sentOn });
  if (openCents === 0) return undefined;
  // What was added to work that is billed, as hours on call, has no line: it is asked for as one sum.
  return workCents(work, invoiceWork(work, { sentOn })) || openCents;
}

/**
 * The work that an invoice of this amount is for: what comes to just that, or else what leaves the
 * least to be explained. A new one bills what is over by its day, and one that was saved before the
 * same shifts again. Some pay for shifts ahead, which the next one must not list again.
 */
export function billedWork(
  work: AssignmentWork,
  invoice: BillingDay & Pick<Invoice, 'amountCents'>,
): InvoiceWorkItem[] {
  const { sentOn, amountCents } = invoice;
  const stored = findById(work.assignment.invoices ?? [], invoice.id);
  const open = openWork(work, invoice);
  const over = open.filter((item) => item.lastDay <= sentOn && !lacksHours(item, work));
  const known = stored ? invoiceWork(work, stored) : over;
  const overCents = workCents(work, over);
  const restOfKnown = Math.abs(amountCents - workCents(work, known));

  // What is due by that day is for no shift ahead, but for what was added to earlier ones.
  if (restOfKnown > 0 && overCents < amountCents && unbilledCents(work, invoice) !== amountCents) {
    const ahead = open.filter(({ lastDay }) => lastDay > sentOn);
    const paidAhead = firstThatCost(amountCents - overCents, ahead, work);
    if (paidAhead) return [...over, ...paidAhead];
  }
  return Math.abs(amountCents - overCents) < restOfKnown ? over : known;
}

/** How many shifts an invoice leaves to a later one, for want of the hours that they are paid by. */
export function shiftsWithoutHours(work: AssignmentWork, invoice: BillingDay): number {
  return openWork(work, invoice).filter(
    (item) => item.lastDay <= invoice.sentOn && lacksHours(item, work),
  ).length;
}

function lacksHours(item: InvoiceWorkItem, work: AssignmentWork): boolean {
  return item.kind === 'shift' && payOfShift(item.shift, work).lacks === 'hours';
}

/** The first of these that come to just that amount; those without a price count for nothing. */
function firstThatCost(
  cents: Cents,
  items: readonly InvoiceWorkItem[],
  work: AssignmentWork,
): InvoiceWorkItem[] | undefined {
  const found: InvoiceWorkItem[] = [];
  let leftCents = cents;
  for (const item of items) {
    const itemCents = workCents(work, [item]);
    if (itemCents > 0) found.push(item);
    leftCents -= itemCents;
    if (leftCents <= 0) break;
  }
  return leftCents === 0 ? found : undefined;
}

function workCents(work: AssignmentWork, items: readonly { id: Id }[]): Cents {
  const cents = centsOfWork(work);
  return sumCents(items.map(({ id }) => cents.get(id) ?? 0));
}

/** What each piece of work comes to: asked for at every letter that is typed as an amount. */
const centsOfWork = remembered(
  (work: AssignmentWork) =>
    new Map(workItems(work).map((item) => [item.id, linesTotalCents(printedLines(work, [item]))])),
);

/** What the assignment will still bring beyond its invoices, with the shifts ahead. */
export function uninvoicedCents(work: AssignmentWork): Cents {
  return unbilledCents(work, { sentOn: '9999-12-31' });
}

/** What the work up to the day of an invoice comes to beyond all the others. */
function unbilledCents(work: AssignmentWork, invoice: BillingDay): Cents {
  const over = unnamedWork(work, invoice).filter(({ lastDay }) => lastDay <= invoice.sentOn);
  const others = (work.assignment.invoices ?? []).filter(({ id }) => id !== invoice.id);
  const left = others.map(({ billedShifts = [], amountCents }) => {
    const cents = workCents(work, billedShifts) - amountCents;
    // What one asks for beyond its shifts, as the costs of a flight, pays for no others. One that
    // names none does: any of old, what was added to billed work, and a round sum asked for ahead.
    return billedShifts.length > 0 ? Math.max(0, cents) : cents;
  });
  return Math.max(0, workCents(work, over) + sumCents(left));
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

  const terms = effectivePay(work.assignment.pay, work.hospital?.pay);
  const { workedHours, callHours, shifts } = timesheetTotals(signed.map(({ line }) => line));
  return presentFields({
    amountCents: terms?.rateCents ? workCents(work, items) : undefined,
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
