import { z } from 'zod';
import { turnedFor } from '@/domain/receipts/matching/allocations';
import {
  SplitShareSchema,
  splitOf,
  validateSplit,
  type SplitShare,
} from '@/domain/receipts/matching/splits';
import type { Allocation } from '@/domain/records/allocation';
import type { Receipt } from '@/domain/records/receipt';
import type { Cents } from '@/domain/values/cents';
import { requiredValue } from '@/ui/forms/schema-fields';

/**
 * How a receipt of that amount is split over shifts. Without a share it belongs to none. A refund is
 * split as its charge was: all its amounts are turned over in the form.
 */
export function splitFormSchema(receiptAmountCents: Cents, currency?: string) {
  const shareSchema = z.object({
    shiftId: SplitShareSchema.shape.shiftId,
    amountCents: requiredValue(
      SplitShareSchema.shape.amountCents,
      'Enter an amount for each shift to save.',
    ),
  });
  return z.object({ shares: z.array(shareSchema) }).superRefine(({ shares }, context) => {
    if (shares.length === 0) return;
    const split = validateSplit({ amountCents: receiptAmountCents, currency }, shares);
    if (!split.ok) context.addIssue({ code: 'custom', path: ['shares'], message: split.error });
  });
}
export type SplitForm = z.input<ReturnType<typeof splitFormSchema>>;
export type SplitFormOutput = z.output<ReturnType<typeof splitFormSchema>>;

export function splitFormDefaults(
  receipt: Pick<Receipt, 'id' | 'amountCents'>,
  allocations: readonly Allocation[],
): SplitForm {
  return { shares: turnedShares(receipt, splitOf(receipt.id, allocations)) };
}

/** The shares of the form as they are stored, and the other way round. */
export function turnedShares(
  receipt: Pick<Receipt, 'amountCents'>,
  shares: readonly SplitShare[],
): SplitShare[] {
  const turned = turnedFor(receipt);
  return shares.map((share) => ({ ...share, amountCents: turned(share.amountCents) }));
}

/** Whether a shift was added or removed, or its share changed. Their order says nothing. */
export function splitFormChanged(before: SplitForm, after: SplitForm): boolean {
  const amounts = new Map(before.shares.map((share) => [share.shiftId, share.amountCents]));
  return (
    before.shares.length !== after.shares.length ||
    after.shares.some(({ shiftId, amountCents }) => amounts.get(shiftId) !== amountCents)
  );
}
