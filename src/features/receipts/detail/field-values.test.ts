import { expect, test } from 'vitest';
import { formatValue } from './field-values';

test.each([
  ['amountCents', 1250, '€12.50'],
  ['taxCents', 0, '€0.00'],
  ['taxCents', null, 'Empty'],
  ['notes', '', 'Empty'],
  // A date may have moved into another tax year.
  ['date', '2025-12-31', 'Dec 31, 2025'],
  ['category', 'ground', 'Rideshare / Taxi'],
  ['reimbursement', 'none', 'Not submitted'],
  // What a newer app stores, and a name that every object has.
  ['classification', 'shared', 'shared'],
  ['category', 'constructor', 'constructor'],
] as const)('writes the %s %s as %s', (field, value, text) => {
  expect(formatValue(field, value, 'EUR')).toBe(text);
});
