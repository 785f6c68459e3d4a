import { z } from 'zod';
import { CentsSchema } from '@/domain/values/cents';
import { DateKeySchema } from '@/domain/values/date-key';
import { storedObject } from '@/domain/values/stored-object';

// A folio is a hotel's itemised bill. The server reads it; these records are what it answers with.

export const ReceiptLineCategorySchema = z.enum([
  'room',
  'tax',
  'meal',
  'parking',
  'payment',
  'other',
]);
export type ReceiptLineCategory = z.infer<typeof ReceiptLineCategorySchema>;

export const ReceiptLineClassificationSchema = z.enum(['reimbursable', 'personal']);
export type ReceiptLineClassification = z.infer<typeof ReceiptLineClassificationSchema>;

/** One dated charge or payment of a folio. */
export const ReceiptLineSchema = storedObject({
  date: DateKeySchema.optional(),
  description: z.string().min(1),
  /** Payments and credits are zero or below. */
  amountCents: CentsSchema,
  category: ReceiptLineCategorySchema,
  classification: ReceiptLineClassificationSchema.optional(),
  /** How sure the category is, from 0 to 1. */
  confidence: z.number().min(0).max(1),
  /** The whole line as it was read. */
  raw: z.string(),
});
export type ReceiptLine = z.infer<typeof ReceiptLineSchema>;

export const UnmatchedLineReasonSchema = z.enum([
  'no_date',
  'date_without_year',
  'invalid_date',
  'no_amount',
  'no_description',
  'multiple_amounts',
  'amount_not_last',
  'ambiguous_sign',
  'unrecognized_summary',
  'conflicting_summary',
]);
export type UnmatchedLineReason = z.infer<typeof UnmatchedLineReasonSchema>;

/** A line that could not be read, or that contradicts another. */
export const UnmatchedReceiptLineSchema = storedObject({
  raw: z.string().min(1),
  reason: UnmatchedLineReasonSchema,
});
export type UnmatchedReceiptLine = z.infer<typeof UnmatchedReceiptLineSchema>;

/** The sums of the lines beside the figures that the folio itself states. */
export const FolioTotalsSchema = storedObject({
  chargesCents: CentsSchema,
  paymentsCents: CentsSchema,
  reportedTotalCents: CentsSchema.optional(),
  reportedPaymentsCents: CentsSchema.optional(),
  reportedBalanceCents: CentsSchema.optional(),
  /** By how much the lines exceed the stated total or, without one, the stated balance. */
  differenceCents: CentsSchema.optional(),
});
export type FolioTotals = z.infer<typeof FolioTotalsSchema>;

export const FolioParseSchema = storedObject({
  lines: z.array(ReceiptLineSchema),
  unmatched: z.array(UnmatchedReceiptLineSchema),
  totals: FolioTotalsSchema,
  /**
   * Whether the folio states a total or a balance, and all that it states agrees with the lines.
   */
  balanced: z.boolean(),
});
export type FolioParse = z.infer<typeof FolioParseSchema>;
