import type { Assignment, Invoice } from '../records/assignment';
import type { Deposit } from '../records/deposit';
import type { Hospital } from '../records/hospital';
import type { InvoiceContact } from '../records/invoice-contact';
import type { Id } from '../values/id';
import { remembered, rememberedByText } from '../values/remembered';
import { likelyMatches } from './deposit-matches';
import { depositedByInvoice } from './deposits';
import type { InvoicedRecords } from './invoices';
import {
  inDepositWindow,
  payableInvoices,
  type OpenInvoice,
  type PayableInvoices,
} from './open-invoices';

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
  const payment = paymentSearch(deposits)(assignments)(hospitals)(invoice);
  if (payment) return { kind: 'match', depositId: payment.id };
  return { kind: isKnownToPayer(invoice, { deposits, invoiceContacts }) ? 'remind' : 'send' };
}

type KnownBy = Required<Pick<OverdueRecords, 'deposits' | 'invoiceContacts'>>;

/** Whether the payer got something of an invoice from the app, or paid something of it. */
function isKnownToPayer({ id }: Invoice, { deposits, invoiceContacts }: KnownBy): boolean {
  return (
    depositedByInvoice(deposits).has(id) ||
    invoiceContacts.some(({ invoiceId }) => invoiceId === id)
  );
}

/** Whether an invoice asks for money and, as far as the app knows, its payer never got it. */
export function isUnsent(invoice: Invoice, known: KnownBy): boolean {
  return !invoice.paidOn && invoice.amountCents > 0 && !isKnownToPayer(invoice, known);
}

/**
 * Finds the deposit that likely paid an overdue invoice in full. Each pays but once: of several weeks
 * that came to the same amount, every one needs its own. Remembered, since the search takes its time
 * and several lists ask for each overdue invoice.
 */
const paymentSearch = remembered((deposits: readonly Deposit[]) =>
  remembered((assignments: readonly Assignment[]) =>
    remembered((hospitals: readonly Hospital[]) => {
      const payable = payableInvoices({ assignments, hospitals }, deposits);
      const { undecided } = payable;
      const around = remembered((invoice: Invoice) =>
        undecided.filter((deposit) => inDepositWindow(deposit, invoice)),
      );
      const paidBy = remembered((deposit: Deposit) =>
        rememberedByText((taken) => likelyPaid(deposit, payable, JSON.parse(taken))),
      );
      return remembered((invoice: Invoice): Deposit | undefined => {
        // Those due before it are late as well, and were paid first.
        const late = payable.open.filter((each) => each.invoice.dueOn <= invoice.dueOn);
        const inQuestion = new Set(late.flatMap((each) => around(each.invoice)));
        const taken: Id[] = [];
        return undecided.find((deposit) => {
          if (!inQuestion.has(deposit)) return false;
          const paid = paidBy(deposit)(JSON.stringify(taken));
          taken.push(...paid);
          return paid.includes(invoice.id);
        });
      });
    }),
  ),
);

/** The invoices that a deposit likely paid in full, if others paid those that are taken. */
function likelyPaid(deposit: Deposit, payable: PayableInvoices, taken: readonly Id[]): Id[] {
  const isLeft = ({ invoice }: OpenInvoice) => !taken.includes(invoice.id);
  const left = {
    ...payable,
    open: payable.open.filter(isLeft),
    paidByHand: payable.paidByHand.filter(isLeft),
  };
  const [best] = likelyMatches(deposit, left, 1);
  return best && best.kind !== 'short' ? best.invoices.map(({ invoice }) => invoice.id) : [];
}
