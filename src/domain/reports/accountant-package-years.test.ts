/*
 * Checks which years `accountantPackageYears` offers, starting from no records at all and adding
 * kinds of them; the current year is in every list.
 */
import { expect, test } from 'vitest';
import { receiptOf } from '../receipts/test-records';
import type { Deposit } from '../records/deposit';
import { accountantPackageYears } from './accountant-package-years';
import { YEAR_RECORDS } from './test-year';

test('a year is on offer when anything was spent, driven, worked or received in it', () => {
  const nothing = { receipts: [], shifts: [], assignments: [], hospitals: [], timesheets: [] };
  expect(accountantPackageYears(nothing, 2026)).toEqual([2026]);

  const { trips, hospitals, shifts, assignments } = YEAR_RECORDS;
  const depositOf = (date: string, paysInvoice: boolean): Deposit => ({
    id: date,
    date,
    description: 'ACH',
    amountCents: 1,
    importedAt: `${date}T12:00:00Z`,
    ...(paysInvoice && {
      applications: [{ assignmentId: 'week', invoiceId: 'invoice', amountCents: 1 }],
    }),
  });
  // Two receipts of 2024 give one year. The deposit of 2022 pays no invoice and adds none, and the
  // years between are not filled in.
  const records = {
    ...nothing,
    receipts: [receiptOf({ date: '2024-12-31' }), receiptOf({ date: '2024-01-01' })],
    deposits: [depositOf('2027-01-04', true), depositOf('2022-01-04', false)],
  };
  expect(accountantPackageYears(records, 2028)).toEqual([2028, 2027, 2024]);
  expect(accountantPackageYears({ ...records, trips }, 2028)).toEqual([2028, 2027, 2026, 2024]);
  // Work in 2026 is offered although the current year is 2025.
  expect(accountantPackageYears({ ...nothing, shifts, assignments, hospitals }, 2025)).toEqual([
    2026, 2025,
  ]);
});
