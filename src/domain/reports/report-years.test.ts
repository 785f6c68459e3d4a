/*
 * Hands taxYears two lists of dated records and a current year, which must remain alone when both
 * lists are empty.
 */
import { expect, test } from 'vitest';
import { taxYears } from './report-years';

test('the years on offer include the current one, newest first, each once', () => {
  const receipts = [{ date: '2024-12-31' }, { date: '2024-01-01' }, { date: '2026-02-01' }];
  expect(taxYears(receipts, [{ date: '2025-06-01' }], 2026)).toEqual([2026, 2025, 2024]);
  expect(taxYears([], [], 2026)).toEqual([2026]);
});
