import { z } from 'zod';
import { timestampToDateKey } from '../dates/local-dates';
import { ReceiptCategorySchema } from '../records/receipt-category';
import { CentsSchema } from '../values/cents';
import { DateKeySchema } from '../values/date-key';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema, type Timestamp } from '../values/timestamp';
import { RecurringCadenceSchema, type RecurringCost } from './recurring-cost';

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

/** Switching on again takes the latest findings over; switching off keeps the series. */
export function setRecurringAutoAdd(
  series: RecurringSeries[],
  cost: RecurringCost,
  on: boolean,
  now: Timestamp,
): RecurringSeries[] {
  const stored = series.find((each) => each.id === cost.merchantKey);
  if (!on) {
    if (!stored) return series;
    return series.map((each) =>
      each === stored ? { ...each, autoAdd: false, updatedAt: now } : each,
    );
  }

  const next: RecurringSeries = {
    ...stored,
    id: cost.merchantKey,
    merchant: cost.merchant,
    cadence: cost.cadence,
    category: cost.category,
    typicalCents: cost.typicalCents,
    anchorDate: cost.lastDate,
    autoAdd: true,
    autoAddFrom: timestampToDateKey(now),
    createdAt: stored?.createdAt ?? now,
    updatedAt: now,
  };
  return stored ? series.map((each) => (each === stored ? next : each)) : [...series, next];
}
