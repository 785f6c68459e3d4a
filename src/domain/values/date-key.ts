import { z } from 'zod';
import { isValidDateKey } from './valid-date-key';

/** A calendar date without a time or a zone, as "YYYY-MM-DD". Date keys compare as text. */
export const DateKeySchema = z.string().refine(isValidDateKey, 'Invalid date key');
export type DateKey = z.infer<typeof DateKeySchema>;

/** A date key that can't be mistaken for other text. */
export const BrandedDateKeySchema = DateKeySchema.brand<'DateKey'>();
export type BrandedDateKey = z.infer<typeof BrandedDateKeySchema>;

export function parseDateKey(value: unknown): BrandedDateKey | null {
  return BrandedDateKeySchema.safeParse(value).data ?? null;
}
