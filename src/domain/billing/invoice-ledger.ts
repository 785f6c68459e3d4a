import { daysFrom } from '../dates/calendar-days';
import { dateInZone } from '../dates/zone-times';
import { sumCents } from '../money/sums';
import type { BilledShift, Invoice } from '../records/assignment';
import { billingTimeZone } from '../shifts/hospital-days';
import { compareText } from '../text/compare-text';
import { appendTo } from '../values/append-to';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { lastById } from '../values/merge-by-id';
import { remembered } from '../values/remembered';
import type { AssignmentWork } from './assignment-work';
import { daysPaidFor, itemCents, workPaidFor, type PaidWork } from './invoice-lines';
import { workItems, type BillingDay, type InvoiceWorkItem } from './invoice-work';
import { payUnits } from './pay';

// What is open of a shift is its price, less what invoices have noted for it.

/** An invoice, or one that is being typed. */
export type AskingInvoice = BillingDay &
  Pick<Invoice, 'amountCents'> &
  Partial<Pick<Invoice, 'billedShifts' | 'addedCents' | 'addedTo'>>;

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
  /** The shifts for which invoices have noted what they ask. */
  askedIds: ReadonlySet<Id>;
};

export const ledgerOf = remembered((work: AssignmentWork) =>
  readLedger(work, work.assignment.invoices ?? []),
);

/** An invoice without a list is read last: it must not pay for hours that were billed on their own. */
function readLedger(work: AssignmentWork, invoices: readonly AskingInvoice[]): Ledger {
  const askedIds = new Set(
    invoices.flatMap(({ billedShifts = [] }) =>
      billedShifts.filter(({ cents }) => cents).map(({ id }) => id),
    ),
  );
  const ledger = {
    entries: [...invoices]
      .sort((a, b) => compareText(a.sentOn, b.sentOn))
      .map((invoice): Entry => ({ invoice, billed: new Map(), added: new Map() })),
    openCents: new Map(workItems(work).map((item) => [item, itemCents(work, item) ?? 0])),
    askedIds,
  };
  payListed(work, ledger);
  payRests(work, ledger);
  payUnlisted(work, ledger);
  return ledger;
}

function payListed(work: AssignmentWork, ledger: Ledger): void {
  const listing = ledger.entries.filter(({ invoice }) => invoice.billedShifts);
  const noted = listing.flatMap(({ invoice }) => invoice.billedShifts ?? []);
  const notedIds = new Set(noted.map(({ id }) => id));
  const others = workItems(work).filter(({ id }) => !notedIds.has(id));
  const areDaysMissing = isDayNotedTwice(work, noted);
  for (const { invoice, billed } of listing) {
    const { sentOn, amountCents, billedShifts = [] } = invoice;
    const notes = billedShifts.map((shift) => noteOf(work, ledger, shift, others));
    payNoted(
      ledger.openCents,
      billed,
      amountCents - addedCentsOf(invoice),
      areDaysMissing ? [noteUpTo(sentOn, notes, work, ledger)] : notes,
    );
  }
}

function payRests(work: AssignmentWork, ledger: Ledger): void {
  const { entries, openCents } = ledger;
  const items = workItems(work);
  for (const { invoice, added } of entries) {
    const { addedTo = [], sentOn } = invoice;
    const addedCents = addedCentsOf(invoice);
    const notes = addedTo.map((shift) => noteOf(work, ledger, shift, items));
    payNoted(openCents, added, addedCents, notes);
    // Earlier versions noted whole prices of some shifts, or no shifts at all.
    const isRough = sumCents(addedTo.map(({ cents = 0 }) => cents)) !== addedCents;
    if (isRough && !notes.some(({ isGone }) => isGone)) {
      const leftCents = addedCents - sumCents([...added.values()]);
      pay(openCents, added, leftCents, upTo(sentOn, items));
    }
  }
}

function payUnlisted(work: AssignmentWork, { entries, openCents }: Ledger): void {
  const listed = new Set(entries.flatMap(({ billed }) => [...billed.keys()]));
  const unlisted = workItems(work).filter((item) => !listed.has(item));
  for (const { invoice, billed, added } of entries) {
    const { sentOn, amountCents, billedShifts } = invoice;
    if (billedShifts) continue;
    const isAdvance = isBeforeWork(work, sentOn);
    const payable = isAdvance ? unlisted : upTo(sentOn, unlisted);
    // An advance pays for whatever comes, in the end also for what others leave open of their shifts.
    const rests = isAdvance ? [...listed].filter((item) => itemCents(work, item)) : [];
    const open = payable.filter((item) => openCents.get(item)! > 0);
    // It is for a cost, as a flight.
    if (amountCents < priceOf(work, [...open, ...rests].slice(0, 2)) / 2) continue;
    const leftCents = pay(openCents, billed, amountCents, payable);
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
  pay(
    openCents,
    paid,
    spareCents,
    notes.flatMap(({ payable }) => payable),
  );
}

/** `standIns` may have been entered anew in the place of the shift, should that be deleted. */
function noteOf(
  work: AssignmentWork,
  { openCents, askedIds }: Ledger,
  shift: BilledShift,
  standIns: readonly InvoiceWorkItem[],
): Note {
  const [start, end] = [Date.parse(shift.start), Date.parse(shift.end)];
  const present = findById(workItems(work), shift.id);
  const own = present ? [present] : standIns.filter((item) => start < item.end && item.start < end);
  const billedDays = billedDaysOf(work, shift, own);
  const ownDays = own.flatMap((item) => daysPaidFor(work, item));
  // By a day rate, one shift stands for all work of a day.
  const workOn = (days: readonly DateKey[]) =>
    days
      .flatMap((day) => workPaidFor(work, day))
      // What another invoice has paid stays on that one alone.
      .filter((item) => openCents.get(item)! > 0 || !itemCents(work, item));
  // One that has moved leaves its pay to what is still done on the day for which it was billed,
  // unless that was billed on its own.
  const leftDays = billedDays.filter((day) => !ownDays.includes(day));
  const leftBehind = workOn(leftDays).filter(({ id }) => !askedIds.has(id));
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

/**
 * Earlier versions took call after a clinic for a day of its own. Where the user typed the right
 * amount, they noted one day twice, and another one not at all or only on the next invoice. Today's
 * invoices note each day once, wherever their shifts move later.
 */
function isDayNotedTwice(work: AssignmentWork, noted: readonly BilledShift[]): boolean {
  const zone = billingTimeZone(work.hospital);
  const idsOn = new Map<DateKey, Id[]>();
  for (const { id, start, cents } of noted) {
    if (cents) appendTo(idsOn, dateInZone(start, zone), id);
  }
  return [...idsOn].some(([day, ids]) => {
    const items = workPaidFor(work, day).filter(({ id }) => ids.includes(id));
    return items.length > 1 && items.some((item) => itemCents(work, item) === 0);
  });
}

/** One note in the place of several: it also pays for work up to that day which they don't name. */
function noteUpTo(
  day: DateKey,
  notes: readonly Note[],
  work: AssignmentWork,
  { entries, openCents }: Ledger,
): Note {
  const paid = new Set(entries.flatMap(({ billed }) => [...billed.keys()]));
  const items = [...notes.flatMap(({ payable }) => payable), ...upTo(day, workItems(work))];
  return {
    cents: sumCents(notes.map(({ cents }) => cents)),
    payable: items.filter((item) => openCents.get(item)! > 0 || !paid.has(item)),
    isGone: false,
  };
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
  const listed = workItems(work).filter(
    (item) => billed.has(item) && !earlier.some((entry) => entry.billed.has(item)),
  );
  return { billed, listed };
}

/** Whether an invoice of that day asks for pay ahead, of whatever work comes. */
export function isBeforeWork({ assignment }: AssignmentWork, sentOn: DateKey): boolean {
  return sentOn <= assignment.startDate;
}

function upTo(day: DateKey, items: readonly InvoiceWorkItem[]): InvoiceWorkItem[] {
  return items.filter(({ lastDay }) => lastDay <= day);
}

/** What of an invoice's amount asks for the rest of shifts that others bill. */
export function addedCentsOf({ billedShifts, addedCents, amountCents }: AskingInvoice): Cents {
  return addedCents ?? (billedShifts?.length === 0 ? amountCents : 0);
}
