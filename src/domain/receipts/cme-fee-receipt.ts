/*
 * Turns an activity and its fee into the fields of a tax-deductible receipt.
 */
import type { CmeActivity } from '../records/cme-activity';
import type { Receipt } from '../records/receipt';

/** The receipt that records an activity's fee. */
export function cmeFeeReceipt(
  activity: Pick<CmeActivity, 'title' | 'provider' | 'completedOn'> & { feeCents: number },
) {
  // The title stands in as merchant only when the provider is null or undefined.
  return {
    merchant: activity.provider ?? activity.title,
    amountCents: activity.feeCents,
    date: activity.completedOn,
    category: 'other',
    classification: 'tax_deductible',
    source: 'manual',
    notes: `CME: ${activity.title}`,
  } satisfies Partial<Receipt>;
}
