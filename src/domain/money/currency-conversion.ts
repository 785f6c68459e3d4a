import { z } from 'zod';
import { compareText } from '../text/compare-text';
import { normalizeCurrency } from './currencies';
import { rateYearOf, usdRateFor, type DatedCurrency } from './exchange-rates';
import { UsdRateSchema, type RateBook } from './rate-book';

/** A foreign currency in a year that has receipts in it. */
export const CurrencyYearSchema = z.object({ currency: z.string(), year: z.int() });
export type CurrencyYear = z.infer<typeof CurrencyYearSchema>;

/** How the receipts of a report count in US dollars, and which rates are missing for it. */
export const CurrencyConversionSchema = z.object({
  currencies: z.array(z.string()),
  convertedCurrencies: z.array(CurrencyYearSchema.extend({ usdRate: UsdRateSchema })),
  unconvertedCurrencies: z.array(z.string()),
  ratesNeeded: z.array(CurrencyYearSchema),
});
export type CurrencyConversion = z.infer<typeof CurrencyConversionSchema>;

/** The foreign currencies and years that need a rate, among the given currencies. */
export function currencyRateYears(
  receipts: readonly DatedCurrency[],
  currencies: readonly string[],
): CurrencyYear[] {
  const wanted = new Set(currencies.map(normalizeCurrency));
  wanted.delete('USD');
  const pairs: CurrencyYear[] = [];
  for (const receipt of receipts) {
    const currency = normalizeCurrency(receipt.currency);
    const year = rateYearOf(receipt.date);
    if (wanted.has(currency) && Number.isInteger(year)) pairs.push({ currency, year });
  }
  return eachOnce(pairs);
}

function eachOnce<Pair extends CurrencyYear>(pairs: readonly Pair[]): Pair[] {
  return [...new Map(pairs.map((pair) => [pairText(pair), pair])).values()].sort(
    (a, b) => compareText(a.currency, b.currency) || a.year - b.year,
  );
}

export function currencyConversion(
  receipts: readonly DatedCurrency[],
  book?: RateBook,
): CurrencyConversion {
  const currencies = [...new Set(receipts.map(({ currency }) => normalizeCurrency(currency)))];
  const convertedCurrencies: CurrencyConversion['convertedCurrencies'] = [];
  const ratesNeeded: CurrencyYear[] = [];
  for (const pair of currencyRateYears(receipts, currencies)) {
    const usdRate = usdRateFor(pair.currency, pair.year, book);
    if (usdRate === undefined) ratesNeeded.push(pair);
    else convertedCurrencies.push({ ...pair, usdRate });
  }
  return {
    currencies: currencies.sort(),
    convertedCurrencies,
    unconvertedCurrencies: [...new Set(ratesNeeded.map(({ currency }) => currency))],
    ratesNeeded,
  };
}

type Conversions = Pick<CurrencyConversion, 'convertedCurrencies' | 'ratesNeeded'>;

/** The conversions of a report's parts, all made at the same rates. */
export function mergedConversions(parts: readonly Conversions[]): Conversions {
  return {
    convertedCurrencies: eachOnce(parts.flatMap((part) => part.convertedCurrencies)),
    ratesNeeded: eachOnce(parts.flatMap((part) => part.ratesNeeded)),
  };
}

/** What a report tells the user about its conversions. */
export function currencyNotes(conversions: Conversions): string[] {
  return notesOn(
    conversions,
    (rates) => `Converted to USD at your rates: ${rates}.`,
    (pairs) =>
      `Receipts in ${pairs} are left out of these totals until you enter a USD rate for that year.`,
  );
}

/** What it tells those it is sent to, who have no rates to enter. */
export function payerCurrencyNotes(conversions: Conversions): string[] {
  return notesOn(
    conversions,
    (rates) => `Converted to USD: ${rates}.`,
    (pairs) => `Receipts in ${pairs} are not part of the totals.`,
  );
}

function notesOn(
  { convertedCurrencies, ratesNeeded }: Conversions,
  converted: (rates: string) => string,
  leftOut: (pairs: string) => string,
): string[] {
  const rates = convertedCurrencies.map((pair) => `${pairText(pair)} at ${pair.usdRate}`);
  return [
    ...(rates.length > 0 ? [converted(rates.join(', '))] : []),
    ...(ratesNeeded.length > 0 ? [leftOut(ratesNeeded.map(pairText).join(', '))] : []),
  ];
}

function pairText({ currency, year }: CurrencyYear): string {
  return `${currency} ${year}`;
}
