import { z } from 'zod';
import { tombstoneField } from '../records/tracked';
import { foldText } from '../text/fold-text';
import { FilledTextSchema } from '../values/filled-text';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import { EmailOrBlankSchema } from './email-or-blank';

export const DEFAULT_INVOICE_PREFIX = 'INV-';

/** How one payer is billed, with the payer's own invoice numbering. */
export const PayerBillingProfileSchema = storedObject({
  payer: FilledTextSchema,
  billingEmail: EmailOrBlankSchema.optional(),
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

/** Letter case, accents and extra blanks never make a second payer. */
export function payerKey(payer: string): string {
  return foldText(payer).replace(/\s+/g, ' ').trim();
}

export function billingProfileFor(
  profiles: readonly PayerBillingProfile[],
  payer: string,
): PayerBillingProfile | undefined {
  const key = payerKey(payer);
  return profiles.find((profile) => payerKey(profile.payer) === key);
}

export function defaultBillingProfile(payer: string): PayerBillingProfile {
  return { payer, invoicePrefix: DEFAULT_INVOICE_PREFIX, nextInvoiceNumber: 1 };
}

export function upsertBillingProfile(
  profiles: readonly PayerBillingProfile[],
  profile: PayerBillingProfile,
): PayerBillingProfile[] {
  const key = payerKey(profile.payer);
  return [...profiles.filter((other) => payerKey(other.payer) !== key), profile];
}
