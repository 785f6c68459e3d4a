import type { Assignment, Invoice } from '../records/assignment';
import type { Deposit } from '../records/deposit';
import type { Hospital } from '../records/hospital';
import type { InvoiceContact } from '../records/invoice-contact';
import type { Id } from '../values/id';
import { remembered } from '../values/remembered';
import { likelyMatches } from './deposit-matches';
import { possibleIncome } from './deposits';
import type { InvoicedRecords } from './invoices';
import { inDepositWindow, invoicesPaidByHand, openInvoices } from './open-invoices';

/** What to do next about an overdue invoice. */
export type OverdueStep =
  /** Its payment seems to be there, and only has to be confirmed. */
  | { kind: 'match'; depositId: Id }
  /** As far as the app knows, the payer never got it. */
  | { kind: 'send' }
  | { kind: 'remind' };

export type OverdueRecords = InvoicedRecords & {
  readonly invoiceContacts: readonly Pick<InvoiceContact, 'invoiceId'>[];
};

const NO_DEPOSITS: readonly Deposit[] = [];

export function overdueStep(
  invoice: Invoice,
  { assignments, hospitals, deposits = NO_DEPOSITS, invoiceContacts }: OverdueRecords,
): OverdueStep {
  const { undecided, invoicesPaidBy } = paymentSearch(deposits)(assignments)(hospitals);
  const payment = undecided.find(
    (deposit) => inDepositWindow(deposit, invoice) && invoicesPaidBy(deposit).has(invoice.id),
  );
  if (payment) return { kind: 'match', depositId: payment.id };
  const isSent = invoiceContacts.some(({ invoiceId }) => invoiceId === invoice.id);
  return { kind: isSent ? 'remind' : 'send' };
}

/**
 * Finds the invoices that a deposit likely paid in full. Remembered, since the search takes its time
 * and several lists ask for each overdue invoice.
 */
const paymentSearch = remembered((deposits: readonly Deposit[]) =>
  remembered((assignments: readonly Assignment[]) =>
    remembered((hospitals: readonly Hospital[]) => {
      const records = { assignments, hospitals };
      const payable = {
        open: openInvoices(records, deposits),
        paidByHand: invoicesPaidByHand(records, deposits),
      };
      return {
        undecided: possibleIncome(deposits),
        invoicesPaidBy: remembered((deposit: Deposit): ReadonlySet<Id> => {
          const [best] = likelyMatches(deposit, payable, 1);
          const isWhole = best && best.kind !== 'short';
          return new Set(isWhole ? best.invoices.map(({ invoice }) => invoice.id) : []);
        }),
      };
    }),
  ),
);
