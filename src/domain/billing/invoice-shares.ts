import { sumCents } from '../money/sums';
import type { BilledShift, Invoice } from '../records/assignment';
import type { PayTerms } from '../records/pay-terms';
import { compareText } from '../text/compare-text';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { remembered } from '../values/remembered';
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
  const others = (work.assignment.invoices ?? []).filter(({ id }) => id !== invoice.id);
  const { accounts } = sharedWork(work, [...others, invoice]);
  return accounts.find((account) => account.invoice === invoice)!.own;
}

/** What tells which work an invoice is for. */
export type AskingInvoice = BillingDay &
  Pick<Invoice, 'amountCents'> &
  Partial<Pick<Invoice, 'billedShifts' | 'addedCents' | 'rate'>>;

/** What an invoice, or a part of its amount, is for. */
type Account = {
  /** Shifts that it names, what was added to those of others, or what its day tells. */
  purpose: 'shifts' | 'added' | 'untold';
  invoice: AskingInvoice;
  terms: PayTerms | undefined;
  own: InvoiceWorkItem[];
  ownCents: Cents;
  /** What it asks for its own work … */
  askedCents: Cents;
  /** … and what it pays of that which the others have left open. */
  paidOthersCents: Cents;
};

type SharedWork = { accounts: Account[]; free: readonly InvoiceWorkItem[] };

const sharedByAll = remembered((work: AssignmentWork) =>
  sharedWork(work, work.assignment.invoices ?? []),
);

/**
 * Shares out all work, what is certain first: no invoice may guess at what another one names. First
 * come the shifts that are named, then those that just make up the amount of an invoice which names
 * too few. Then each that names none gets all work up to its day, and what is still asked for
 * beyond that pays for added hours and for work ahead.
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
    // It was written when the app didn't know all of its shifts.
    const { invoice, terms, ownCents, askedCents } = account;
    const known = freeUpTo(invoice.sentOn);
    take(account, firstThatCost(askedCents - ownCents, known, work, terms) ?? []);
  }
  for (const account of untold) take(account, freeUpTo(account.invoice.sentOn));

  const advances = untold.filter((account) => isAdvance(account, accounts, work));
  for (const account of accounts) {
    const isAdded = account.purpose === 'added';
    if (!isAdded && !advances.includes(account)) continue;
    payOthers(account, accounts, work);
    // What was added to a shift is paid also once the invoice that names the shift is deleted.
    for (const item of isAdded ? freeUpTo(account.invoice.sentOn) : free) {
      if (account.ownCents >= account.askedCents) break;
      if (workCents(work, [item], account.terms) > 0) take(account, [item]);
    }
  }
  for (const { own } of accounts) own.sort((a, b) => a.start - b.start);
  return { accounts, free: [...free] };
}

/** In the order of sending; of an invoice with two purposes, its own work comes first. */
function accountsOf(work: AssignmentWork, invoices: readonly AskingInvoice[]): Account[] {
  const areShiftsNamed = invoices.some(({ billedShifts }) => billedShifts?.length);
  return inOrderOfSending(invoices).flatMap((invoice) => {
    const { billedShifts, amountCents, addedCents = 0, rate } = invoice;
    const accountFor = (purpose: Account['purpose'], askedCents: Cents): Account => {
      const terms = invoiceTerms(work, invoice);
      return { purpose, invoice, terms, own: [], ownCents: 0, askedCents, paidOthersCents: 0 };
    };
    if (billedShifts?.length) {
      const own = accountFor('shifts', amountCents - addedCents);
      return addedCents > 0 ? [own, accountFor('added', addedCents)] : [own];
    }
    // Earlier versions, which noted no rate, named no shifts either where they knew of none.
    const isAdded = billedShifts && (rate || areShiftsNamed);
    return [accountFor(isAdded ? 'added' : 'untold', amountCents)];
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

/** Whether an invoice still has all the shifts that it names. */
function isComplete({ invoice, own }: Account): boolean {
  const ids = new Set(own.map(({ id }) => id));
  return (invoice.billedShifts ?? []).every(
    (shift) => ids.has(shift.id) || own.some((item) => isAtSameTime(item, shift)),
  );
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
  const { own, terms, invoice } = account;
  if (invoice.sentOn <= work.assignment.startDate) return true;
  const last = accounts[accounts.indexOf(account) - 1]?.invoice;
  const sinceLast = own.filter(({ lastDay }) => !last || lastDay > last.sentOn);
  if (workCents(work, sinceLast, terms) > 0) return false;
  return workItems(work).some(({ lastDay }) => lastDay <= invoice.sentOn);
}

/** What an invoice asks for beyond its own work pays what the others have left open of theirs. */
function payOthers(account: Account, accounts: readonly Account[], work: AssignmentWork): void {
  // Nobody asks for hours that were added to a shift before that is over.
  const until = account.purpose === 'added' ? account.invoice.sentOn : ALL_DAYS;
  for (const other of accounts.filter((each) => each !== account)) {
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
