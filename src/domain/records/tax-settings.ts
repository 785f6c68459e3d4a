import { z } from 'zod';
import { RateBookSchema } from '../money/rate-book';
import { UsStateSchema } from '../places/us-states';
import { storedObject } from '../values/stored-object';
import { setAtField } from './setting-stamps';
import { TaxAdjustmentsByYearSchema } from './tax-adjustments';

/** Where the user lives for tax purposes; empty until filled in. */
export const TaxHomeSchema = storedObject({
  address: z.string().optional(),
  state: UsStateSchema.optional(),
});
export type TaxHome = z.infer<typeof TaxHomeSchema>;

/** Whether tax summaries count the meal receipts or the per-diem amounts. */
export const MealMethodSchema = z.enum(['actual', 'per_diem']);
export type MealMethod = z.infer<typeof MealMethodSchema>;

/** The user's choices for tax summaries, with the exchange rates they need. */
export const TaxSummaryOptionsSchema = storedObject({
  /** Of the years before the first one below. */
  mealMethod: MealMethodSchema,
  /** From which year on each holds, as four digits: what was deducted before stays as it was. */
  mealMethodByYear: z.record(z.string().regex(/^\d{4}$/), MealMethodSchema).optional(),
  /** Under DOT hours-of-service limits 80% of meals are deductible instead of 50%. */
  dotHoursOfService: z.boolean(),
  ...RateBookSchema.shape,
  adjustments: TaxAdjustmentsByYearSchema.optional(),
  ...setAtField,
});
export type TaxSummaryOptions = z.infer<typeof TaxSummaryOptionsSchema>;

export const DEFAULT_TAX_OPTIONS: TaxSummaryOptions = {
  mealMethod: 'actual',
  dotHoursOfService: false,
};
