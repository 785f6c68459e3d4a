/*
 * Checks the order, the limits of the 90 days and the place of the selected category on a handful
 * of receipts.
 */
import { expect, test } from 'vitest';
import type { ReceiptCategory } from '../records/receipt-category';
import { categoryShortlist } from './category-shortlist';

const TODAY = '2025-04-01';
const spent = (category: ReceiptCategory, date: string) => ({ category, date });

test('offers the categories used most in the last 90 days', () => {
  // The window runs from 2025-01-02 to 2025-04-01, both included. Parking counts twice and fuel
  // once; both receipts of "other" lie one day outside.
  const receipts = [
    spent('parking', '2025-04-01'),
    spent('parking', '2025-01-02'),
    spent('fuel', '2025-03-03'),
    spent('other', '2025-01-01'),
    spent('other', '2025-04-02'),
  ];
  const shortlist = { receipts, today: TODAY };
  expect(categoryShortlist(shortlist)).toEqual(['parking', 'fuel', 'meals', 'lodging']);
  // The selected category takes the last place, here that of lodging.
  expect(categoryShortlist({ ...shortlist, selected: 'other' })).toEqual([
    'parking',
    'fuel',
    'meals',
    'other',
  ]);
  expect(categoryShortlist({ ...shortlist, selected: 'other', size: 0 })).toEqual([]);
});
