/*
 * Checks that foreign digits and separators become plain ones, while other signs, such as the
 * minus sign and "€", pass unchanged.
 */
import { expect, it } from 'vitest';
import { withPlainDigits } from './plain-digits';

it.each([
  ['1,250.50', '1,250.50'],
  ['\u0661\u066c\u0662\u0665\u0660\u066b\u0665', '1,250.5'],
  ['\u06f1\u06f2\u060c\u06f5', '12,5'],
  ['\u0967\u0968 \u09ef \uff13', '12 9 3'],
  ['\u2212 12 €', '\u2212 12 €'],
])('reads %s as %s', (typed, read) => {
  expect(withPlainDigits(typed)).toBe(read);
});
