/*
 * Finds, creates and replaces billing profiles in a list, matching payers by a folded key instead
 * of their exact text. The given lists stay unchanged.
 */
import type { PayerBillingProfile } from '../records/payer-profile';
import { foldText } from '../text/fold-text';

export const DEFAULT_INVOICE_PREFIX = 'INV-';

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
  // Drops every profile with this key, so the new one replaces them whole, without merging fields,
  // and moves to the end of the list.
  return [...profiles.filter((other) => payerKey(other.payer) !== key), profile];
}
