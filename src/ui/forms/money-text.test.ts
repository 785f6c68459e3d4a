/*
 * Pins down which texts a money field reads as cents, which it refuses, and that a blank one is
 * neither. Each amount that is read must also survive being written out and read again.
 */
import { expect, it } from 'vitest';
import { isUnreadableMoney, moneyText, readMoneyText } from './money-text';

it.each([
  ['1250', 125_000],
  ['12,5', 1_250],
  ['12.', 1_200],
  ['.5', 50],
  [' $1,250.75 ', 125_075],
  ['-$5', -500],
  ['\u2212 5.00', -500],
  ['-0', 0],
])('reads "%s"', (text, cents) => {
  // `toBe` tells 0 from negative zero, so "-0" has to come out as plain 0.
  expect(readMoneyText(text)).toBe(cents);
  expect(isUnreadableMoney(text)).toBe(false);
  expect(readMoneyText(moneyText(cents))).toBe(cents);
});

// "70373188456594.29" is well formed, but its 7,037,318,845,659,429 cents exceed the limit of 10
// ** 15.
it.each([
  '250.000',
  '12.345',
  '1.250,00',
  '0,125',
  '1234,567',
  '12 50',
  '1k',
  '50%',
  '1e3',
  '120 x 3',
  '(45.10)',
  '€20',
  '-',
  '$',
  '70373188456594.29',
  '99999999999999999999',
])('takes "%s" for no amount', (text) => {
  expect(readMoneyText(text)).toBeNull();
  expect(isUnreadableMoney(text)).toBe(true);
});

it('takes a blank text for an empty field', () => {
  expect(readMoneyText('  ')).toBeNull();
  expect(isUnreadableMoney('  ')).toBe(false);
});
