import { yearOf } from '../dates/calendar-days';
import { timesCents, type Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { normalizeCurrency } from './currencies';
import { USD_RATE_BOUNDS, type RateBook, type UsdRate } from './rate-book';

/** What of a receipt decides which exchange rate it needs. */
export type DatedCurrency = { currency: string; date: DateKey };

export function rateYearOf(date: DateKey): number {
  return yearOf(date);
}

export function isUsdRate(rate?: number): rate is UsdRate {
  return rate !== undefined && rate >= USD_RATE_BOUNDS.min && rate <= USD_RATE_BOUNDS.max;
}

/** What is stored for a currency and a year, valid or not, to be shown as it is. */
export function storedUsdRate(currency: string, year: number, book?: RateBook): number | undefined {
  const [ofYear, single] = yearAndSingleRate(currency, year, book);
  return ofYear ?? single;
}

/** Where the rate in force comes from: the year's own rates or the older rate for all years. */
export function rateSourceFor(
  currency: string,
  year: number,
  book?: RateBook,
): 'year' | 'single' | undefined {
  const [ofYear, single] = yearAndSingleRate(currency, year, book);
  if (isUsdRate(ofYear)) return 'year';
  return isUsdRate(single) ? 'single' : undefined;
}

/** The rate in force. A stored number that is no valid rate counts as missing. */
export function usdRateFor(currency: string, year: number, book?: RateBook): UsdRate | undefined {
  return yearAndSingleRate(currency, year, book).find(isUsdRate);
}

export function convertCents(cents: Cents, rate: UsdRate): Cents {
  return timesCents(cents, rate);
}

/** A refund comes to as much as its charge did: a cent between them would be owed for good. */
function convertedEvenly(cents: Cents, rate: UsdRate): Cents {
  return cents < 0 ? 0 - convertCents(0 - cents, rate) : convertCents(cents, rate);
}

export type UsdAmount =
  | { ok: true; cents: Cents; usdRate: UsdRate }
  | { ok: false; error: 'rate_needed'; currency: string; year: number };

/** An amount of a receipt in US dollars, at the rate of the receipt's year. */
export function toUsd(record: DatedCurrency, cents: Cents, book?: RateBook): UsdAmount {
  const currency = normalizeCurrency(record.currency);
  if (currency === 'USD') return { ok: true, cents, usdRate: 1 };
  const year = rateYearOf(record.date);
  const usdRate = usdRateFor(currency, year, book);
  return usdRate === undefined
    ? { ok: false, error: 'rate_needed', currency, year }
    : { ok: true, cents: convertedEvenly(cents, usdRate), usdRate };
}

export function needsUsdRate(record: DatedCurrency, book?: RateBook): boolean {
  return !toUsd(record, 0, book).ok;
}

/** What is stored for the year itself, then what is stored for all years. */
function yearAndSingleRate(
  currency: string,
  year: number,
  book?: RateBook,
): [number | undefined, number | undefined] {
  const code = normalizeCurrency(currency);
  return [book?.usdRatesByYear?.[year]?.[code], book?.usdRates?.[code]];
}
