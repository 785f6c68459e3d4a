import { formatDateKey } from '../dates/format-dates';
import { parseAmountToCents } from '../money/parse-amount';
import { sumCents } from '../money/sums';
import type { BilledShift, Invoice } from '../records/assignment';
import type { DefaultPayTerms, PayTerms } from '../records/pay-terms';
import type { PayerBillingProfile } from '../records/payer-profile';
import { billingTimeZone } from '../shifts/hospital-days';
import { formatHours, joinAnd, plural } from '../text/phrases';
import { timesheetTotals } from '../timesheets/hours';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { isSame } from '../values/is-same';
import { presentFields } from '../values/present-fields';
import { toTimestamp } from '../values/timestamp';
import type { AssignmentWork } from './assignment-work';
import { isBeforeWork, ledgerOf, type AskingInvoice } from './invoice-ledger';
import { dayOfItem, itemCents } from './invoice-lines';
import { invoiceItems, workItems, type BillingDay, type InvoiceWorkItem } from './invoice-work';
import { DEFAULT_NET_DAYS } from './invoices';
import { payOfShift, termsOfShift } from './pay';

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

/** A shift as the editor of an invoice offers it. */
export type BillableShift = {
  id: Id;
  /** On which it begins. */
  date: DateKey;
  title: string;
  /** What the invoice may ask for it; absent without a price. */
  openCents?: Cents;
  /** Other invoices have asked for a part of its price. */
  isRest: boolean;
  /** It isn't over by the day of the invoice. */
  isAhead: boolean;
  item: InvoiceWorkItem;
};

/** What an invoice may bill, in order: work that no other one asks for. */
export function billableShifts(work: AssignmentWork, invoice: BillingDay): BillableShift[] {
  return unbilledShifts(work, invoice).filter(({ item }) => !lacksHours(item, work));
}

/** How many shifts have no price for want of hours: of all work, or of what an invoice may bill. */
export function shiftsWithoutHours(work: AssignmentWork, invoice: BillingDay | undefined): number {
  const items = invoice
    ? unbilledShifts(work, invoice).flatMap(({ isAhead, item }) => (isAhead ? [] : item))
    : workItems(work);
  return items.filter((item) => lacksHours(item, work)).length;
}

function lacksHours(item: InvoiceWorkItem, work: AssignmentWork): boolean {
  return item.kind === 'shift' && payOfShift(item.shift, work).lacks === 'hours';
}

function unbilledShifts(work: AssignmentWork, invoice: BillingDay): BillableShift[] {
  const { entries, openCents } = ledgerOf(work);
  const own = entries.find((entry) => entry.invoice.id === invoice.id);
  const zone = billingTimeZone(work.hospital);
  return invoiceItems(work).flatMap((item) => {
    if (item.hasMoved && !own?.billed.has(item) && !own?.added.has(item)) return [];
    const billing = entries.filter(({ billed }) => billed.has(item));
    // What two phones have billed is on both of their invoices.
    const isTwice = own?.invoice.billedShifts && billing.indexOf(own) > 0;
    const isOwn = isTwice || (own !== undefined && billing[0] === own);
    const its = isTwice ? billing : billing.filter((entry) => entry === own);
    const itsCents = sumCents([
      openCents.get(item)!,
      own?.added.get(item) ?? 0,
      ...its.map(({ billed }) => billed.get(item)!),
    ]);
    const priceCents = itemCents(work, item);
    // A second shift of a paid day costs nothing.
    if (itsCents === 0 && (priceCents || (billing.length > 0 && !isOwn))) return [];
    return presentFields({
      id: item.id,
      date: dayOfItem(item, zone),
      title: item.shift?.title || work.assignment.title,
      openCents: priceCents === undefined ? undefined : itsCents,
      isRest: !isOwn && itsCents < (priceCents ?? 0),
      isAhead: item.lastDay > invoice.sentOn,
      item,
    });
  });
}

/** Those that are over by the day of the invoice. */
export function shiftsOver(work: AssignmentWork, invoice: BillingDay): BillableShift[] {
  return billableShifts(work, invoice).filter(({ isAhead }) => !isAhead);
}

/** What ticked shifts come to. */
export function tickedCents(shifts: readonly BillableShift[], ticked: readonly Id[]): Cents {
  return openSum(shifts.filter(({ id }) => ticked.includes(id)));
}

export function openSum(shifts: readonly BillableShift[]): Cents {
  return sumCents(shifts.map(({ openCents = 0 }) => openCents));
}

type TypedInvoice = BillingDay & { amountCents?: Cents };

/** The shifts that an invoice bills until the user says otherwise. */
export function tickedAtFirst(work: AssignmentWork, invoice: TypedInvoice): Id[] {
  const stored = ledgerOf(work).entries.find((entry) => entry.invoice.id === invoice.id);
  if (!stored) return tickedOfNew(work, invoice);
  const { amountCents } = invoice;
  const shifts = billableShifts(work, invoice);
  const isOwn = ({ item }: BillableShift) => stored.billed.has(item) || stored.added.has(item);
  const own = shifts.filter(isOwn);
  // Its amount fitted no shifts on a day that was mistyped, and may well fit those of the right one.
  const isMoved = own.length === 0 && stored.invoice.sentOn !== invoice.sentOn;
  if (isMoved && tickedOfNew(work, stored.invoice).length === 0) return tickedOfNew(work, invoice);
  const storedCents = stored.invoice.amountCents;
  if (amountCents === undefined || amountCents === storedCents) return idsOf(own);

  // It gets another amount, which may ask for something else beside the shifts that it lists.
  const all = shifts.filter((shift) => !shift.isAhead || isOwn(shift));
  const allCents = openSum(all);
  const listsNone = own.length === 0;
  // One that was near their sum lists none because the user says so, and one that stays above it is for
  // something else.
  const staysAbove = Math.min(storedCents, amountCents) > allCents;
  if (listsNone && (staysAbove || isForAll(storedCents, all, work))) return [];
  const isNowForAll = listsNone ? isForAll(amountCents, all, work) : amountCents === allCents;
  return idsOf(isNowForAll ? all : own);
}

function tickedOfNew(work: AssignmentWork, { amountCents, ...invoice }: TypedInvoice): Id[] {
  const over = shiftsOver(work, invoice);
  return !amountCents || isForAll(amountCents, over, work) ? idsOf(over) : [];
}

/**
 * Whether an amount is for all these shifts, with or without something else. In doubt it isn't: pay
 * that is asked for twice gets noticed, and pay that is never asked for doesn't.
 */
function isForAll(cents: Cents, shifts: readonly BillableShift[], work: AssignmentWork): boolean {
  const openCents = openSum(shifts);
  if (cents === openCents) return true;
  if (isInNotes(cents, work)) return false;
  // Without a rate, any other amount may be their pay.
  if (openCents === 0 || isInNotes(cents - openCents, work)) return true;
  if (shifts.every(({ isRest }) => isRest)) return false;
  return 3 * cents > 2 * openCents && cents <= 2 * openCents;
}

/** Whether the notes of an assignment name an amount, as the bonus of an accepted offer. */
export function isInNotes(cents: Cents, { assignment }: AssignmentWork): boolean {
  const amounts = assignment.notes?.match(/\d[\d.,]*/g) ?? [];
  return amounts.some((text) => parseAmountToCents(text) === cents);
}

function idsOf(shifts: readonly BillableShift[]): Id[] {
  return shifts.map(({ id }) => id);
}

/** The amount that a new invoice starts with; nothing when there is none to ask for. */
export function proposedInvoiceCents(work: AssignmentWork, sentOn: DateKey): Cents | undefined {
  return openSum(shiftsOver(work, { sentOn })) || undefined;
}

/** What is open of the work that is still here. */
export function openWork(work: AssignmentWork): [InvoiceWorkItem, Cents][] {
  return [...ledgerOf(work).openCents].filter(([{ hasMoved }]) => !hasMoved);
}

/** What the assignment will still bring beyond its invoices, with the shifts ahead. */
export function uninvoicedCents(work: AssignmentWork): Cents {
  return sumCents(openWork(work).map(([, cents]) => cents));
}

type Billing = Pick<Invoice, 'billedShifts' | 'addedTo' | 'lines'>;

/**
 * The invoice with what it bills: its amount pays for the ticked shifts in order, and what is beyond
 * them is for something else. While neither changes, all is as stored, with the lines that were sent.
 */
export function withBilledWork<Fields extends AskingInvoice>(
  work: AssignmentWork,
  invoice: Fields,
  ticked: readonly Id[],
): Fields & Billing {
  const stored = findById(work.assignment.invoices ?? [], invoice.id);
  const isAsTicked = stored && isSame([...ticked].sort(), tickedAtFirst(work, stored).sort());
  const isSettled = isAsTicked && stored.amountCents === invoice.amountCents;
  // Without a list, its day says what it pays for.
  if (isSettled && (stored.billedShifts || stored.sentOn === invoice.sentOn)) {
    const { billedShifts, addedTo, lines } = stored;
    return presentFields({ ...invoice, billedShifts, addedTo, lines });
  }
  // An advance that gets another amount stays one.
  const isAdvance = isAsTicked && !stored.billedShifts && isBeforeWork(work, invoice.sentOn);
  const isUnlisted = isAdvance || invoiceItems(work).length === 0;
  const shifts = billableShifts(work, invoice).filter(({ id }) => ticked.includes(id));
  return presentFields({
    ...invoice,
    ...(isUnlisted ? UNLISTED : notedShifts(shifts, invoice.amountCents)),
    lines: isSettled ? stored.lines : undefined,
  });
}

const UNLISTED = { billedShifts: undefined, addedTo: undefined };

/** What an amount asks for each of these shifts. What it doesn't reach stays open. */
function notedShifts(shifts: readonly BillableShift[], amountCents: Cents): Omit<Billing, 'lines'> {
  const billedShifts: BilledShift[] = [];
  const addedTo: BilledShift[] = [];
  let leftCents = amountCents;
  for (const { id, openCents, isRest, item } of shifts) {
    if (openCents && leftCents <= 0) break;
    const cents = openCents && Math.min(openCents, leftCents);
    leftCents -= cents ?? 0;
    const start = toTimestamp(new Date(item.start));
    const end = toTimestamp(new Date(item.end));
    (isRest ? addedTo : billedShifts).push(presentFields({ id, start, end, cents }));
  }
  return { billedShifts, addedTo: addedTo.length > 0 ? addedTo : undefined };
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

/** Of the ticked shifts; nothing when none of them is signed. */
export function approvedTimesheetAmount(
  work: AssignmentWork,
  invoice: BillingDay,
  ticked: readonly Id[],
): ApprovedTimesheetAmount | undefined {
  const shifts = billableShifts(work, invoice).filter(({ id }) => ticked.includes(id));
  const signed = shifts.map(({ item }) => item).filter((item) => item.kind === 'timesheet');
  if (signed.length === 0) return undefined;

  const totals = timesheetTotals(signed.map(({ line }) => line));
  return presentFields({
    amountCents: openSum(shifts) || undefined,
    workedHours: totals.workedHours,
    callHours: totals.callHours,
    callPriced: signed.every(
      ({ line }) => line.callHours === 0 || termsOfShift(line, work)?.callRateCents,
    ),
    shifts: totals.shifts,
    unsignedShifts: shifts.length - signed.length,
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
