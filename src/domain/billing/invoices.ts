import { addDays, daysBetween } from '../dates/calendar-days';
import { formatDateBeside } from '../dates/format-dates';
import { sumCents } from '../money/sums';
import type { Assignment, Invoice } from '../records/assignment';
import type { Deposit } from '../records/deposit';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import type { AssignmentWork } from './assignment-work';
import { depositedByInvoice } from './deposits';
import { payersByAssignment, type PaidRecords } from './payers';
import { expectedPay } from './priced-shifts';

/** The days to pay when neither assignment, hospital nor payer sets them. */
export const DEFAULT_NET_DAYS = 30;

export type InvoiceStatus = 'paid' | 'due' | 'overdue';

export const INVOICE_STATUS_LABEL: Readonly<Record<InvoiceStatus, string>> = {
  paid: 'Paid',
  due: 'Due',
  overdue: 'Overdue',
};

/** How lists name an invoice: by its number, else by the date on which it was sent. */
export function invoiceTitle({ reference, sentOn }: Invoice, today: DateKey): string {
  const number = reference?.trim();
  return number ? `Invoice ${number}` : `Invoice · ${formatDateBeside(sentOn, today)}`;
}

export function invoiceDueOn(sentOn: DateKey, netDays = DEFAULT_NET_DAYS): DateKey {
  return addDays(sentOn, netDays);
}

/**
 * An invoice is due until the end of its due date. Deposits that cover it may not have marked it as
 * paid: two phones can have matched one each.
 */
export function invoiceStatus(
  invoice: Invoice,
  today: DateKey,
  depositedCents: Cents = 0,
): InvoiceStatus {
  const { paidOn, dueOn, amountCents } = invoice;
  if (paidOn || (depositedCents > 0 && depositedCents >= amountCents)) return 'paid';
  return today > dueOn ? 'overdue' : 'due';
}

/** For how many days an invoice has been overdue, 0 unless it is. */
export function invoiceDaysOverdue(
  invoice: Invoice,
  today: DateKey,
  depositedCents?: Cents,
): number {
  const isOverdue = invoiceStatus(invoice, today, depositedCents) === 'overdue';
  return isOverdue ? daysBetween(invoice.dueOn, today) : 0;
}

/** What came in by the invoice's own word, without a look at deposits. */
export function invoiceReceivedCents({ paidOn, paidCents, amountCents }: Invoice): Cents {
  return paidOn ? (paidCents ?? amountCents) : 0;
}

export function unpaidCents({ paidOn, amountCents }: Invoice): Cents {
  return paidOn ? 0 : amountCents;
}

/** What came in for an invoice, and what is still to be paid of it. */
export type InvoiceMoney = { receivedCents: Cents; balanceCents: Cents };

export function invoiceMoney(invoice: Invoice, depositedCents: Cents = 0): InvoiceMoney {
  return {
    // A deposit and the paid mark tell of the same money, so the two are never added.
    receivedCents: Math.max(invoiceReceivedCents(invoice), depositedCents),
    balanceCents: Math.max(0, unpaidCents(invoice) - depositedCents),
  };
}

/** The money of one assignment, from what it should bring to what is still outstanding. */
export type AssignmentIncome = {
  expectedCents: Cents;
  invoicedCents: Cents;
  receivedCents: Cents;
  outstandingCents: Cents;
  overdueCents: Cents;
};

export function assignmentIncome(
  work: AssignmentWork,
  today: DateKey,
  deposits: readonly Deposit[] = [],
): AssignmentIncome {
  const deposited = depositedByInvoice(deposits);
  const invoices = (work.assignment.invoices ?? []).map((invoice) => {
    const depositedCents = deposited.get(invoice.id);
    return {
      amountCents: invoice.amountCents,
      ...invoiceMoney(invoice, depositedCents),
      isOverdue: invoiceStatus(invoice, today, depositedCents) === 'overdue',
    };
  });
  return {
    expectedCents: expectedPay(work).cents,
    invoicedCents: sumCents(invoices.map((each) => each.amountCents)),
    receivedCents: sumCents(invoices.map((each) => each.receivedCents)),
    outstandingCents: sumCents(invoices.map((each) => each.balanceCents)),
    overdueCents: sumCents(invoices.map((each) => (each.isOverdue ? each.balanceCents : 0))),
  };
}

export type InvoiceStatusRow = InvoiceMoney & {
  assignment: Assignment;
  invoice: Invoice;
  payer: string;
  status: InvoiceStatus;
  daysOverdue: number;
};

export type InvoicedRecords = PaidRecords & { deposits?: readonly Deposit[] };

/** Every invoice as it stands today. */
export function invoiceLines(
  { assignments, hospitals, deposits = [] }: InvoicedRecords,
  today: DateKey,
): InvoiceStatusRow[] {
  const deposited = depositedByInvoice(deposits);
  const payers = payersByAssignment({ assignments, hospitals });
  return assignments.flatMap((assignment) => {
    const payer = payers.get(assignment.id)!.name;
    return (assignment.invoices ?? []).map((invoice) => {
      const depositedCents = deposited.get(invoice.id);
      const status = invoiceStatus(invoice, today, depositedCents);
      const daysOverdue = invoiceDaysOverdue(invoice, today, depositedCents);
      const money = invoiceMoney(invoice, depositedCents);
      return { assignment, invoice, payer, status, daysOverdue, ...money };
    });
  });
}

/** The invoices to chase, the longest overdue first. */
export function overdueInvoices(records: InvoicedRecords, today: DateKey): InvoiceStatusRow[] {
  return invoiceLines(records, today)
    .filter(({ status }) => status === 'overdue')
    .sort((a, b) => b.daysOverdue - a.daysOverdue);
}
