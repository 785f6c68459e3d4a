/*
 * Holds the schema of a form for the lowest and highest amount, and fills that form from a filter.
 */
import { z } from 'zod';
import type { ReceiptFilter } from '@/domain/receipts/receipt-filter';
import { CentsSchema } from '@/domain/values/cents';

export const receiptAmountFilterFormSchema = z.object({
  minCents: CentsSchema.nullable(),
  maxCents: CentsSchema.nullable(),
});

export function receiptAmountFilterFormValues(
  filter: ReceiptFilter,
): z.input<typeof receiptAmountFilterFormSchema> {
  // A bound of 0 stays 0; only a missing one becomes null.
  return { minCents: filter.minCents ?? null, maxCents: filter.maxCents ?? null };
}
