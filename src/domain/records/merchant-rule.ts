import { z } from 'zod';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import { ExpenseClassSchema, ReceiptCategorySchema } from './receipt-category';
import { tombstoneField } from './tracked';

/**
 * How receipts of one merchant are filed. It has no id: the merchant's key with the hospital and
 * the assignment names it, and without either of those it holds everywhere.
 */
export const MerchantRuleSchema = storedObject({
  merchantKey: z.string(),
  /** The merchant's name as last written, to show. */
  merchant: z.string().optional(),
  hospitalId: IdSchema.optional(),
  assignmentId: IdSchema.optional(),
  category: ReceiptCategorySchema,
  /** Only a class that the user chose by hand is remembered. */
  classification: ExpenseClassSchema.optional(),
  updatedAt: TimestampSchema,
  ...tombstoneField,
});
export type MerchantRule = z.infer<typeof MerchantRuleSchema>;

/** A merchant rule in the making, from the user's repeated choices. */
export const MerchantRuleCandidateSchema = MerchantRuleSchema.extend({
  /** How many receipts showed this choice. */
  count: z.int(),
  declined: z.boolean().optional(),
  /** Newest first. */
  receiptIds: z.array(IdSchema).optional(),
});
export type MerchantRuleCandidate = z.infer<typeof MerchantRuleCandidateSchema>;
