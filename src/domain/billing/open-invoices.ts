import { addDays, isWithin } from '../dates/calendar-days';
import type { Invoice } from '../records/assignment';
import type { Deposit } from '../records/deposit';
import { compareText } from '../text/compare-text';
import type { Cents } from '../values/cents';
import type { Id } from '../values/id';
import { remembered } from '../values/remembered';
import { depositedByInvoice, possibleIncome } from './deposits';
import { invoiceMoney, invoiceReceivedCents, unpaidCents } from './invoices';
import { payersByAssignment, type PaidRecords } from './payers';

/** An invoice that a deposit may pay. */
export type OpenInvoice = {
  assignmentId: Id;
  assignmentTitle: string;
  invoice: Invoice;
  payer: string;
  /** What deposits have paid of it. */
  receivedCents: Cents;
  /** What a deposit can still pay of it, always above 0. */
  balanceCents: Cents;
};

/** A payer may pay this long after the due date … */
export const DEPOSIT_LATE_DAYS = 120;
/** … and this long before the date on which the user says that the invoice was sent. */
const EARLY_DAYS = 7;

export function inDepositWindow({ date }: Pick<Deposit, 'date'>, invoice: Invoice): boolean {
  const { from, to } = paymentDays(invoice);
  return isWithin(date, from, to);
}

/** Each deposit asks for those of all invoices. */
const paymentDays = remembered(({ sentOn, dueOn }: Invoice) => ({
  from: addDays(sentOn, -EARLY_DAYS),
  to: addDays(dueOn, DEPOSIT_LATE_DAYS),
}));

/** What is still to be paid of an invoice. */
export function invoiceBalanceCents(invoice: Invoice, deposits: readonly Deposit[]): Cents {
  return invoiceMoney(invoice, depositedByInvoice(deposits).get(invoice.id)).balanceCents;
}

/** The invoices with something to be paid, the earliest due first. */
export function openInvoices(records: PaidRecords, deposits: readonly Deposit[]): OpenInvoice[] {
  return openFor(records, deposits, unpaidCents);
}

/**
 * The invoices that the user marked as paid, as far as no deposit tells of that money yet. A
 * statement imported later does: without a match it would go on as possible income.
 */
export function invoicesPaidByHand(
  records: PaidRecords,
  deposits: readonly Deposit[],
): OpenInvoice[] {
  return openFor(records, deposits, invoiceReceivedCents);
}

/** What a deposit can be for. */
export type PayableInvoices = {
  open: readonly OpenInvoice[];
  /** Marked as paid by the user, before the statement with the deposit was there. */
  paidByHand: readonly OpenInvoice[];
  /** Also those who owe nothing: some pay without an invoice. */
  payers: readonly string[];
  /** The deposits that the user has yet to judge. */
  undecided: readonly Deposit[];
};

export function payableInvoices(
  records: PaidRecords,
  deposits: readonly Deposit[],
): PayableInvoices {
  const payers = [...payersByAssignment(records).values()].map(({ name }) => name);
  return {
    open: openInvoices(records, deposits),
    paidByHand: invoicesPaidByHand(records, deposits),
    payers: [...new Set(payers)],
    undecided: possibleIncome(deposits),
  };
}

function openFor(
  { assignments, hospitals }: PaidRecords,
  deposits: readonly Deposit[],
  payableCents: (invoice: Invoice) => Cents,
): OpenInvoice[] {
  const deposited = depositedByInvoice(deposits);
  const payers = payersByAssignment({ assignments, hospitals });
  return assignments
    .flatMap(({ id: assignmentId, title: assignmentTitle, invoices = [] }) => {
      const payer = payers.get(assignmentId)!.name;
      return invoices.map((invoice) => {
        const receivedCents = deposited.get(invoice.id) ?? 0;
        const balanceCents = payableCents(invoice) - receivedCents;
        return { assignmentId, assignmentTitle, invoice, payer, receivedCents, balanceCents };
      });
    })
    .filter(({ balanceCents }) => balanceCents > 0)
    .sort(({ invoice: a }, { invoice: b }) => {
      return compareText(a.dueOn, b.dueOn) || compareText(a.sentOn, b.sentOn);
    });
}
