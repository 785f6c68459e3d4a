import { toUsd } from '../money/exchange-rates';
import type { RateBook } from '../money/rate-book';
import { sumCents } from '../money/sums';
import { allocationReimbursement, receiptShares } from '../receipts/matching/allocations';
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

/** What the user still carries of the part that a shift holds. */
export function borneShareCents(
  allocation: Allocation,
  receipt: Pick<Receipt, 'classification' | 'reimbursement'>,
): Cents {
  const isPaidBack = allocationReimbursement(allocation, receipt) === 'reimbursed';
  const isBorne =
    receipt.classification === 'tax_deductible' ||
    (receipt.classification === 'reimbursable' && !isPaidBack);
  return isBorne ? allocation.amountCents : 0;
}

/** A receipt with what counts of it, in its own currency and in US dollars. */
export type Cost = { receipt: Receipt; ownCents: Cents; cents: Cents };

/** The receipts of which there is something to count, and those that would need a rate for it. */
export type Costs = { costs: Cost[]; withoutRate: Receipt[] };

export function costsInDollars(
  receipts: readonly Receipt[],
  centsOf: (receipt: Receipt) => Cents,
  rates?: RateBook,
): Costs {
  const costs: Cost[] = [];
  const withoutRate: Receipt[] = [];
  for (const receipt of receipts) {
    const ownCents = centsOf(receipt);
    if (ownCents === 0) continue;
    const amount = toUsd(receipt, ownCents, rates);
    if (!amount.ok) withoutRate.push(receipt);
    else if (amount.cents !== 0) costs.push({ receipt, ownCents, cents: amount.cents });
  }
  return { costs, withoutRate };
}

export function totalOf(costs: readonly Cost[]): Cents {
  return sumCents(costs.map(({ cents }) => cents));
}

export function receiptsOf(costs: readonly Cost[]): Receipt[] {
  return costs.map(({ receipt }) => receipt);
}
