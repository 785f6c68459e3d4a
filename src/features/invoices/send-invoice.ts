import {
  invoiceDocumentTitle,
  invoiceTemplateValues,
  type InvoiceDocument,
} from '@/domain/billing/invoice-document';
import { INVOICE_CONTACT_LABEL, invoiceEmail, mailtoUrl } from '@/domain/billing/invoice-emails';
import { invoiceToHtml } from '@/domain/billing/invoice-page';
import { toDateKey } from '@/domain/dates/local-dates';
import type { EmailTemplate } from '@/domain/records/email-template';
import type { InvoiceContactKind } from '@/domain/records/invoice-contact';
import type { Id } from '@/domain/values/id';
import { isSame } from '@/domain/values/is-same';
import { clock } from '@/platform/clock';
import { mailApp } from '@/platform/mail-app';
import { sharePdf, withPdf } from '@/services/exports/share-file';
import { openInFront } from '@/services/in-front';
import { useStore } from '@/store/store';
import { runUndoable } from '@/ui/feedback/undo';
import type { InvoiceEmailForm } from './billing-forms';
import { documentToSend, selectInvoiceBilling, type InvoiceBilling } from './invoice-billing';

/** What is sent, and the e-mail as the user wrote it, with its placeholders. */
export type InvoiceSendTarget = {
  assignmentId: Id;
  invoiceId: Id;
  kind: InvoiceContactKind;
  email: InvoiceEmailForm;
};

/** Prints the invoice and shares it. The share sheet never tells whether the user sent it. */
export async function shareInvoicePdf(send: InvoiceSendTarget): Promise<void> {
  const numbered = claimNumber(send);
  if (!numbered) return;
  await sharePdf(invoiceDocumentTitle(numbered.doc), invoiceToHtml(numbered.doc));
  log(send, numbered, true);
}

/** Opens the e-mail in the mail app, an invoice with its PDF. False when there is no mail app. */
export async function openInvoiceEmail(send: InvoiceSendTarget): Promise<boolean> {
  const numbered = claimNumber(send);
  if (!numbered) return true;
  const { doc } = numbered;
  const { to } = send.email;
  const filled = emailOf(send, doc);
  const open = (attachment?: string | null) =>
    openInFront(() =>
      mailApp.open({
        ...filled,
        to,
        url: mailtoUrl(to, filled),
        attachment: attachment ?? undefined,
      }),
    );
  const hasPdf = send.kind === 'invoice' && mailApp.takesFiles;
  const isOpened = hasPdf
    ? await withPdf(invoiceDocumentTitle(doc), invoiceToHtml(doc), open)
    : await open();
  if (isOpened) log(send, numbered, hasPdf);
  return isOpened;
}

function emailOf({ kind, email }: InvoiceSendTarget, doc: InvoiceDocument): EmailTemplate {
  return invoiceEmail(kind, email, invoiceTemplateValues(doc), doc.replaces);
}

function billingNow({ assignmentId, invoiceId }: InvoiceSendTarget): InvoiceBilling | undefined {
  return selectInvoiceBilling(useStore.getState(), assignmentId, invoiceId, toDateKey(clock.now()));
}

/** Gives the invoice its number, which page and e-mail then carry. */
function claimNumber(send: InvoiceSendTarget): InvoiceBilling | undefined {
  const before = billingNow(send);
  if (!before) return undefined;
  useStore.getState().numberInvoice(send.assignmentId, send.invoiceId, before.payer);
  const billing = billingNow(send);
  return billing && { ...billing, doc: documentToSend(billing, send.kind) };
}

/** Notes on the invoice that it went out, which the user can take back: they alone know. */
function log(
  send: InvoiceSendTarget,
  { doc, invoice: sent }: InvoiceBilling,
  hasPdf: boolean,
): void {
  const invoice = billingNow(send)?.invoice;
  // It may have been deleted meanwhile.
  if (!invoice) return;
  const { assignmentId, invoiceId, kind, email } = send;
  const { subject } = emailOf(send, doc);
  // What was printed, also if the invoice was changed while the share sheet was open.
  const { number, totalCents: amountCents, issuedOn } = doc;
  const copy = hasPdf ? { number, amountCents, issuedOn } : {};
  runUndoable({
    message: `${INVOICE_CONTACT_LABEL[kind]} · logged on the invoice`,
    apply: () => {
      const { logInvoiceContact, saveInvoice } = useStore.getState();
      logInvoiceContact({ invoiceId, kind, subject, ...copy, ...(email.to && { to: email.to }) });
      if (invoice.amountCents === sent.amountCents && !isSame(invoice.lines, doc.lines)) {
        saveInvoice(assignmentId, { ...invoice, lines: doc.lines });
      }
    },
  });
}
