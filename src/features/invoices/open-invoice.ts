import { router } from 'expo-router';
import { pathTo, toParam } from '@/domain/paths';
import type { Assignment, Invoice } from '@/domain/records/assignment';
import type { InvoiceContactKind } from '@/domain/records/invoice-contact';
import type { Cents } from '@/domain/values/cents';
import type { Id } from '@/domain/values/id';

/** An invoice is found through its assignment. */
type Place = { assignment: Pick<Assignment, 'id'>; invoice: Pick<Invoice, 'id'> };

export function openInvoice({ assignment, invoice }: Place): void {
  router.push({ pathname: pathTo('invoice', invoice.id), params: { assignmentId: assignment.id } });
}

/** Opens the form of an invoice for pay that came without one, or for a part of it. */
export function openInvoiceForDeposit(assignmentId: Id, depositId: Id, amountCents: Cents): void {
  router.push({
    pathname: pathTo('invoice', 'new'),
    params: { assignmentId, depositId: toParam(depositId), amountCents },
  });
}

/** Opens the screen that sends an invoice to its payer, or a reminder of it. */
export function openSendInvoice(assignmentId: Id, invoiceId: Id, kind: InvoiceContactKind): void {
  router.push({ pathname: pathTo('invoice', 'send'), params: { assignmentId, invoiceId, kind } });
}
