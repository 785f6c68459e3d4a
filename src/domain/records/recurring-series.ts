import { z } from 'zod';
import { CentsSchema } from '../values/cents';
import { DateKeySchema } from '../values/date-key';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import { ReceiptCategorySchema } from './receipt-category';

/** How often a cost comes back; detection tries the cadences in this order. */
export const RecurringCadenceSchema = z.enum(['monthly', 'yearly']);
export type RecurringCadence = z.infer<typeof RecurringCadenceSchema>;

/** A recurring cost for which the user wants a receipt draft on each due date. */
export const RecurringSeriesSchema = storedObject({
  /** The merchant key of the cost. */
  id: IdSchema,
  merchant: z.string(),
  cadence: RecurringCadenceSchema,
  category: ReceiptCategorySchema,
  typicalCents: CentsSchema,
  /** The charge from which due dates are counted. */
  anchorDate: DateKeySchema,
  autoAdd: z.boolean(),
  /** No draft is made for a due date before this day. */
  autoAddFrom: DateKeySchema,
  createdAt: TimestampSchema,
  updatedAt: TimestampSchema,
});
export type RecurringSeries = z.infer<typeof RecurringSeriesSchema>;
