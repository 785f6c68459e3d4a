/*
 * Checks how number fields read typed text and apply their bounds, blank value and whole-number
 * rule. A refused text shows up as undefined, since a failed `safeParse` carries no data.
 */
import { expect, test } from 'vitest';
import { numberText } from './number-text';

const hours = numberText({ min: 0, max: 72, blank: 24 }, 'No');
const minutes = numberText({ min: 0, max: 1440, integer: true }, 'No');
/**
 * The wide range lets the comma cases through: "1,234" is grouped and gives 1234, while "1,2345"
 * has four digits after the comma and gives 1.2345.
 */
const miles = numberText({ min: -10, max: 1e9 }, 'No');

test.each([
  [hours, '', 24],
  [hours, ' 8 ', 8],
  [hours, '7,5', 7.5],
  [hours, '1e1', 10],
  [hours, '72', 72],
  [hours, '72.5', undefined],
  [hours, '-1', undefined],
  [hours, '0x10', undefined],
  [hours, '8 h', undefined],
  [minutes, '90.5', undefined],
  [minutes, ' ', undefined],
  [miles, '1,234', 1234],
  [miles, '1,234,567.8', 1_234_567.8],
  [miles, '1,2345', 1.2345],
  [miles, '0,125', 0.125],
  [miles, '1.234,567', undefined],
  [miles, '1,23,456', undefined],
])('reads a number (%#): %j', (schema, text, value) => {
  expect(schema.safeParse(text).data).toBe(value);
});
