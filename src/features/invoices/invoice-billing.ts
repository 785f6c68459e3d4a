import { workOfAssignment, type WorkRecords } from '@/domain/billing/assignment-work';
import { depositedByInvoice } from '@/domain/billing/deposits';
import {
  buildInvoiceDocument,
  workNote,
  type InvoiceDocument,
} from '@/domain/billing/invoice-document';
import { invoiceContactsFor } from '@/domain/billing/invoice-emails';
import { claimInvoiceNumber, invoicesNumberedTogether } from '@/domain/billing/invoice-numbers';
import { invoiceStatus, type InvoiceStatus } from '@/domain/billing/invoices';
import { billingProfileFor, defaultBillingProfile, payerLabel } from '@/domain/billing/payers';
import type { Invoice } from '@/domain/records/assignment';
import type { BillingIdentity } from '@/domain/records/billing-identity';
import type { InvoiceContact, InvoiceContactKind } from '@/domain/records/invoice-contact';
import type { PayerBillingProfile } from '@/domain/records/payer-profile';
import type { Cents } from '@/domain/values/cents';
import type { DateKey } from '@/domain/values/date-key';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { selector } from '@/store/selector';
import type { StoreState } from '@/store/state';

/** What it takes to send an invoice, or a reminder of it. */
export type InvoiceBilling = {
  assignmentId: Id;
  invoice: Invoice;
  payer: string;
  /** Absent until the payer has one. */
  profile?: PayerBillingProfile;
  /** Who bills; null until the user has said so. */
  identity: BillingIdentity | null;
  /** With the number that the invoice has, or gets when it is sent. */
  doc: InvoiceDocument;
  /** Where its amount and its work don't agree. */
  disagreement: string | undefined;
  status: InvoiceStatus;
  /** What matched deposits have paid of it. */
  depositedCents: Cents;
  /** What was sent so far, the latest first. */
  contacts: readonly InvoiceContact[];
};

/** Nothing once the invoice or its assignment is deleted. */
export const selectInvoiceBilling = selector(
  [
    'assignments',
    'hospitals',
    'shifts',
    'timesheets',
    'deposits',
    'billingIdentity',
    'payerProfiles',
    'invoiceContacts',
  ],
  invoiceBilling,
);

/**
 * The invoice as its payer gets it now. One that first goes out after its due day can't be overdue
 * for who has never seen it.
 */
export function documentToSend(
  { doc, contacts }: InvoiceBilling,
  kind: InvoiceContactKind,
): InvoiceDocument {
  return kind === 'invoice' && contacts.length === 0 ? { ...doc, daysOverdue: 0 } : doc;
}

type BillingRecords = WorkRecords &
  Pick<StoreState, 'deposits' | 'billingIdentity' | 'payerProfiles' | 'invoiceContacts'>;

function invoiceBilling(
  records: BillingRecords,
  assignmentId: Id,
  invoiceId: Id,
  today: DateKey,
): InvoiceBilling | undefined {
  const work = workOfAssignment(records, assignmentId);
  const invoice = findById(work?.assignment.invoices ?? [], invoiceId);
  if (!work || !invoice) return undefined;

  const payer = payerLabel(work.assignment, work.hospital);
  const profile = billingProfileFor(records.payerProfiles, payer);
  const { reference: number } = claimInvoiceNumber(
    invoice,
    profile ?? defaultBillingProfile(payer),
    invoicesNumberedTogether(records, payer, assignmentId),
  );
  const identity = records.billingIdentity;
  const depositedCents = depositedByInvoice(records.deposits).get(invoiceId) ?? 0;
  const contacts = invoiceContactsFor(records.invoiceContacts, invoiceId);
  return {
    assignmentId,
    invoice,
    payer,
    profile,
    identity,
    doc: buildInvoiceDocument({
      ...work,
      invoice,
      identity: identity ?? undefined,
      profile,
      number,
      receivedCents: depositedCents,
      contacts,
      today,
    }),
    disagreement: workNote(work, invoice),
    status: invoiceStatus(invoice, today, depositedCents),
    depositedCents,
    contacts,
  };
}
