import { compareText } from '../text/compare-text';
import type { DateKey } from '../values/date-key';
import { shortlist } from '../values/shortlist';
import { ISO_4217_CODES, parseCurrencyCode, type CurrencyCode } from './currencies';
import type { DatedCurrency } from './exchange-rates';

export const COMMON_CURRENCIES: readonly CurrencyCode[] = [
  'USD',
  'CAD',
  'EUR',
  'GBP',
  'MXN',
  'AUD',
];
export const CURRENCY_SHORTLIST_SIZE = 5;
export const CURRENCY_SEARCH_LIMIT = 8;

/** The currency a receipt's form starts with; the picker marks one that is not in the list. */
export function receiptFormCurrency(currency: string | undefined, home: CurrencyCode): string {
  return currency?.trim().toUpperCase() || home;
}

/** The currencies of the receipts, the latest first; of one day, in the order of the receipts. */
export function recentCurrencies(receipts: readonly DatedCurrency[]): CurrencyCode[] {
  const latest = new Map<string, { date: DateKey; position: number }>();
  receipts.forEach(({ currency, date }, position) => {
    const known = latest.get(currency);
    if (!known || date > known.date) latest.set(currency, { date, position });
  });
  const newestFirst = [...latest].sort(
    ([, a], [, b]) => compareText(b.date, a.date) || a.position - b.position,
  );
  return [...new Set(newestFirst.flatMap(([currency]) => parseCurrencyCode(currency) ?? []))];
}

type CurrencyShortlist = {
  home: CurrencyCode;
  recent?: readonly CurrencyCode[];
  selected?: string;
  size?: number;
};

/** The currencies offered as quick picks; the selected one is always among them. */
export function currencyShortlist({
  home,
  recent = [],
  selected,
  size = CURRENCY_SHORTLIST_SIZE,
}: CurrencyShortlist): CurrencyCode[] {
  const ranked = [...new Set([home, ...recent, ...COMMON_CURRENCIES])];
  return shortlist(ranked, size, parseCurrencyCode(selected));
}

/** The codes that begin with the query, then those that hold it elsewhere. */
export function searchCurrencies(query: string, limit = CURRENCY_SEARCH_LIMIT): CurrencyCode[] {
  const wanted = query.trim().toUpperCase();
  if (wanted === '') return [];
  const found = ISO_4217_CODES.filter((code) => code.includes(wanted));
  return [
    ...found.filter((code) => code.startsWith(wanted)),
    ...found.filter((code) => !code.startsWith(wanted)),
  ].slice(0, limit);
}

/** What stands before the amount in a form. */
export function currencyPrefix(code: string): string {
  return code === 'USD' ? '$' : code;
}
