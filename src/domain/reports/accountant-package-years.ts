import type { WorkRecords } from '../billing/assignment-work';
import { incomeYears } from '../billing/income-summary';
import { activityYears } from '../dates/report-years';
import type { Deposit } from '../records/deposit';
import type { Receipt } from '../records/receipt';
import type { Trip } from '../records/trip';

type YearRecords = WorkRecords & {
  deposits?: readonly Deposit[];
  receipts: readonly Receipt[];
  trips?: readonly Trip[];
};

/**
 * The years that the accountant's package and the tax screens offer, newest first: those with
 * costs, work or income, and the current one. Money often arrives in the year after the work.
 */
export function accountantPackageYears(records: YearRecords, currentYear: number): number[] {
  const { receipts, trips = [], deposits = [], assignments } = records;
  const payments = deposits.filter(({ applications = [] }) => applications.length > 0);
  const dates = [...receipts, ...trips, ...payments].map(({ date }) => date);
  // An allowance is deducted without any receipt.
  const allowances = assignments.filter(({ perDiem }) => perDiem?.enabled);
  const days = allowances.flatMap(({ startDate, endDate }) => [startDate, endDate]);
  const years = [
    ...activityYears([...dates, ...days], currentYear),
    ...incomeYears(records, currentYear),
  ];
  return [...new Set(years)].sort((a, b) => b - a);
}
