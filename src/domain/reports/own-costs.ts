import { sumCents } from '../money/sums';
import { receiptShares } from '../receipts/matching/allocations';
import type { Allocation } from '../records/allocation';
import type { Receipt } from '../records/receipt';
import type { TaxSummaryOptions } from '../records/tax-settings';
import type { Cents } from '../values/cents';

/** The part of meal costs that may be deducted. */
export function mealDeductibleShare({
  dotHoursOfService,
}: Pick<TaxSummaryOptions, 'dotHoursOfService'>): number {
  return dotHoursOfService ? 0.8 : 0.5;
}

/** What the user still carries of a receipt, in its own currency; of a refund, below 0. */
export function unreimbursedCents(
  receipt: Pick<Receipt, 'id' | 'amountCents' | 'classification' | 'reimbursement'>,
  allocations: readonly Allocation[] = [],
): Cents {
  switch (receipt.classification) {
    case 'personal':
      return 0;
    case 'tax_deductible':
      return receipt.amountCents;
    case 'reimbursable': {
      const paidBack = receiptShares(receipt, allocations)
        .filter(({ reimbursement }) => reimbursement === 'reimbursed')
        .map(({ amountCents }) => amountCents);
      const carried = receipt.amountCents - sumCents(paidBack);
      return receipt.amountCents < 0 ? Math.min(0, carried) : Math.max(0, carried);
    }
  }
}
