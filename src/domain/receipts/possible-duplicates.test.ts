import { expect, test } from 'vitest';
import { findPossibleDuplicates } from './possible-duplicates';
import { receiptOf } from './test-records';

test('a purchase may be stored already under a longer name and a day apart', () => {
  const stored = { merchant: 'Shell Oil 123', amountCents: 4200, date: '2025-03-05' };
  const receipts = [
    receiptOf({ ...stored, id: 'same' }),
    receiptOf({ ...stored, id: 'dearer', amountCents: 4201 }),
    receiptOf({ ...stored, id: 'later', date: '2025-03-07' }),
    receiptOf({ ...stored, id: 'elsewhere', merchant: 'Harbor Hotel' }),
  ];
  const purchase = { merchant: 'SHELL', amountCents: 4200, date: '2025-03-04' };
  expect(findPossibleDuplicates(purchase, receipts).map(({ id }) => id)).toEqual(['same']);
  expect(findPossibleDuplicates({ ...purchase, id: 'same' }, receipts)).toEqual([]);
});
