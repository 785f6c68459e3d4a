import { z } from 'zod';
import type { CurrencyYear } from '@/domain/money/currency-conversion';
import { storedUsdRate } from '@/domain/money/exchange-rates';
import {
  CurrencyRateSchema,
  UsdRateSchema,
  type CurrencyRate,
  type RateBook,
} from '@/domain/money/rate-book';
import { parseRateFieldKey, rateFieldKey } from '@/domain/money/rate-editing';
import { parseRateText } from '@/ui/forms/number-text';

/** The rates as typed, each under its currency and year, such as "EUR_2024". */
export const currencyRatesFormSchema = z
  .object({ rates: z.record(z.string(), z.string()) })
  .superRefine(({ rates }, context) => {
    for (const [key, text] of Object.entries(rates)) {
      const read = parseRateField(key, text);
      if (read.ok) continue;
      context.addIssue({ code: 'custom', path: ['rates', key], message: read.error });
    }
  });
export type CurrencyRatesForm = z.input<typeof currencyRatesFormSchema>;

export function currencyRatesFormDefaults(
  book: RateBook,
  pairs: readonly CurrencyYear[],
): CurrencyRatesForm {
  const rates = pairs.map(({ currency, year }) => [
    rateFieldKey(currency, year),
    String(storedUsdRate(currency, year, book) ?? ''),
  ]);
  return { rates: Object.fromEntries(rates) };
}

const pairSchema = CurrencyRateSchema.pick({ currency: true, year: true });

/** Without a rate, the stored one is to be cleared. */
type ReadRate =
  | { ok: true; rate: Omit<CurrencyRate, 'usdRate'> & { usdRate?: number } }
  | { ok: false; error: string };

export function parseRateField(key: string, text: string): ReadRate {
  const pair = pairSchema.safeParse(parseRateFieldKey(key));
  if (!pair.success) return refused(pair.error, 'Unsupported currency or year.');
  if (text.trim() === '') return { ok: true, rate: pair.data };
  const usdRate = UsdRateSchema.safeParse(parseRateText(text));
  return usdRate.success
    ? { ok: true, rate: { ...pair.data, usdRate: usdRate.data } }
    : refused(usdRate.error, 'Enter a rate, e.g. 1.08.');
}

function refused({ issues }: z.ZodError, otherwise: string): ReadRate {
  return { ok: false, error: issues[0]?.message || otherwise };
}
