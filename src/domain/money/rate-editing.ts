import { normalizeCurrency } from './currencies';
import { isUsdRate, rateSourceFor } from './exchange-rates';
import type { RateBook, StoredUsdRates, UsdRate } from './rate-book';

/** The name of the form field for a currency's rate of a year, such as "EUR_2024". */
export function rateFieldKey(currency: string, year: number): string {
  return `${normalizeCurrency(currency)}_${year}`;
}

/** Reads a field's name back without checking it: the form does that with `CurrencyRateSchema`. */
export function parseRateFieldKey(key: string): { currency: string; year: number } {
  const [currency = '', year = ''] = key.split('_');
  return { currency, year: Number(year) };
}

export const RATE_JUMP_FACTOR = 3;

export type RateReview = 'out_of_range' | 'jump_from_previous_year' | 'single_rate';

export const RATE_REVIEW_TEXT: Readonly<Record<RateReview, string>> = {
  out_of_range: 'This saved rate is outside the usual range; check it is US dollars per 1 unit.',
  jump_from_previous_year:
    `More than ${RATE_JUMP_FACTOR}× away from the previous year's rate; ` +
    "check it isn't inverted.",
  single_rate: 'Carried over from your earlier rate for all years; confirm it for this year.',
};

/** Why the user should look at a stored rate again, if there is a reason. */
export function rateReview(
  currency: string,
  year: number,
  rate: number,
  book?: RateBook,
): RateReview | undefined {
  if (!isUsdRate(rate)) return 'out_of_range';
  const previous = previousYearRate(normalizeCurrency(currency), year, book);
  if (previous !== undefined && (isJump(previous, rate) || isJump(rate, previous))) {
    return 'jump_from_previous_year';
  }
  return rateSourceFor(currency, year, book) === 'single' ? 'single_rate' : undefined;
}

function previousYearRate(code: string, year: number, book?: RateBook): UsdRate | undefined {
  const [latest] = Object.entries(book?.usdRatesByYear ?? {})
    .map(([rateYear, rates]) => ({ year: Number(rateYear), rate: rates[code] }))
    .filter((entry) => entry.year < year && isUsdRate(entry.rate))
    .sort((a, b) => b.year - a.year);
  return latest?.rate;
}

// 3 × 0.3 falls just short of 0.9 in binary, and exactly three times is no jump.
function isJump(from: UsdRate, to: UsdRate): boolean {
  return to > from * RATE_JUMP_FACTOR * (1 + 1e-9);
}

type RateChange = { currency: string; year: number; usdRate?: UsdRate };

/**
 * Sets a currency's rate for a year, or clears it when none is given. From then on the currency has
 * rates by year only, so its older rate for all years first moves into the other years shown.
 */
export function setUsdRate(
  book: RateBook,
  { currency, year, usdRate }: RateChange,
  shownYears: readonly number[] = [],
): RateBook {
  const code = normalizeCurrency(currency);
  const single = book.usdRates?.[code];
  const byYear: Record<string, StoredUsdRates> = { ...book.usdRatesByYear };

  for (const shown of shownYears) {
    if (shown !== year && single !== undefined && givesWayTo(single, byYear[shown]?.[code])) {
      byYear[shown] = { ...byYear[shown], [code]: single };
    }
  }
  byYear[year] = withRate(byYear[year], code, usdRate);

  return {
    ...(book.usdRates && { usdRates: withRate(book.usdRates, code) }),
    usdRatesByYear: Object.fromEntries(
      Object.entries(byYear).filter(([, rates]) => Object.keys(rates).length > 0),
    ),
  };
}

// A year with an invalid number has been using the single rate, and would lose it.
function givesWayTo(single: number, stored?: number): boolean {
  return stored === undefined || (!isUsdRate(stored) && isUsdRate(single));
}

function withRate(rates: StoredUsdRates = {}, code: string, rate?: UsdRate): StoredUsdRates {
  const { [code]: _replaced, ...others } = rates;
  return rate === undefined ? others : { ...others, [code]: rate };
}
