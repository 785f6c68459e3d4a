/*
 * Translates between the stored rate book and a form with one text field per currency and year.
 * The defaults turn stored rates into text, the schema turns text back into rates or messages, and
 * withRatesForm puts the changed ones into the book. All of them rely on the same field keys from
 * rateFieldKey, which parseRateFieldKey takes apart again.
 */
import { z } from 'zod';
import type { CurrencyYear } from '@/domain/money/currency-conversion';
import { storedUsdRate } from '@/domain/money/exchange-rates';
import {
  CurrencyRateSchema,
  UsdRateSchema,
  type RateBook,
  type UsdRate,
} from '@/domain/money/rate-book';
import { parseRateFieldKey, rateFieldKey, setUsdRate } from '@/domain/money/rate-editing';
import { err, ok, type Result } from '@/domain/values/result';
import { parseRateText } from '@/ui/forms/number-text';

/** The rates as typed, each under its currency and year, such as "EUR_2024". */
export function currencyRatesFormSchema(pairs: readonly CurrencyYear[]) {
  const fields = pairs.map(({ currency, year }) => {
    const key = rateFieldKey(currency, year);
    const field = z.string().transform((text, context) => {
      const read = parseRateField(key, text);
      if (read.ok) return read.value;
      context.addIssue({ code: 'custom', message: read.error });
      // The issue added above is what fails the parse; this only satisfies the type of the
      // transform.
      return z.NEVER;
    });
    return [key, field] as const;
  });
  return z.object(Object.fromEntries(fields));
}

export function currencyRatesFormDefaults(
  book: RateBook,
  pairs: readonly CurrencyYear[],
): Record<string, string> {
  const rates = pairs.map(({ currency, year }) => [
    rateFieldKey(currency, year),
    String(storedUsdRate(currency, year, book) ?? ''),
  ]);
  return Object.fromEntries(rates);
}

const pairSchema = CurrencyRateSchema.pick({ currency: true, year: true });

/** Without a rate, the stored one is to be cleared. */
export function parseRateField(key: string, text: string): Result<UsdRate | undefined> {
  // The key is checked before the text, so an unsupported currency or year is refused even when
  // the field is blank.
  const pair = pairSchema.safeParse(parseRateFieldKey(key));
  if (!pair.success) return refused(pair.error, 'Unsupported currency or year.');
  if (text.trim() === '') return ok(undefined);
  const usdRate = UsdRateSchema.safeParse(parseRateText(text));
  return usdRate.success ? ok(usdRate.data) : refused(usdRate.error, 'Enter a rate, e.g. 1.08.');
}

function refused({ issues }: z.ZodError, otherwise: string) {
  return err(issues[0]?.message || otherwise);
}

/** The book with the rates that were changed in the form of these pairs. */
export function withRatesForm(
  book: RateBook,
  changes: Readonly<Record<string, UsdRate | undefined>>,
  pairs: readonly CurrencyYear[],
): RateBook {
  // Each change is applied to the result of the one before, so several fields saved together all
  // end up in the book. Without changes the book comes back as it was.
  return Object.entries(changes).reduce((changed, [key, usdRate]) => {
    const { currency, year } = parseRateFieldKey(key);
    // Finds the pairs of the same currency by giving each the changed year and comparing keys. For
    // EUR_2025 among EUR 2025, EUR 2026 and GBP 2026 this leaves the years 2025 and 2026, which
    // setUsdRate needs to keep the older rate for the other years shown.
    const shown = pairs.filter((pair) => rateFieldKey(pair.currency, year) === key);
    return setUsdRate(
      changed,
      { currency, year, usdRate },
      shown.map((pair) => pair.year),
    );
  }, book);
}
