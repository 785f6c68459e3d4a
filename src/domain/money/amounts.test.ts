/*
 * Tables of cents and text check both directions: how amounts are shown, and which typed texts are
 * read or refused.
 */
import { expect, test } from 'vitest';
import { dollars, formatCents } from './format-cents';
import { parseAmountToCents } from './parse-amount';

// Yen have no decimals, so -40 rounds to zero and must lose its minus sign.
test.each([
  [123456, 'USD', '$1,234.56'],
  [-500, 'USD', '-$5.00'],
  [-0, 'USD', '$0.00'],
  [123456, 'EUR', '€1,234.56'],
  [500, 'cad', 'CA$5.00'],
  [123456, 'JPY', '¥1,235'],
  [-40, 'JPY', '¥0'],
  [500, '', '$5.00'],
  [500, ' ', '$5.00'],
  [123456, 'EURO', 'EURO 1,234.56'],
  [-5, '€', '€ -0.05'],
])('%d cents in "%s" read %s', (cents, currency, text) => {
  expect(formatCents(cents, currency)).toBe(text);
});

test('files hold plain amounts', () => {
  expect([1250, 5, -1250, 0].map(dollars)).toEqual(['12.50', '0.05', '-12.50', '0.00']);
});

// A comma before two digits is a decimal mark, before three a thousands separator. 1.15 * 100
// falls just below 115 in floating point.
test.each([
  ['$1,234.56', 123456],
  ['12,50', 1250],
  ['1,234', 123400],
  ['1,234,567.89', 123456789],
  ['-3.5', -350],
  ['\u2212$12.50', -1250],
  ['.5', 50],
  ['1.15', 115],
  ['-0', 0],
  ['1.234,56', null],
  ['12.345', null],
  ['1,2345', null],
  ['5-3', null],
  ['-', null],
  ['.', null],
  ['free', null],
])('"%s" is %s cents', (text, cents) => {
  expect(parseAmountToCents(text)).toBe(cents);
});
