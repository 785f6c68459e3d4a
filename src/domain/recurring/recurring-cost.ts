import { z } from 'zod';
import { ReceiptCategorySchema } from '../records/receipt-category';
import { RecurringCadenceSchema } from '../records/recurring-series';
import { CentsSchema } from '../values/cents';
import { DateKeySchema } from '../values/date-key';
import { IdSchema } from '../values/id';

/** A cost found to repeat among receipts and statement lines. */
export const RecurringCostSchema = z.object({
  merchantKey: z.string(),
  merchant: z.string(),
  cadence: RecurringCadenceSchema,
  category: ReceiptCategorySchema,
  typicalCents: CentsSchema,
  /** How many charges show it; 0 when it is known only from the user's series. */
  count: z.int(),
  lastDate: DateKeySchema,
  nextDueDate: DateKeySchema,
  /** Present when the latest charge is a statement line. */
  latestTransactionId: IdSchema.optional(),
});
export type RecurringCost = z.infer<typeof RecurringCostSchema>;
