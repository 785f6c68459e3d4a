import { sumCents } from '../money/sums';
import type { Assignment, Invoice } from '../records/assignment';
import type { Deposit, DepositApplication } from '../records/deposit';
import { compareText } from '../text/compare-text';
import { timesCents, type Cents } from '../values/cents';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { notAmong } from '../values/merge-by-id';
import { presentFields } from '../values/present-fields';
import type { Timestamp } from '../values/timestamp';

const CARD_PAYMENT =
  /\b(?:payment\s*[-\u2013]?\s*thank\s*you|auto\s*pay(?:ment)?|autopymt|directpay|(?:online|mobile)\s+(?:payment|pymt|pmt)|transfer from account ending in)\b/i;

/** Whether a credit on a card's statement is the payment of its own bill, and so no income. */
export function isCardPayment(description: string): boolean {
  return CARD_PAYMENT.test(description);
}

/** As much as a bank may keep of a payment on its way. */
export function feeCents(amountCents: Cents): Cents {
  return Math.max(100, timesCents(amountCents, 0.01));
}

/** What a payment of the whole amount brings at least. */
function leastPaymentCents(amountCents: Cents): Cents {
  return Math.max(1, amountCents - feeCents(amountCents));
}

function isLessFee(paidCents: Cents, amountCents: Cents): boolean {
  return paidCents < amountCents && paidCents >= leastPaymentCents(amountCents);
}

/** What deposits brought in for each invoice, by its id. */
export function depositedByInvoice(deposits: readonly Deposit[]): Map<Id, Cents> {
  const received = new Map<Id, Cents>();
  for (const { invoiceId, amountCents } of deposits.flatMap((each) => each.applications ?? [])) {
    received.set(invoiceId, (received.get(invoiceId) ?? 0) + amountCents);
  }
  return received;
}

/** What a deposit paid of an invoice. */
type Payment = { deposit: Deposit; amountCents: Cents };

function paymentsOf(invoiceId: Id, deposits: readonly Deposit[]): Payment[] {
  return deposits.flatMap((deposit) =>
    (deposit.applications ?? [])
      .filter((application) => application.invoiceId === invoiceId)
      .map(({ amountCents }) => ({ deposit, amountCents })),
  );
}

/**
 * What its deposits pay of an invoice as it now is. One may have brought more than was open when it
 * was matched: the amount was mistyped, or another deposit had been taken for its payment.
 */
export function paymentsFor(
  { id, amountCents, paidCents = amountCents }: Invoice,
  deposits: readonly Deposit[],
): Payment[] {
  const payments = paymentsOf(id, deposits);
  let openCents = paidCents - receivedCents(payments);
  return payments.map(({ deposit, amountCents: cents }) => {
    const spentCents = sumCents((deposit.applications ?? []).map((paid) => paid.amountCents));
    const moreCents = Math.max(0, Math.min(openCents, deposit.amountCents - spentCents));
    openCents -= moreCents;
    return { deposit, amountCents: cents + moreCents };
  });
}

/** The deposits once an invoice is saved, with what they pay of it now. */
export function depositsAfterSaving(
  deposits: Deposit[],
  invoice: Invoice,
  now: Timestamp,
): Deposit[] {
  const payments = paymentsFor(invoice, deposits);
  if (receivedCents(payments) === receivedCents(paymentsOf(invoice.id, deposits))) return deposits;
  return deposits.map((deposit) => {
    const payment = payments.find((each) => each.deposit === deposit);
    if (!payment) return deposit;
    const applications = deposit.applications?.map((paid) =>
      paid.invoiceId === invoice.id ? { ...paid, amountCents: payment.amountCents } : paid,
    );
    return { ...deposit, applications, userEditedAt: now };
  });
}

/**
 * Whether the paid mark of an invoice came with deposits, and isn't the user's own: it has the day
 * of one that paid the invoice, and says just their sum.
 */
export function isMarkOfDeposits(invoice: Invoice, deposits: readonly Deposit[]): boolean {
  const { id, amountCents, paidOn, paidCents = amountCents } = invoice;
  const payments = paymentsOf(id, deposits);
  return (
    payments.some(({ deposit }) => deposit.date === paidOn) && paidCents === receivedCents(payments)
  );
}

/**
 * The deposits that the user has yet to judge, the earliest first: in that order those of a payer
 * find the invoices they pay, and none takes that of another.
 */
export function possibleIncome(deposits: readonly Deposit[]): Deposit[] {
  return deposits
    .filter(({ matchedAt, dismissedAt }) => !matchedAt && !dismissedAt)
    .sort((a, b) => compareText(a.date, b.date));
}

/** The deposits marked as no income, the latest first. */
export function dismissedDeposits(deposits: readonly Deposit[]): Deposit[] {
  return deposits
    .filter(({ matchedAt, dismissedAt }) => !matchedAt && dismissedAt)
    .sort((a, b) => compareText(b.date, a.date));
}

/**
 * Adds the deposits not yet stored; a line imported again keeps its match or its mark. `added` are
 * those that may be income.
 */
export function mergeDeposits(
  stored: readonly Deposit[],
  imported: readonly Deposit[],
): { deposits: Deposit[]; added: number } {
  const fresh = notAmong(imported, stored);
  return { deposits: [...stored, ...fresh], added: possibleIncome(fresh).length };
}

/**
 * The invoices that a deposit settles, as they are to be saved. `deposits` are the stored ones,
 * before the applications are written to them.
 */
export function settleInvoices(
  { assignments }: { assignments: readonly Assignment[] },
  deposits: readonly Deposit[],
  deposit: Deposit,
  applications: readonly DepositApplication[],
  acceptShort: boolean,
): { assignmentId: Id; invoice: Invoice }[] {
  return applications.flatMap(({ assignmentId, invoiceId, amountCents }) => {
    const invoice = findById(findById(assignments, assignmentId)?.invoices ?? [], invoiceId);
    if (!invoice) return [];

    const payments = [...paymentsOf(invoiceId, deposits), { deposit, amountCents }];
    const paidCents = receivedCents(payments);
    if (invoice.paidOn) {
      // The user marked it before the statement told of a fee.
      const isNews = isLessFee(paidCents, invoice.paidCents ?? invoice.amountCents);
      return isNews ? [{ assignmentId, invoice: { ...invoice, paidCents } }] : [];
    }
    if (paidCents < invoice.amountCents && !acceptShort) return [];
    return [{ assignmentId, invoice: withMark(invoice, payments) }];
  });
}

/** An open invoice as paid, once deposits cover what it asks for, or the least that is enough. */
export function settledByDeposits<Paid extends Invoice>(
  invoice: Paid,
  deposits: readonly Deposit[],
  leastCents = invoice.amountCents,
): Paid {
  const payments = paymentsFor(invoice, deposits);
  const isCovered = payments.length > 0 && receivedCents(payments) >= leastCents;
  return isCovered && !invoice.paidOn ? withMark(invoice, payments) : invoice;
}

/**
 * An invoice whose amount is put right. What deposits had paid, less a fee at most, is open again if
 * more than a fee is missing of what it asks for, and still paid by just them if not. Otherwise the
 * user's word stays: that it is paid, or that a lower payment was all.
 */
export function withAmount(
  invoice: Invoice,
  amountCents: Cents,
  deposits: readonly Deposit[],
): Invoice {
  // At the same amount all stays as the user left it, also a fee that is to be chased.
  if (amountCents === invoice.amountCents) return settledByDeposits(invoice, deposits);
  const { paidOn: _day, paidCents = 0, ...open } = invoice;
  const depositedCents = receivedCents(paymentsOf(invoice.id, deposits));
  const isInQuestion =
    amountCents > Math.max(paidCents, depositedCents)
      ? depositedCents >= leastPaymentCents(invoice.amountCents)
      : isMarkOfDeposits(invoice, deposits);
  const corrected = { ...(isInQuestion ? open : invoice), amountCents };
  return settledByDeposits(corrected, deposits, leastPaymentCents(amountCents));
}

/** Paid is an invoice on the day of the latest payment, whichever was matched last. */
function withMark<Paid extends Invoice>(invoice: Paid, payments: readonly Payment[]): Paid {
  const days = payments.map(({ deposit }) => deposit.date).sort();
  const paidCents = receivedCents(payments);
  return presentFields({
    ...invoice,
    paidOn: days.at(-1),
    paidCents: paidCents === invoice.amountCents ? undefined : paidCents,
  });
}

function receivedCents(payments: readonly Payment[]): Cents {
  return sumCents(payments.map(({ amountCents }) => amountCents));
}

/**
 * The invoices that are no longer paid without this deposit, as they are to be saved. A mark that
 * the user set stays; what other deposits paid in full stays paid by them.
 */
export function reopenInvoices(
  { assignments }: { assignments: readonly Assignment[] },
  deposits: readonly Deposit[],
  deposit: Deposit,
): { assignmentId: Id; invoice: Invoice }[] {
  const others = deposits.filter(({ id }) => id !== deposit.id);
  return (deposit.applications ?? []).flatMap(({ assignmentId, invoiceId }) => {
    const invoice = findById(findById(assignments, assignmentId)?.invoices ?? [], invoiceId);
    if (!invoice) return [];

    const { paidOn, paidCents = 0, ...open } = invoice;
    if (isMarkOfDeposits(invoice, deposits)) {
      return [{ assignmentId, invoice: settledByDeposits(open, others) }];
    }
    const toldOfFee =
      isLessFee(paidCents, open.amountCents) &&
      paidCents === receivedCents(paymentsOf(invoiceId, deposits));
    return toldOfFee ? [{ assignmentId, invoice: { ...open, paidOn } }] : [];
  });
}

export function confirmDepositIn(
  deposits: readonly Deposit[],
  depositId: Id,
  applications: DepositApplication[],
  now: Timestamp,
): Deposit[] {
  return deposits.map((deposit) =>
    deposit.id === depositId
      ? { ...deposit, matchedAt: now, applications, userEditedAt: now }
      : deposit,
  );
}

/** Without a time of dismissal the deposit counts as possible income again. */
export function setDepositDismissedIn(
  deposits: readonly Deposit[],
  depositId: Id,
  dismissedAt: Timestamp | undefined,
  now: Timestamp,
): Deposit[] {
  return deposits.map((deposit) => {
    if (deposit.id !== depositId) return deposit;
    const { dismissedAt: _earlier, ...rest } = deposit;
    return { ...rest, ...(dismissedAt && { dismissedAt }), userEditedAt: now };
  });
}

/**
 * The deposits once these invoices are deleted: what paid one of them is possible income again, for
 * the user may enter the invoice anew. What else such a deposit paid stays paid.
 */
export function releaseDeposits(
  deposits: Deposit[],
  deletedInvoices: readonly Pick<Invoice, 'id'>[],
  now: Timestamp,
): Deposit[] {
  const deleted = new Set(deletedInvoices.map(({ id }) => id));
  const paidOne = ({ applications = [] }: Deposit) =>
    applications.some(({ invoiceId }) => deleted.has(invoiceId));
  if (!deposits.some(paidOne)) return deposits;
  return deposits.map((deposit) => (paidOne(deposit) ? released(deposit, now) : deposit));
}

/** The deposits with this one as possible income again, whatever it had paid. */
export function unmatchDepositIn(
  deposits: readonly Deposit[],
  depositId: Id,
  now: Timestamp,
): Deposit[] {
  return deposits.map((deposit) => (deposit.id === depositId ? released(deposit, now) : deposit));
}

function released(deposit: Deposit, now: Timestamp): Deposit {
  const { matchedAt: _at, applications: _paid, dismissedAt: _dismissed, ...rest } = deposit;
  return { ...rest, userEditedAt: now };
}

/**
 * The deposits once an invoice has lost its paid mark. Those that covered it are possible income
 * again, or it would wait for nothing; a part payment stays, and only the rest is chased.
 */
export function depositsAfterReopening(
  deposits: Deposit[],
  invoice: Pick<Invoice, 'id' | 'amountCents'>,
  now: Timestamp,
): Deposit[] {
  const depositedCents = depositedByInvoice(deposits).get(invoice.id) ?? 0;
  return depositedCents < invoice.amountCents
    ? deposits
    : releaseDeposits(deposits, [invoice], now);
}
