import { sumCents } from '../money/sums';
import type { BilledShift, Invoice } from '../records/assignment';
import type { PayTerms } from '../records/pay-terms';
import { compareText } from '../text/compare-text';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { presentFields } from '../values/present-fields';
import { remembered } from '../values/remembered';
import { toTimestamp } from '../values/timestamp';
import type { AssignmentWork } from './assignment-work';
import { invoiceTerms, workCents } from './invoice-lines';
import { workItems, type BillingDay, type InvoiceWorkItem } from './invoice-work';

// Which invoice a shift belongs to: one at most. What an invoice's own work comes to beyond its
// amount is still open, as half a month that was billed first, or an hour that was added since. What
// it asks for beyond its work is a cost, such as a flight, and pays for no shift.

/** For what an assignment brings in the end, with the work ahead. */
export const ALL_DAYS: DateKey = '9999-12-31';

/** What falls to one invoice of an assignment, and what is left. */
export type InvoiceShare = {
  /** The work that it bills, in order: of a new one, what no other bills up to its day. */
  own: readonly InvoiceWorkItem[];
  /** The work that no invoice bills, most of it ahead. */
  free: readonly InvoiceWorkItem[];
  /** What the others have left open of their own work up to its day. */
  leftOpenCents: Cents;
};

export function invoiceShare(work: AssignmentWork, invoice: BillingDay): InvoiceShare {
  const { id, sentOn } = invoice;
  const { invoices = [] } = work.assignment;
  const stored = findById(invoices, id);
  // On another day, which the user is about to choose, it bills what a new one would.
  const isMoved = stored && stored.sentOn !== sentOn;
  const { accounts, free } = isMoved
    ? sharedWork(
        work,
        invoices.filter((other) => other !== stored),
      )
    : sharedByAll(work);
  const isOver = ({ lastDay }: InvoiceWorkItem) => lastDay <= sentOn;
  const its = accounts.filter((account) => account.invoice.id === id);
  const others = accounts.filter((account) => account.invoice.id !== id);
  const paidOthersCents = sumCents(its.map(({ paidOthersCents: cents }) => cents));
  return {
    own: its[0]?.own ?? free.filter(isOver),
    free: its[0] ? free : free.filter((item) => !isOver(item)),
    leftOpenCents:
      paidOthersCents + sumCents(others.map((other) => leftOpenCents(other, work, sentOn))),
  };
}

/** The work that an invoice bills, in order. */
export function invoiceWork(work: AssignmentWork, invoice: BillingDay): readonly InvoiceWorkItem[] {
  return invoiceShare(work, invoice).own;
}

/** The work that an invoice will bill once it is saved like this. */
export function workOnceSaved(
  work: AssignmentWork,
  invoice: AskingInvoice,
): readonly InvoiceWorkItem[] {
  const { accounts } = sharedWork(work, invoicesOnceSaved(work, invoice));
  return accounts.find((account) => account.invoice === invoice)!.own;
}

/**
 * The shifts of other invoices that an invoice asks for more of: those that come to more than any
 * invoice has noted, or else all of an invoice that was for a part. None while there is an advance:
 * what that pays changes with each shift that is entered.
 */
export function shiftsLeftOpen(
  work: AssignmentWork,
  invoice: AskingInvoice,
): BilledShift[] | undefined {
  const { addedCents = 0, amountCents } = invoice;
  const ownPart = { ...invoice, amountCents: amountCents - addedCents, addedCents: 0 };
  const invoices = invoicesOnceSaved(work, ownPart);
  const { accounts, advances } = sharedWork(work, invoices);
  if (advances.length > 0) return undefined;
  const noted = new Map<Id, Cents>();
  for (const { billedShifts = [], addedTo = [] } of invoices) {
    for (const { id, cents = 0 } of [...billedShifts, ...addedTo]) {
      noted.set(id, Math.max(cents, noted.get(id) ?? 0));
    }
  }
  const shifts = accounts
    .filter((other) => other.invoice !== ownPart && leftOpenCents(other, work, invoice.sentOn) > 0)
    .flatMap(({ own, terms }) => {
      const over = own.filter(({ lastDay }) => lastDay <= invoice.sentOn);
      const grown = over.filter(
        (item) => workCents(work, [item], terms) > (noted.get(item.id) ?? 0),
      );
      return notedShifts(work, grown.length > 0 ? grown : over, terms);
    });
  return shifts.length > 0 ? shifts : undefined;
}

/** What an invoice notes of the work that it is for. */
export function notedShifts(
  work: AssignmentWork,
  items: readonly InvoiceWorkItem[],
  terms: PayTerms | undefined,
): BilledShift[] {
  return items.map((item) =>
    presentFields({
      id: item.id,
      start: toTimestamp(new Date(item.start)),
      end: toTimestamp(new Date(item.end)),
      cents: workCents(work, [item], terms) || undefined,
    }),
  );
}

function invoicesOnceSaved(work: AssignmentWork, invoice: AskingInvoice): AskingInvoice[] {
  const { invoices = [] } = work.assignment;
  return findById(invoices, invoice.id)
    ? invoices.map((other) => (other.id === invoice.id ? invoice : other))
    : [...invoices, invoice];
}

/**
 * Whether an amount is too small for pay, as that of a flight: an invoice for it leaves all shifts to
 * others. `open` is the work that none bills.
 */
export function isCost(
  cents: Cents,
  open: readonly InvoiceWorkItem[],
  sentOn: DateKey,
  work: AssignmentWork,
  terms: PayTerms | undefined,
): boolean {
  if (cents <= 0) return false;
  const pricesOf = (items: readonly InvoiceWorkItem[]) =>
    items.map((item) => workCents(work, [item], terms)).filter((price) => price > 0);
  const isBelowEach = (prices: readonly Cents[]) => prices.every((price) => cents < price);
  const over = pricesOf(open.filter(({ lastDay }) => lastDay <= sentOn));
  const prices = over.length > 0 ? over : pricesOf(open);
  if (prices.length > 0) return isBelowEach(prices) && cents < sumCents(prices) / 2;
  const billed = pricesOf(workItems(work));
  return billed.length > 0 && isBelowEach(billed);
}

/** Whether an invoice pays for no work, as one for a flight. */
export function isForCost(work: AssignmentWork, { id }: Invoice): boolean {
  return sharedByAll(work).accounts.some(
    ({ invoice, purpose }) => invoice.id === id && purpose === 'cost',
  );
}

/** What tells which work an invoice is for. */
export type AskingInvoice = BillingDay &
  Pick<Invoice, 'amountCents'> &
  Partial<Pick<Invoice, 'billedShifts' | 'addedCents' | 'addedTo' | 'rate'>>;

/** What an invoice, or a part of its amount, is for. */
type Account = {
  /** Shifts that it names, what others left open of theirs, a cost, or what its day tells. */
  purpose: 'shifts' | 'added' | 'cost' | 'untold';
  invoice: AskingInvoice;
  terms: PayTerms | undefined;
  own: InvoiceWorkItem[];
  ownCents: Cents;
  /** What it asks for its own work … */
  askedCents: Cents;
  /** … and what it pays of that which the others have left open. */
  paidOthersCents: Cents;
};

type SharedWork = {
  /** In the order of sending. */
  accounts: readonly Account[];
  /** Those that pay for whatever work comes. */
  advances: readonly Account[];
  free: readonly InvoiceWorkItem[];
};

const sharedByAll = remembered((work: AssignmentWork) =>
  sharedWork(work, work.assignment.invoices ?? []),
);

/**
 * Shares out all work, what is certain first: no invoice may guess at what another one names. First
 * come the shifts that are named, then those that just make up the amount of an invoice which names
 * too few. Then each that tells nothing gets all work up to its day, unless it is for a cost, and
 * what is still asked for beyond that pays for added hours and for work ahead.
 */
function sharedWork(work: AssignmentWork, invoices: readonly AskingInvoice[]): SharedWork {
  const free = new Set(workItems(work));
  const take = (account: Account, items: readonly InvoiceWorkItem[]) => {
    for (const item of items) {
      free.delete(item);
      account.own.push(item);
      account.ownCents += workCents(work, [item], account.terms);
    }
  };
  const freeUpTo = (day: DateKey) => [...free].filter(({ lastDay }) => lastDay <= day);

  const accounts = accountsOf(work, invoices);
  const naming = accounts.filter(({ purpose }) => purpose === 'shifts');
  const untold = accounts.filter(({ purpose }) => purpose === 'untold');

  for (const account of naming) take(account, named(account, [...free]));
  const presentIds = new Set(workItems(work).map(({ id }) => id));
  for (const account of naming) take(account, enteredAnew(account, [...free], presentIds));
  for (const account of naming.filter(isComplete)) {
    const { invoice, terms, ownCents, askedCents } = account;
    const notedCents = notedCentsOf(invoice);
    const restCents = askedCents - (notedCents ?? ownCents);
    // It was written when the app didn't know all of its shifts …
    const unknown = firstThatCost(restCents, freeUpTo(invoice.sentOn), work, terms);
    // … or some of their hours. Anything else is a cost, which pays for no hour that is added later.
    const isCostBeside = !unknown && notedCents !== undefined && ownCents !== askedCents;
    if (isCostBeside) account.askedCents -= Math.max(0, restCents);
    take(account, unknown ?? []);
  }
  for (const account of untold) {
    const { invoice, terms, askedCents } = account;
    if (isCost(askedCents, [...free], invoice.sentOn, work, terms)) account.purpose = 'cost';
    else take(account, freeUpTo(invoice.sentOn));
  }

  const advances = untold.filter((account) => isAdvance(account, accounts, work));
  // A backdated invoice would else change what those before it have paid.
  const asSaved = invoices.flatMap((invoice) => accounts.filter((its) => its.invoice === invoice));
  for (const account of asSaved) {
    const isAdded = account.purpose === 'added';
    if (!isAdded && !advances.includes(account)) continue;
    const isFor = isAdded ? isAddedTo(account.invoice, presentIds) : () => true;
    payOthers(account, accounts, work, isFor);
    // What was added to a shift is paid also once the invoice that names the shift is deleted.
    const payable = isAdded ? freeUpTo(account.invoice.sentOn).filter(isFor) : free;
    for (const item of payable) {
      if (account.ownCents >= account.askedCents) break;
      if (workCents(work, [item], account.terms) > 0) take(account, [item]);
    }
  }
  for (const { own } of accounts) own.sort((a, b) => a.start - b.start);
  return { accounts, advances, free: [...free] };
}

/** What of an invoice's amount asks for that which others left open. */
export function addedCentsOf({ billedShifts, addedCents, amountCents }: AskingInvoice): Cents {
  return addedCents ?? (billedShifts?.length === 0 ? amountCents : 0);
}

/** In the order of sending; of an invoice with two purposes, its own work comes first. */
function accountsOf(work: AssignmentWork, invoices: readonly AskingInvoice[]): Account[] {
  const areShiftsNamed = invoices.some(({ billedShifts }) => billedShifts?.length);
  return inOrderOfSending(invoices).flatMap((invoice) => {
    const { billedShifts, amountCents, rate } = invoice;
    const addedCents = addedCentsOf(invoice);
    const accountFor = (purpose: Account['purpose'], askedCents: Cents): Account => {
      const terms = invoiceTerms(work, invoice);
      return { purpose, invoice, terms, own: [], ownCents: 0, askedCents, paidOthersCents: 0 };
    };
    if (billedShifts?.length) {
      const own = accountFor('shifts', amountCents - addedCents);
      return addedCents > 0 ? [own, accountFor('added', addedCents)] : [own];
    }
    if (billedShifts && addedCents === 0) return [accountFor('cost', amountCents)];
    // Earlier versions, which noted no rate, named no shifts either where they knew of none.
    const isAdded = billedShifts && (invoice.addedCents || rate || areShiftsNamed);
    return [accountFor(isAdded ? 'added' : 'untold', isAdded ? addedCents : amountCents)];
  });
}

/** Of several sent on one day, the first in the assignment comes first. */
export function inOrderOfSending<Sent extends BillingDay>(invoices: readonly Sent[]): Sent[] {
  return [...invoices].sort((a, b) => compareText(a.sentOn, b.sentOn));
}

function named({ invoice }: Account, free: readonly InvoiceWorkItem[]): InvoiceWorkItem[] {
  const ids = new Set(invoice.billedShifts?.map(({ id }) => id));
  return free.filter(({ id }) => ids.has(id));
}

/** The shifts in the place of those that an invoice names and that were deleted since. */
function enteredAnew(
  { invoice }: Account,
  free: readonly InvoiceWorkItem[],
  presentIds: ReadonlySet<Id>,
): InvoiceWorkItem[] {
  const gone = (invoice.billedShifts ?? []).filter(({ id }) => !presentIds.has(id));
  if (gone.length === 0) return [];
  return free.filter((item) => gone.some((shift) => isAtSameTime(item, shift)));
}

/** Whether work is what added hours are for; all may be, where the invoice names no shifts for them. */
function isAddedTo(
  { addedTo }: AskingInvoice,
  presentIds: ReadonlySet<Id>,
): (item: InvoiceWorkItem) => boolean {
  return (item) =>
    !addedTo ||
    addedTo.some((shift) =>
      presentIds.has(shift.id) ? shift.id === item.id : isAtSameTime(item, shift),
    );
}

/** Whether an invoice still has all the shifts that it names. */
function isComplete({ invoice, own }: Account): boolean {
  return (invoice.billedShifts ?? []).every((shift) =>
    own.some((item) => isSameShift(item, shift)),
  );
}

/** What the shifts that an invoice names came to when it was written, where all of them had a price. */
function notedCentsOf({ billedShifts = [] }: AskingInvoice): Cents | undefined {
  const prices = billedShifts.flatMap(({ cents }) => cents ?? []);
  return prices.length === billedShifts.length ? sumCents(prices) : undefined;
}

/** Whether work is a shift that an invoice names, also when it was entered anew. */
export function isSameShift(item: InvoiceWorkItem, shift: BilledShift): boolean {
  return item.id === shift.id || isAtSameTime(item, shift);
}

function isAtSameTime({ start, end }: InvoiceWorkItem, shift: BilledShift): boolean {
  return Date.parse(shift.start) < end && start < Date.parse(shift.end);
}

/**
 * Whether an invoice that names nothing asks for work ahead with what it doesn't need for its own.
 * One that was sent while the assignment went on, and up to whose day no work is known, is for shifts
 * that the app never saw. Forgotten ones from before the last invoice say nothing about this one.
 */
function isAdvance(account: Account, accounts: readonly Account[], work: AssignmentWork): boolean {
  const { own, terms, invoice, purpose } = account;
  if (purpose === 'cost') return false;
  if (invoice.sentOn <= work.assignment.startDate) return true;
  const earlier = accounts.slice(0, accounts.indexOf(account));
  const last = earlier.findLast((other) => other.purpose !== 'cost')?.invoice;
  const sinceLast = own.filter(({ lastDay }) => !last || lastDay > last.sentOn);
  if (workCents(work, sinceLast, terms) > 0) return false;
  return workItems(work).some(({ lastDay }) => lastDay <= invoice.sentOn);
}

/** What an invoice asks for beyond its own work pays what the others have left open of theirs. */
function payOthers(
  account: Account,
  accounts: readonly Account[],
  work: AssignmentWork,
  isFor: (item: InvoiceWorkItem) => boolean,
): void {
  // Nobody asks for hours that were added to a shift before that is over.
  const until = account.purpose === 'added' ? account.invoice.sentOn : ALL_DAYS;
  for (const other of accounts.filter((each) => each !== account && each.own.some(isFor))) {
    const restCents = Math.max(0, account.askedCents - account.ownCents);
    const cents = Math.min(restCents, leftOpenCents(other, work, until));
    other.askedCents += cents;
    account.askedCents -= cents;
    account.paidOthersCents += cents;
  }
}

/** What is open of an invoice's own work up to a day: what is ahead can't be asked for yet. */
function leftOpenCents(account: Account, work: AssignmentWork, until: DateKey): Cents {
  const over = account.own.filter(({ lastDay }) => lastDay <= until);
  return Math.max(0, workCents(work, over, account.terms) - account.askedCents);
}

/** The first of these that come to just that amount; those without a price count for nothing. */
export function firstThatCost(
  cents: Cents,
  items: readonly InvoiceWorkItem[],
  work: AssignmentWork,
  terms: PayTerms | undefined,
): InvoiceWorkItem[] | undefined {
  const found: InvoiceWorkItem[] = [];
  let leftCents = cents;
  for (const item of items) {
    if (leftCents <= 0) break;
    const itemCents = workCents(work, [item], terms);
    if (itemCents > 0) found.push(item);
    leftCents -= itemCents;
  }
  return leftCents === 0 ? found : undefined;
}
