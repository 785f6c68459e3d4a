/*
 * Defines what the billing forms accept and how stored records become text for their fields.
 * Values go in a circle: a record is turned into form values with blanks for what is absent, the
 * user edits text, and the schema trims, checks and converts it on the way back.
 */
import { z } from 'zod';
import { BillingIdentitySchema, type BillingIdentity } from '@/domain/records/billing-identity';
import { EmailTemplateSchema } from '@/domain/records/email-template';
import type { PayerBillingProfile } from '@/domain/records/payer-profile';
import { emailOrBlankText } from '@/ui/forms/schema-fields';

// Who bills, how a payer is billed, and the e-mail that brings the invoice. What is left empty here
// is stored as an empty text, which every reader takes for an absent one.

const text = z.string().trim();

/**
 * The name borrows its rule from the stored record, so the form can't accept a name that the
 * record refuses.
 */
export const BillingIdentityFormSchema = z.object({
  name: BillingIdentitySchema.shape.name,
  business: text,
  email: emailOrBlankText,
  phone: text,
  address: text,
  npi: text,
  taxId: text,
  paymentInstructions: text,
});
export type BillingIdentityForm = z.infer<typeof BillingIdentityFormSchema>;

export function billingIdentityFormValues(identity?: BillingIdentity | null): BillingIdentityForm {
  return {
    name: identity?.name ?? '',
    business: identity?.business ?? '',
    email: identity?.email ?? '',
    phone: identity?.phone ?? '',
    address: identity?.address ?? '',
    npi: identity?.npi ?? '',
    taxId: identity?.taxId ?? '',
    paymentInstructions: identity?.paymentInstructions ?? '',
  };
}

/**
 * Trimming comes first, so " 45 " passes the pattern and becomes 45. Blank days become undefined,
 * while "000" becomes 0, a term of its own. The next number has one to seven digits and no leading
 * zero.
 */
export const PayerBillingFormSchema = z.object({
  billingEmail: emailOrBlankText,
  billingAddress: text,
  netDays: text
    .regex(/^\d{0,3}$/, 'Use a whole number of days.')
    .transform((days) => (days === '' ? undefined : Number(days))),
  invoicePrefix: text.max(12, 'Keep the prefix to 12 characters.'),
  nextInvoiceNumber: text.regex(/^[1-9]\d{0,6}$/, 'Use a whole number from 1.').transform(Number),
});
/**
 * The input type, because the fields hold the text before it is converted to numbers.
 */
export type PayerBillingForm = z.input<typeof PayerBillingFormSchema>;

export function payerBillingFormValues(profile: PayerBillingProfile): PayerBillingForm {
  // Uses ?? and not ||, so that 0 days show as "0" and not as a blank field.
  return {
    billingEmail: profile.billingEmail ?? '',
    billingAddress: profile.billingAddress ?? '',
    netDays: String(profile.netDays ?? ''),
    invoicePrefix: profile.invoicePrefix,
    nextInvoiceNumber: String(profile.nextInvoiceNumber),
  };
}

export const InvoiceEmailFormSchema = z.object({
  to: emailOrBlankText,
  ...EmailTemplateSchema.shape,
});
export type InvoiceEmailForm = z.infer<typeof InvoiceEmailFormSchema>;
