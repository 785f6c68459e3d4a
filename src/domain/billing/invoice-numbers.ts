import type { Invoice } from '../records/assignment';
import type { PayerBillingProfile } from '../records/payer-profile';

/** The number that the payer's next invoice gets. */
export function formatInvoiceNumber(
  profile: Pick<PayerBillingProfile, 'invoicePrefix' | 'nextInvoiceNumber'>,
): string {
  return profile.invoicePrefix + String(profile.nextInvoiceNumber).padStart(4, '0');
}

/** An invoice that has a number keeps it; only a number made here moves the payer's counter. */
export function claimInvoiceNumber(
  invoice: Pick<Invoice, 'reference'>,
  profile: PayerBillingProfile,
): { reference: string; profile: PayerBillingProfile } {
  const given = invoice.reference?.trim();
  if (given) return { reference: given, profile };
  return {
    reference: formatInvoiceNumber(profile),
    profile: { ...profile, nextInvoiceNumber: profile.nextInvoiceNumber + 1 },
  };
}
