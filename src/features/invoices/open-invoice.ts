import { router } from 'expo-router';
import { pathTo, toParam } from '@/domain/paths';
import type { Assignment, Invoice } from '@/domain/records/assignment';
import type { InvoiceContactKind } from '@/domain/records/invoice-contact';
import type { Cents } from '@/domain/values/cents';
import type { Id } from '@/domain/values/id';
import { hideToast, showToast } from '@/ui/feedback/toast';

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

let sendOfferId = 0;

/** Says that an invoice was added, and offers to send it until it is opened by another way. */
export function offerToSend(assignmentId: Id, invoiceId: Id): void {
  const onPress = () => openSendInvoice(assignmentId, invoiceId, 'invoice');
  sendOfferId = showToast('Invoice added', { label: 'Send', onPress });
}

export function hideSendOffer(): void {
  hideToast(sendOfferId);
}

/** Opens the screen that sends an invoice to its payer, or a reminder of it. */
export function openSendInvoice(assignmentId: Id, invoiceId: Id, kind: InvoiceContactKind): void {
  hideSendOffer();
  router.push({ pathname: pathTo('invoice', 'send'), params: { assignmentId, invoiceId, kind } });
}
