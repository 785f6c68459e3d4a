/*
 * Pins down how the rates form reads typed text, what it shows of a stored book, and how changes
 * are written back into one. The cases run against the real schemas and the real rate book
 * functions, so the expected messages also fix the wording that users see.
 */
import { expect, test } from 'vitest';
import { formIssues } from '@/ui/forms/form-issues';
import {
  currencyRatesFormDefaults,
  currencyRatesFormSchema,
  parseRateField,
  withRatesForm,
} from './currency-rates-form';

// A string in the third column is the error that is expected; a number or undefined is the value
// of a successful read. Blank text is such a success, as it means that the rate is to be cleared.
test.each([
  ['EUR_2024', '1,08', 1.08],
  // Never a thousand.
  ['EUR_2024', '1,085', 1.085],
  ['EUR_2024', ' ', undefined],
  ['EUR_2024', '0', 'Enter a rate above 0.'],
  ['EUR_2024', 'x', 'Enter a number, e.g. 1.08.'],
  ['EUR_2024', '0.0000001', 'That rate is too small; enter US dollars per 1 unit, e.g. 0.000025.'],
  [
    'EUR_2024',
    '5000',
    'That rate is too large; enter US dollars per 1 unit, not units per dollar.',
  ],
  ['USD_2024', '1', 'USD needs no rate.'],
  ['EUR_1999', '1', 'Rates cover 2000–2099.'],
  ['EURO_2024', '1', 'Use a 3-letter ISO 4217 currency code, e.g. EUR.'],
])('%s at "%s" is read as %s', (key, text, expected) => {
  expect(parseRateField(key, text)).toEqual(
    typeof expected === 'string' ? { ok: false, error: expected } : { ok: true, value: expected },
  );
});

/**
 * EUR has its own rate for 2025 and an older one for all years, which 2026 falls back on; GBP has
 * none, so its field starts out empty.
 */
const book = { usdRates: { EUR: 1.1 }, usdRatesByYear: { 2025: { EUR: 1.08 } } };
const pairs = [
  { currency: 'EUR', year: 2025 },
  { currency: 'EUR', year: 2026 },
  { currency: 'GBP', year: 2026 },
];

test('the form shows what is stored, and names the rate that is wrong', () => {
  const schema = currencyRatesFormSchema(pairs);
  const form = currencyRatesFormDefaults(book, pairs);
  expect(form).toEqual({ EUR_2025: '1.08', EUR_2026: '1.1', GBP_2026: '' });
  expect(formIssues(schema, form)).toEqual([]);
  expect(formIssues(schema, { ...form, GBP_2026: 'x' })).toEqual([
    { field: 'GBP_2026', message: 'Enter a number, e.g. 1.08.' },
  ]);
});

test('a rate of a year ends the older one for all years, which the other years keep', () => {
  const single = { usdRates: { EUR: 1.1, GBP: 1.3 } };
  expect(withRatesForm(single, { EUR_2025: 1.08 }, pairs)).toEqual({
    usdRates: { GBP: 1.3 },
    usdRatesByYear: { 2025: { EUR: 1.08 }, 2026: { EUR: 1.1 } },
  });
  // Clearing 2025 also ends the rate for all years. Otherwise 2025 would fall back on 1.1 and not
  // be cleared; 2026 showed that 1.1 and gets it as its own.
  expect(withRatesForm(book, { EUR_2025: undefined, GBP_2026: 1.25 }, pairs)).toEqual({
    usdRates: {},
    usdRatesByYear: { 2026: { EUR: 1.1, GBP: 1.25 } },
  });
});
