import { addDays, daysFrom } from '../dates/calendar-days';
import { dateKeyToDate } from '../dates/local-dates';
import { dateInZone } from '../dates/zone-times';
import { sumCents } from '../money/sums';
import type { BilledShift, Invoice } from '../records/assignment';
import { billingTimeZone } from '../shifts/hospital-days';
import { compareText } from '../text/compare-text';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import { lastById, notAmong } from '../values/merge-by-id';
import { remembered } from '../values/remembered';
import { toTimestamp } from '../values/timestamp';
import type { AssignmentWork } from './assignment-work';
import { daysPaidFor, itemCents, workPaidFor, type PaidWork } from './invoice-lines';
import { invoiceItems, workItems, type BillingDay, type InvoiceWorkItem } from './invoice-work';
import { payUnits } from './pay';

// What is open of a shift is its price, less what invoices have noted for it.

/** An invoice, or one that is being typed. */
export type AskingInvoice = BillingDay & Pick<Invoice, 'amountCents' | 'billedShifts' | 'addedTo'>;

type CentsOfWork = Map<InvoiceWorkItem, Cents>;

type Entry = {
  invoice: AskingInvoice;
  /** What it pays of the shifts that it bills, also 0 of those that another one has paid … */
  billed: CentsOfWork;
  /** … and of those on other invoices, of which it asks for the rest. */
  added: CentsOfWork;
};

type Ledger = {
  /** In the order of sending. */
  entries: readonly Entry[];
  /** What is left of the price of each piece of work. */
  openCents: CentsOfWork;
};

export const ledgerOf = remembered((work: AssignmentWork) =>
  readLedger(work, work.assignment.invoices ?? []),
);

/** An invoice without a list is read last: it must not pay for hours that were billed on their own. */
function readLedger(work: AssignmentWork, invoices: readonly AskingInvoice[]): Ledger {
  const ledger = {
    entries: [...invoices]
      .sort((a, b) => compareText(a.sentOn, b.sentOn))
      .map((invoice): Entry => ({ invoice, billed: new Map(), added: new Map() })),
    openCents: new Map(invoiceItems(work).map((item) => [item, itemCents(work, item) ?? 0])),
  };
  payListed(work, ledger);
  payElsewhere(work, ledger);
  payUnlisted(work, ledger);
  return ledger;
}

/**
 * The payer may have been asked for a shift while it was in another assignment. Where that pays less,
 * the difference is open here. What invoices here have asked stays theirs, and comes first.
 */
function payElsewhere({ others }: AssignmentWork, { openCents }: Ledger): void {
  if (!others) return;
  for (const [item, cents] of openCents) {
    openCents.set(item, Math.max(0, cents - others.askedCents(item.id)));
  }
}

/** Each shift gets what invoices have noted for it; rests come last, whichever was sent first. */
function payListed(work: AssignmentWork, { entries, openCents }: Ledger): void {
  const items = workItems(work);
  const asked = entries.flatMap(({ invoice: { billedShifts = [] } }) =>
    billedShifts.filter(({ cents }) => cents !== 0),
  );
  // What was billed on its own has its own money.
  const unasked = notAmong(items, asked);
  const notesOf = (standIns: readonly InvoiceWorkItem[], shifts: readonly BilledShift[] = []) =>
    shifts.map((shift) => noteOf(work, openCents, shift, standIns));
  for (const { invoice, billed } of entries) {
    const cents = invoice.amountCents - addedCentsOf(invoice);
    payNoted(openCents, billed, cents, notesOf(unasked, invoice.billedShifts));
  }
  for (const { invoice, added } of entries) {
    payNoted(openCents, added, addedCentsOf(invoice), notesOf(items, invoice.addedTo));
  }
}

function payUnlisted(work: AssignmentWork, { entries, openCents }: Ledger): void {
  const listed = new Set(entries.flatMap(({ billed }) => [...billed.keys()]));
  const unlisted = workItems(work).filter((item) => !listed.has(item));
  for (const { invoice, billed, added } of entries) {
    const { sentOn, amountCents, billedShifts } = invoice;
    if (billedShifts) continue;
    const isAdvance = isBeforeWork(work, sentOn);
    const payable = unlisted.filter(({ lastDay }) => isAdvance || lastDay <= sentOn);
    // An advance pays for whatever comes, in the end also for what others leave open of their shifts.
    const rests = isAdvance ? [...listed].filter((item) => itemCents(work, item)) : [];
    const open = payable.filter((item) => openCents.get(item)! > 0);
    // It is for a cost, as a flight.
    if (amountCents < priceOf(work, [...open, ...rests].slice(0, 2)) / 2) continue;
    // Of a shift that was entered only later, its payer has read nothing: that one comes last.
    const nextDay = toTimestamp(dateKeyToDate(addDays(sentOn, 1)));
    const isLate = ({ shift }: InvoiceWorkItem) =>
      !isAdvance && shift !== undefined && shift.createdAt >= nextDay;
    const inOrder = [...payable.filter((item) => !isLate(item)), ...payable.filter(isLate)];
    const leftCents = pay(openCents, billed, amountCents, inOrder);
    pay(openCents, added, leftCents, rests);
  }
}

/** Pays for work in order, and gives back what is left. */
function pay(
  openCents: CentsOfWork,
  paid: CentsOfWork,
  cents: Cents,
  items: readonly InvoiceWorkItem[],
): Cents {
  return items.reduce((leftCents, item) => {
    const itsCents = openCents.get(item)!;
    const part = Math.min(leftCents, itsCents);
    if (part > 0 || itsCents === 0) paid.set(item, (paid.get(item) ?? 0) + part);
    openCents.set(item, itsCents - part);
    return leftCents - part;
  }, cents);
}

/** What an invoice has noted for a shift. */
type Note = {
  cents: Cents;
  /** What that pays for, in order. */
  payable: readonly InvoiceWorkItem[];
  /** The shift is deleted, and none was entered anew in its place. */
  isGone: boolean;
};

/** Each shift gets what was noted for it. What one no longer needs pays for the others. */
function payNoted(
  openCents: CentsOfWork,
  paid: CentsOfWork,
  cents: Cents,
  notes: readonly Note[],
): void {
  let leftCents = cents;
  let spareCents = 0;
  for (const note of notes) {
    const notedCents = Math.min(leftCents, note.cents);
    leftCents -= notedCents;
    const restCents = pay(openCents, paid, notedCents, note.payable);
    // What was asked for a shift that is gone stays with its invoice.
    if (!note.isGone) spareCents += restCents;
  }
  const payable = notes.flatMap((note) => note.payable);
  pay(openCents, paid, spareCents, payable);
}

/** `standIns` may get what was noted for the shift, should that be deleted or have moved. */
function noteOf(
  work: AssignmentWork,
  openCents: CentsOfWork,
  shift: BilledShift,
  standIns: readonly InvoiceWorkItem[],
): Note {
  const [start, end] = [Date.parse(shift.start), Date.parse(shift.end)];
  const present = findById(invoiceItems(work), shift.id);
  if (present?.hasMoved) {
    // What was asked for it pays for nothing else.
    return { cents: shift.cents ?? priceOf(work, [present]), payable: [present], isGone: true };
  }
  const own = present ? [present] : standIns.filter((item) => start < item.end && item.start < end);
  const billedDays = billedDaysOf(work, shift, own);
  const ownDays = own.flatMap((item) => daysPaidFor(work, item));
  // By a day rate, one shift stands for all work of a day.
  const workOn = (days: readonly DateKey[]) =>
    days
      .flatMap((day) => workPaidFor(work, day))
      // What another invoice has paid stays on that one alone.
      .filter((item) => openCents.get(item)! > 0 || !itemCents(work, item));
  // One that has moved leaves its pay to what is still done on the day for which it was billed.
  const leftDays = billedDays.filter((day) => !ownDays.includes(day));
  const leftBehind = workOn(leftDays).filter((item) => standIns.includes(item));
  return {
    cents: shift.cents ?? priceOf(work, own),
    payable: [...leftBehind, ...own, ...workOn([...billedDays, ...ownDays])],
    isGone: own.length === 0,
  };
}

/** For which days a shift was billed; for none if no day rate pays it, as call by the hour. */
function billedDaysOf(
  work: AssignmentWork,
  shift: BilledShift,
  own: readonly InvoiceWorkItem[],
): DateKey[] {
  // Its record tells of a deleted one, too, as long as it is kept.
  const stored = findById(work.shifts, shift.id);
  const paid: readonly PaidWork[] =
    own.length === 0 && stored ? [{ kind: 'shift', shift: stored }] : own;
  const isByDay = paid.length === 0 || paid.some((item) => daysPaidFor(work, item).length > 0);
  const zone = billingTimeZone(work.hospital);
  return isByDay ? daysFrom(dateInZone(shift.start, zone), payUnits(shift, 'day', zone)!) : [];
}

function priceOf(work: AssignmentWork, items: readonly InvoiceWorkItem[]): Cents {
  return sumCents(items.map((item) => itemCents(work, item) ?? 0));
}

/** What an invoice bills once it is saved like this, and of that what it lists. */
export function billingOf(
  work: AssignmentWork,
  invoice: AskingInvoice,
): Pick<Entry, 'billed'> & { listed: InvoiceWorkItem[] } {
  const { invoices = [] } = work.assignment;
  const { entries } = invoices.some((stored) => stored === invoice)
    ? ledgerOf(work)
    : readLedger(work, lastById([...invoices, invoice]));
  const at = entries.findIndex((entry) => entry.invoice === invoice);
  const { billed } = entries[at]!;
  const earlier = entries.slice(0, at);
  // A shift has one line, on the invoice that was sent first.
  const listed = invoiceItems(work).filter(
    (item) => billed.has(item) && !earlier.some((entry) => entry.billed.has(item)),
  );
  return { billed, listed };
}

/** Whether an invoice of that day asks for pay ahead, of whatever work comes. */
export function isBeforeWork({ assignment }: AssignmentWork, sentOn: DateKey): boolean {
  return sentOn <= assignment.startDate;
}

/** What an invoice asks for of shifts that others bill. */
export function addedCentsOf({ addedTo = [] }: AskingInvoice): Cents {
  return sumCents(addedTo.map(({ cents = 0 }) => cents));
}
