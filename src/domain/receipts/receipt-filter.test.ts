/*
 * Checks how receipts are narrowed down by a filter, how its set conditions are listed and
 * cleared, and which receipts count as not yet submitted.
 */
import { expect, test } from 'vitest';
import {
  activeFilterKeys,
  clearFilterKey,
  filterReceipts,
  type ReceiptFilter,
} from './receipt-filter';
import { receiptList } from './receipt-list';
import { receiptOf } from './test-records';

const ROWS = [
  { ...receiptOf({ id: 'eats', merchant: 'Uber Eats', amountCents: 0 }), status: 'matched' },
  { ...receiptOf({ id: 'café', merchant: 'Café Sol', notes: 'Lunch' }), status: 'unmatched' },
  { ...receiptOf({ id: 'fuel', category: 'fuel', date: '2025-03-09' }), status: 'unmatched' },
] as const;

// A blank text or an undefined status sets no condition. Words of the text may come in any order,
// ignore case and accents, and be spread over fields: "cafe lunch" finds the merchant "Café Sol"
// with the note "Lunch". Each word must be found, and both ends of a date range count.
test.each<[ReceiptFilter, string[]]>([
  [{}, ['eats', 'café', 'fuel']],
  [{ text: '  ', status: undefined }, ['eats', 'café', 'fuel']],
  [{ text: 'ea UB' }, ['eats']],
  [{ text: 'cafe lunch' }, ['café']],
  [{ text: 'cafe dinner' }, []],
  [{ minCents: 0, maxCents: 0 }, ['eats']],
  [{ minCents: 2, maxCents: 1 }, []],
  [{ category: 'fuel', status: 'unmatched' }, ['fuel']],
  [{ from: '2025-03-05', to: '2025-03-05' }, ['eats', 'café']],
])('%j shows %j', (filter, ids) => {
  expect(filterReceipts(ROWS, filter).map(({ id }) => id)).toEqual(ids);
});

test('the conditions are listed as they were set, and go one by one', () => {
  // Zero is a real limit, so minCents stays listed although it is falsy.
  const filter = { to: '2025-03-05', text: 'a', minCents: 0, status: undefined };
  expect(activeFilterKeys(filter)).toEqual(['to', 'text', 'minCents']);
  expect(activeFilterKeys(clearFilterKey({ ...filter, text: ' ' }, 'to'))).toEqual(['minCents']);
});

test('only what somebody pays back is left to submit', () => {
  const shown = { status: 'matched', allocatedCents: 0 } as const;
  const receipts = [
    { ...receiptOf({ id: 'owed' }), ...shown },
    { ...receiptOf({ id: 'sent', reimbursement: 'submitted' }), ...shown },
    { ...receiptOf({ id: 'own', classification: 'personal' }), ...shown },
  ];
  expect(receiptList(receipts, {}, false).notYetSubmitted).toBe(1);
  // The last argument narrows the shown rows to those left to submit; the count above is made
  // without it.
  expect(receiptList(receipts, {}, true).shown.map(({ id }) => id)).toEqual(['owed']);
});
