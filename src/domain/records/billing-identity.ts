import { z } from 'zod';
import { emailOrBlank } from '../values/email-or-blank';
import { storedObject } from '../values/stored-object';
import { setAtField } from './setting-stamps';

const TextSchema = z.string().trim();

/** Who is billing: printed at the top of every invoice and used to sign the e-mails. */
export const BillingIdentitySchema = storedObject({
  name: TextSchema.min(1, 'Add your name as it should appear on invoices.'),
  /** Heads the invoice in place of the name when set. */
  business: TextSchema.optional(),
  email: emailOrBlank.optional(),
  phone: TextSchema.optional(),
  address: TextSchema.optional(),
  /** National Provider Identifier. */
  npi: TextSchema.optional(),
  taxId: TextSchema.optional(),
  paymentInstructions: TextSchema.optional(),
  ...setAtField,
});
export type BillingIdentity = z.infer<typeof BillingIdentitySchema>;
