import {
  DEFAULT_REMINDER_TEMPLATE,
  type BillingIdentity,
  type EmailTemplate,
  type InvoiceContact,
  type PayerBillingProfile,
} from '@/domain';
import type { CreateSlice } from './slice';

export type BillingSlice = {
  billingIdentity: BillingIdentity | null;
  /** At most one for each payer. */
  payerProfiles: PayerBillingProfile[];
  invoiceContacts: InvoiceContact[];
  reminderTemplate: EmailTemplate;
};

export const createBillingSlice: CreateSlice<BillingSlice> = () => ({
  billingIdentity: null,
  payerProfiles: [],
  invoiceContacts: [],
  reminderTemplate: DEFAULT_REMINDER_TEMPLATE,
});
