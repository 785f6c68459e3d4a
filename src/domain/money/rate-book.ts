import { z } from 'zod';
import { CurrencyCodeSchema } from './currencies';

export const RATE_YEARS = { min: 2000, max: 2099 } as const;
export const USD_RATE_BOUNDS = { min: 0.000001, max: 1000 } as const;

const RATE_YEARS_TEXT = `Rates cover ${RATE_YEARS.min}–${RATE_YEARS.max}.`;

/** A year that can have exchange rates. */
export const RateYearSchema = z
  .int('Enter a year, e.g. 2024.')
  .min(RATE_YEARS.min, RATE_YEARS_TEXT)
  .max(RATE_YEARS.max, RATE_YEARS_TEXT);
export type RateYear = z.infer<typeof RateYearSchema>;

/** US dollars per one unit of a currency. */
export const UsdRateSchema = z
  .number('Enter a number, e.g. 1.08.')
  .positive('Enter a rate above 0.')
  .min(USD_RATE_BOUNDS.min, 'That rate is too small; enter US dollars per 1 unit, e.g. 0.000025.')
  .max(
    USD_RATE_BOUNDS.max,
    'That rate is too large; enter US dollars per 1 unit, not units per dollar.',
  );
export type UsdRate = z.infer<typeof UsdRateSchema>;

/** One exchange rate as the user enters it. */
export const CurrencyRateSchema = z.object({
  currency: CurrencyCodeSchema.refine((code) => code !== 'USD', 'USD needs no rate.'),
  year: RateYearSchema,
  usdRate: UsdRateSchema,
});
export type CurrencyRate = z.infer<typeof CurrencyRateSchema>;

/** The rates of each currency as stored; readers pass over a number that is no valid rate. */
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
