import { z } from 'zod';
import {
  MealSchema,
  type Meal,
  type PerDiemSettings,
  type SpendingCaps,
} from '@/domain/records/assignment';
import { ReceiptCategorySchema } from '@/domain/records/receipt-category';
import { CentsSchema } from '@/domain/values/cents';
import { countFromText, countText } from './pay-form';

/** The daily allowance for meals and incidentals. */
export const perDiemFormSchema = z.object({
  enabled: z.boolean(),
  /** The government's rate for the place, or one of the user's own. */
  rate: z.enum(['gsa', 'custom']),
  dailyMieCents: CentsSchema.nullable(),
  /** How many of each were provided. */
  meals: z.record(MealSchema, z.string()),
});
export type PerDiemForm = z.infer<typeof perDiemFormSchema>;

export function perDiemFormValues(settings?: PerDiemSettings): PerDiemForm {
  const textOf = (meal: Meal) => countText(settings?.providedMeals?.[meal]);
  return {
    enabled: settings?.enabled === true,
    rate: settings?.dailyMieCents ? 'custom' : 'gsa',
    dailyMieCents: settings?.dailyMieCents || null,
    meals: { breakfast: textOf('breakfast'), lunch: textOf('lunch'), dinner: textOf('dinner') },
  };
}

export function perDiemFromForm(form: PerDiemForm): PerDiemSettings | undefined {
  const providedMeals: PerDiemSettings['providedMeals'] = {};
  for (const meal of MealSchema.options) {
    const count = countFromText(form.meals[meal]);
    if (count !== undefined) providedMeals[meal] = count;
  }
  const hasMeals = Object.keys(providedMeals).length > 0;
  // Below zero it can only be an amount that switching the allowance off has hidden.
  const dailyMieCents = form.rate === 'custom' && Math.max(0, form.dailyMieCents ?? 0);
  if (!form.enabled && !dailyMieCents && !hasMeals) return undefined;
  return {
    enabled: form.enabled,
    ...(dailyMieCents && { dailyMieCents }),
    ...(hasMeals && { providedMeals }),
  };
}

/** The most that is paid back in a category for one day. */
export const spendingCapsFormSchema = z.array(
  z.object({ category: ReceiptCategorySchema, cents: CentsSchema.nullable() }),
);
export type SpendingCapsForm = z.infer<typeof spendingCapsFormSchema>;

export function spendingCapFormRows(caps: SpendingCaps = {}): SpendingCapsForm {
  return ReceiptCategorySchema.options.flatMap((category) => {
    const cents = caps[category];
    return cents === undefined ? [] : [{ category, cents }];
  });
}

export function spendingCapsFromForm(rows: SpendingCapsForm): SpendingCaps | undefined {
  if (rows.length === 0) return undefined;
  return Object.fromEntries(
    rows.filter(({ cents }) => cents).map(({ category, cents }) => [category, cents]),
  );
}
