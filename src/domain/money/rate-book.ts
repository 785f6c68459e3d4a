import { z } from 'zod';

/** US dollars per one unit of each currency, as stored; readers pass over what is no valid rate. */
export const StoredUsdRatesSchema = z.record(z.string(), z.number());
export type StoredUsdRates = z.infer<typeof StoredUsdRatesSchema>;

/** The user's exchange rates, with which foreign receipts count in US dollars. */
export const RateBookSchema = z.object({
  /** The older form, one rate for all years: read where a year has none of its own. */
  usdRates: StoredUsdRatesSchema.optional(),
  /** By year, as four digits. */
  usdRatesByYear: z.record(z.string(), StoredUsdRatesSchema).optional(),
});
export type RateBook = z.infer<typeof RateBookSchema>;
