/*
 * Follows exchange rates from the stored book to the user: looking a rate up, converting cents
 * with it, checking and editing it, and naming it in a report's notes. The book holds rates by
 * year and an older single rate per currency, and many cases turn on which of the two is in force.
 * Edits return a changed book, which the next step then reads.
 */
import { expect, test } from 'vitest';
import { currencyConversion, currencyNotes, currencyRateYears } from './currency-conversion';
import { convertCents, needsUsdRate, rateSourceFor, storedUsdRate, toUsd } from './exchange-rates';
import { CurrencyRateSchema } from './rate-book';
import { parseRateFieldKey, rateFieldKey, rateReview, setUsdRate } from './rate-editing';

/**
 * The default date puts a receipt in 2024, the year most of the books below have rates for.
 */
const receipt = (currency: string, date = '2024-03-02') => ({ currency, date });

test('a receipt converts at the rate of its year, else at the older single rate', () => {
  const single = { usdRates: { CAD: 0.75 } };
  // With both rates stored, 10000 cents come to 7400 at the year's 0.74, not to 7500 at the single
  // 0.75.
  const both = { ...single, usdRatesByYear: { '2024': { CAD: 0.74 } } };
  expect(toUsd(receipt('CAD'), 10000, both)).toEqual({ ok: true, cents: 7400, usdRate: 0.74 });
  expect(toUsd(receipt('cad '), 10000, single)).toEqual({ ok: true, cents: 7500, usdRate: 0.75 });
  expect(toUsd(receipt('CAD'), 10000)).toEqual({
    ok: false,
    error: 'rate_needed',
    currency: 'CAD',
    year: 2024,
  });
  expect([receipt(''), receipt('usd'), receipt('CAD')].map((r) => needsUsdRate(r))).toEqual([
    false,
    false,
    true,
  ]);
});

test('a stored number that is no valid rate is passed over, but can be shown', () => {
  // 5000 lies above the upper bound, so conversion falls through to 1.1 and 100 cents become 110.
  // The stored lookup takes the year's number without checking it, so a form can show what was
  // entered.
  const book = { usdRates: { EUR: 1.1 }, usdRatesByYear: { '2024': { EUR: 5000 } } };
  expect(toUsd(receipt('EUR'), 100, book)).toMatchObject({ cents: 110 });
  expect(rateSourceFor('EUR', 2024, book)).toBe('single');
  expect(storedUsdRate('EUR', 2024, book)).toBe(5000);
});

test.each([
  [333, 1.5, 500],
  [50, 0.29, 15],
  [-333, 1.5, -499],
  [-1, 0.5, 0],
])('%d cents at %d are %d cents', (cents, rate, expected) => {
  expect(convertCents(cents, rate)).toBe(expected);
});

// `toUsd` converts the size of a refund and then negates it, so -333 gives -500 where
// `convertCents` alone gives -499.
test('a refund comes to what its charge came to', () => {
  const book = { usdRates: { GBP: 1.5 } };
  const dollarsOf = (cents: number) => toUsd(receipt('GBP'), cents, book);
  expect([333, -333, 0].map(dollarsOf)).toMatchObject([
    { cents: 500 },
    { cents: -500 },
    { cents: 0 },
  ]);
});

test.each([
  [{ currency: 'USD' }, 'USD needs no rate.'],
  [{ currency: 'EURO' }, 'Use a 3-letter ISO 4217 currency code, e.g. EUR.'],
  [{ year: 1999 }, 'Rates cover 2000–2099.'],
  [{ usdRate: Number.NaN }, 'Enter a number, e.g. 1.08.'],
  [{ usdRate: 0 }, 'Enter a rate above 0.'],
  [{ usdRate: 1e-7 }, 'That rate is too small; enter US dollars per 1 unit, e.g. 0.000025.'],
  [{ usdRate: 1001 }, 'That rate is too large; enter US dollars per 1 unit, not units per dollar.'],
])('a rate with %o is refused', (change, message) => {
  // Each change spoils one field of an otherwise valid rate, so the first issue belongs to that
  // field.
  const rate = { currency: 'EUR', year: 2024, usdRate: 1.08, ...change };
  expect(CurrencyRateSchema.safeParse(rate).error?.issues[0]?.message).toBe(message);
});

// A factor of exactly three passes in both directions. 0.3 * 3 is slightly less than 0.9 in
// floating point, so the limit needs care with rounding. For 2000 the range is reported, although
// it is a jump too.
test.each([
  [0.25, 0.75, undefined],
  [0.25, 0.76, 'jump_from_previous_year'],
  [0.3, 0.9, undefined],
  [0.9, 0.3, undefined],
  [0.9, 0.29, 'jump_from_previous_year'],
  [0.9, 2000, 'out_of_range'],
])('after %d a rate of %d is reviewed as %s', (previous, rate, expected) => {
  // The 0 of 2023 is no valid rate and 2024 has none, so the comparison reaches back to 2022.
  const book = { usdRatesByYear: { '2022': { EUR: previous }, '2023': { EUR: 0 }, '2025': {} } };
  expect(rateReview('EUR', 2025, rate, book)).toBe(expected);
});

test('a rate carried over from the single rate asks to be confirmed', () => {
  expect(rateReview('eur', 2024, 1.1, { usdRates: { EUR: 1.1 } })).toBe('single_rate');
});

test('setting a rate moves the single rate into the other years shown', () => {
  const book = { usdRates: { EUR: 1.1 }, usdRatesByYear: { '2022': { EUR: 0, CAD: 0.7 } } };
  // 2023 had no rate of its own and relied on 1.1, so it must receive that number before the
  // single rate goes.
  const changed = setUsdRate(
    book,
    { currency: 'eur', year: 2024, usdRate: 1.08 },
    [2022, 2023, 2024],
  );
  expect(changed).toEqual({
    usdRates: {},
    usdRatesByYear: {
      // The invalid 0 has been standing back for the single rate, which must not be lost.
      '2022': { EUR: 1.1, CAD: 0.7 },
      '2023': { EUR: 1.1 },
      '2024': { EUR: 1.08 },
    },
  });
  // Leaving out the rate clears 2024. With the single rate gone, no older number can come back
  // into force there.
  expect(setUsdRate(changed, { currency: 'EUR', year: 2024 }).usdRatesByYear).toEqual({
    '2022': { EUR: 1.1, CAD: 0.7 },
    '2023': { EUR: 1.1 },
  });
});

test('an invalid single rate replaces no stored number', () => {
  // -1 was not in force for 2023, so there is nothing to carry over and the stored 0 stays as
  // entered.
  const book = { usdRates: { EUR: -1 }, usdRatesByYear: { '2023': { EUR: 0 } } };
  const changed = setUsdRate(book, { currency: 'EUR', year: 2024, usdRate: 1.08 }, [2023, 2024]);
  expect(changed.usdRatesByYear).toEqual({ '2023': { EUR: 0 }, '2024': { EUR: 1.08 } });
});

test('a rate field is named by its currency and year', () => {
  expect(parseRateFieldKey(rateFieldKey('eur', 2024))).toEqual({ currency: 'EUR', year: 2024 });
  // An empty key gives an empty currency and year 0 instead of an error or NaN.
  expect(parseRateFieldKey('')).toEqual({ currency: '', year: 0 });
});

test('a report names the rates it used and those it needs', () => {
  const receipts = [
    receipt('eur'),
    receipt('EUR'),
    receipt('EUR', '2023-05-01'),
    receipt('CAD'),
    receipt('USD'),
    receipt('GBP'),
  ];
  // CAD and GBP are left out because they were not asked for, and USD because it needs no rate.
  // The two spellings of EUR in 2024 count once.
  expect(currencyRateYears(receipts, ['eur', 'USD'])).toEqual([
    { currency: 'EUR', year: 2023 },
    { currency: 'EUR', year: 2024 },
  ]);
  const conversion = currencyConversion(receipts, {
    usdRatesByYear: { '2024': { EUR: 1.08, CAD: 0.74 } },
  });
  expect(conversion.currencies).toEqual(['CAD', 'EUR', 'GBP', 'USD']);
  // EUR is listed although its 2024 receipts convert: one year without a rate is enough.
  expect(conversion.unconvertedCurrencies).toEqual(['EUR', 'GBP']);
  expect(currencyNotes(conversion)).toEqual([
    'Converted to USD at your rates: CAD 2024 at 0.74, EUR 2024 at 1.08.',
    'Receipts in EUR 2023, GBP 2024 are left out of these totals ' +
      'until you enter a USD rate for that year.',
  ]);
  // A blank currency counts as US dollars, so there is nothing to note.
  expect(currencyNotes(currencyConversion([receipt('')]))).toEqual([]);
});
