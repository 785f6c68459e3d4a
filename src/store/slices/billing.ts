/*
 * Keeps what the user bills: invoices inside their assignments, billing profiles per payer, the
 * contacts made about invoices, and the deposits matched to invoices. Saving and deleting an
 * invoice take two steps, first rewriting the assignment that holds it and then bringing the
 * deposits in line with the result. Numbering builds on saving: it claims a reference from the
 * payer's profile, saves the invoice with it and then stores the moved profile. The deposits and
 * assignments are read from the shared store and are not declared by this slice.
 */
import {
  depositsAfterReopening,
  depositsAfterSaving,
  releaseDeposits,
  settledByDeposits,
} from '@/domain/billing/deposits';
import { claimInvoiceNumber, invoicesNumberedTogether } from '@/domain/billing/invoice-numbers';
import {
  billingProfileFor,
  defaultBillingProfile,
  upsertBillingProfile,
} from '@/domain/billing/payers';
import { idOfBilledShifts, withInvoice, withoutInvoice } from '@/domain/billing/saved-invoices';
import type { Assignment, Invoice } from '@/domain/records/assignment';
import type { BillingIdentity } from '@/domain/records/billing-identity';
import { DEFAULT_REMINDER_TEMPLATE, type EmailTemplate } from '@/domain/records/email-template';
import type { InvoiceContact } from '@/domain/records/invoice-contact';
import type { PayerBillingProfile } from '@/domain/records/payer-profile';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import type { Timestamp } from '@/domain/values/timestamp';
import { nowIso } from '@/platform/clock';
import { createId, edited, upsert } from '../edits/records';
import type { CreateSlice } from '../slice';

/** An invoice as a screen saves it, new without an id. */
export type InvoiceInput = Omit<Invoice, 'id' | 'savedAt'> & { id?: Id };

export type BillingSlice = {
  billingIdentity: BillingIdentity | null;
  /** At most one for each payer. */
  payerProfiles: PayerBillingProfile[];
  invoiceContacts: InvoiceContact[];
  reminderTemplate: EmailTemplate;
  setBillingIdentity(identity: BillingIdentity | null): void;
  savePayerProfile(profile: PayerBillingProfile): void;
  setReminderTemplate(template: EmailTemplate): void;
  saveInvoice(assignmentId: Id, input: InvoiceInput): Id;
  deleteInvoice(assignmentId: Id, invoiceId: Id): void;
  /** Notes that an invoice or a reminder went out. */
  logInvoiceContact(contact: Omit<InvoiceContact, 'id' | 'at'>): void;
  /** The invoice's number, its payer's next one when it has none; empty without such an invoice. */
  numberInvoice(assignmentId: Id, invoiceId: Id, payer: string): string;
};

export const createBillingSlice: CreateSlice<BillingSlice> = (set, get) => {
  // Rewrites one assignment and writes back nothing but the assignments. An id that no assignment
  // has leaves the store untouched. The change and the edit stamp share one time, so the invoice
  // and its assignment cannot differ by a few milliseconds.
  function changeInvoices(
    assignmentId: Id,
    change: (assignment: Assignment, now: Timestamp) => Assignment,
  ): void {
    const { assignments } = get();
    const assignment = assignments.find(({ id }) => id === assignmentId);
    if (!assignment) return;
    const now = nowIso();
    set({ assignments: upsert(assignments, edited(change(assignment, now), now)) });
  }

  return {
    billingIdentity: null,
    payerProfiles: [],
    invoiceContacts: [],
    reminderTemplate: DEFAULT_REMINDER_TEMPLATE,

    setBillingIdentity: (billingIdentity) => set({ billingIdentity }),

    // A save by the user stamps userEditedAt, overriding whatever time the given profile carries.
    // numberInvoice writes profiles without passing through here, so that no such stamp is set.
    savePayerProfile: (profile) =>
      set(({ payerProfiles }) => ({
        payerProfiles: upsertBillingProfile(payerProfiles, { ...profile, userEditedAt: nowIso() }),
      })),

    setReminderTemplate: (reminderTemplate) => set({ reminderTemplate }),

    logInvoiceContact: (contact) =>
      set(({ invoiceContacts }) => ({
        invoiceContacts: [
          ...invoiceContacts,
          { ...contact, id: createId('contact'), at: nowIso() },
        ],
      })),

    saveInvoice(assignmentId, input) {
      const { assignments, deposits: matched } = get();
      const assignment = findById(assignments, assignmentId);
      // An invoice for billed shifts takes an id derived from the assignment and the input.
      // Without an assignment, or when no such id results, a random one is created. This runs only
      // for input without an id, so saving an existing invoice keeps its id.
      const newId = () => (assignment && idOfBilledShifts(assignment, input)) ?? createId();
      // One that is open holds no payment, or that would count again with the next one.
      const paidCents = input.paidOn ? input.paidCents : undefined;
      const written = { ...input, id: input.id ?? newId(), paidCents };
      // Looked up before changeInvoices runs, since the stored invoice is replaced there and its
      // earlier paidOn would be lost.
      const wasPaid = findById(assignment?.invoices ?? [], written.id)?.paidOn;
      // Reopened means paid in the store and unpaid in the input. An invoice stored with paidOn
      // '2026-03-10' and saved without one is reopened; a new invoice, or one that was open
      // already, is not.
      const isReopened = wasPaid && !written.paidOn;
      // Its amount may have been corrected to what has come.
      const invoice = isReopened ? written : settledByDeposits(written, matched);
      changeInvoices(assignmentId, (before, now) => withInvoice(before, invoice, now));
      // The deposits read at the start still hold here, because changeInvoices writes only
      // assignments. They are worked out from the invoice as it was settled, not from the raw
      // input.
      const now = nowIso();
      const deposits = depositsAfterSaving(matched, invoice, now);
      set({ deposits: isReopened ? depositsAfterReopening(deposits, invoice, now) : deposits });
      return invoice.id;
    },

    deleteInvoice(assignmentId, invoiceId) {
      // The invoice goes first, then its deposits are released by the invoice id alone, which
      // needs no look at the invoice that has just been removed.
      changeInvoices(assignmentId, (assignment, now) => withoutInvoice(assignment, invoiceId, now));
      set(({ deposits }) => ({
        deposits: releaseDeposits(deposits, [{ id: invoiceId }], nowIso()),
      }));
    },

    numberInvoice(assignmentId, invoiceId, payer) {
      const { assignments, payerProfiles, saveInvoice } = get();
      const assignment = assignments.find(({ id }) => id === assignmentId);
      const invoice = assignment?.invoices?.find(({ id }) => id === invoiceId);
      if (!invoice) return '';

      // A payer without a stored profile starts from the default one, which is stored below once a
      // number has been claimed from it.
      const stored = billingProfileFor(payerProfiles, payer) ?? defaultBillingProfile(payer);
      const others = invoicesNumberedTogether(get(), payer, assignmentId);
      const { reference, profile } = claimInvoiceNumber(invoice, stored, others);
      // When the claim gives back the reference the invoice already has, nothing is written:
      // neither the invoice nor the payer's counter moves, so asking repeatedly is harmless.
      if (reference === invoice.reference) return reference;

      // The whole invoice is passed on with its id, so this replaces it instead of adding a second
      // one, and a paidOn it carries keeps it from counting as reopened.
      saveInvoice(assignmentId, { ...invoice, reference });
      // The counter moves without an edit time: another phone's edit of the payer must still win.
      set({ payerProfiles: upsertBillingProfile(payerProfiles, profile) });
      return reference;
    },
  };
};
