/*
 * Checks which currencies the pickers offer and in what order, from receipts, a query or the home
 * currency.
 */
import { expect, test } from 'vitest';
import {
  currencyShortlist,
  receiptFormCurrency,
  recentCurrencies,
  searchCurrencies,
} from './currency-picks';

test('the shortlist holds the home currency, the recent ones and the selected one', () => {
  const picks = { home: 'EUR', recent: ['GBP', 'EUR', 'JPY'] } as const;
  expect(currencyShortlist(picks)).toEqual(['EUR', 'GBP', 'JPY', 'USD', 'CAD']);
  // CHF is not among the first five, so it takes the last place from CAD and the size stays five.
  expect(currencyShortlist({ ...picks, selected: 'chf' })).toEqual([
    'EUR',
    'GBP',
    'JPY',
    'USD',
    'CHF',
  ]);
  expect(currencyShortlist({ ...picks, selected: 'CHF', size: 0 })).toEqual([]);
});

// EURO is the latest but no accepted code, so it drops out. CAD and GBP share a day and keep the
// receipts' order; `eur` and `EUR` merge after sorting.
test('recent currencies come from the latest receipts', () => {
  const receipts = [
    { currency: 'eur', date: '2025-01-01' },
    { currency: 'EURO', date: '2025-01-09' },
    { currency: 'GBP', date: '2024-06-01' },
    { currency: 'CAD', date: '2025-01-05' },
    { currency: 'GBP', date: '2025-01-05' },
    { currency: 'EUR', date: '2024-01-01' },
  ];
  expect(recentCurrencies(receipts)).toEqual(['CAD', 'GBP', 'EUR']);
});

// Codes that begin with D come first, then the others in list order, cut off at eight.
test.each([
  ['D', 'DJF DKK DOP DZD AED AMD AUD BBD'],
  ['x', 'XAF XCD XCG XOF XPF MXN UGX'],
  ['us', 'USD'],
  ['  ', ''],
])('searching "%s" finds %s', (query, codes) => {
  expect(searchCurrencies(query).join(' ')).toBe(codes);
});

// An unknown code is kept in capitals, not replaced by the home currency.
test('a receipt without a currency starts with the home currency', () => {
  expect([undefined, ' ', 'euro'].map((text) => receiptFormCurrency(text, 'CAD'))).toEqual([
    'CAD',
    'CAD',
    'EURO',
  ]);
});
