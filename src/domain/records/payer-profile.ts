import { z } from 'zod';
import { emailOrBlank } from '../values/email-or-blank';
import { FilledTextSchema } from '../values/filled-text';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import { tombstoneField } from './tracked';

/** How one payer is billed, with the payer's own invoice numbering. */
export const PayerBillingProfileSchema = storedObject({
  payer: FilledTextSchema,
  billingEmail: emailOrBlank.optional(),
  billingAddress: z.string().trim().optional(),
  /** Days from an invoice's sending to its due date. */
  netDays: z.int().min(0).max(999).optional(),
  invoicePrefix: z.string().trim().max(12),
  nextInvoiceNumber: z.int().min(1),
  /** When the user last saved the profile; a claimed invoice number leaves it alone. */
  userEditedAt: TimestampSchema.optional(),
  ...tombstoneField,
});
export type PayerBillingProfile = z.infer<typeof PayerBillingProfileSchema>;
