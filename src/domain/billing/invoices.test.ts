/*
 * Pins down when an invoice counts as due, overdue or paid, how lists title it, and how invoices
 * and deposits add up to an assignment's income. The cases share one invoice of 100,000 cents and
 * override just the fields they are about. The current day is passed in as a string, so no result
 * depends on the clock.
 */
import { expect, test } from 'vitest';
import type { Invoice } from '../records/assignment';
import type { Deposit } from '../records/deposit';
import { assignmentOf, hospitalOf, shiftOf } from '../shifts/test-records';
import {
  assignmentIncome,
  invoiceDueOn,
  invoiceStatus,
  invoiceTitle,
  overdueInvoices,
} from './invoices';

const invoiceOf = (id: string, fields: Partial<Invoice> = {}): Invoice => ({
  id,
  amountCents: 100_000,
  sentOn: '2026-01-15',
  dueOn: '2026-02-14',
  ...fields,
});

/**
 * The whole amount goes to one invoice of the assignment `block`, the id that the tests below give
 * their assignment.
 */
const depositOf = (invoiceId: string, amountCents: number): Deposit => ({
  id: `dep-${invoiceId}`,
  date: '2026-02-20',
  description: 'ACH',
  amountCents,
  importedAt: '2026-02-21T12:00:00.000Z',
  applications: [{ assignmentId: 'block', invoiceId, amountCents }],
});

test('an invoice is overdue from the day after its due date', () => {
  // Without a second argument the term is 30 days; a term of 0 is kept as given and makes the
  // invoice due on the day it is sent.
  expect(invoiceDueOn('2026-01-15')).toBe('2026-02-14');
  expect(invoiceDueOn('2026-01-15', 0)).toBe('2026-01-15');
  const days = ['2026-02-14', '2026-02-15'];
  expect(days.map((day) => invoiceStatus(invoiceOf('i'), day))).toEqual(['due', 'overdue']);
  expect(invoiceStatus(invoiceOf('i', { paidOn: '2026-03-01' }), '2026-03-02')).toBe('paid');
  // On the first overdue day, one cent short still leaves it overdue; the full amount makes it
  // paid without a `paidOn`.
  expect([99_999, 100_000].map((cents) => invoiceStatus(invoiceOf('i'), days[1]!, cents))).toEqual([
    'overdue',
    'paid',
  ]);
});

test('lists name an invoice by its number, else by its date', () => {
  expect(invoiceTitle(invoiceOf('i', { reference: 'A-7' }), '2026-03-01')).toBe('Invoice A-7');
  expect(invoiceTitle(invoiceOf('i'), '2026-03-01')).toBe('Invoice · Jan 15');
  // The year is added once the day of viewing falls in another year than the invoice.
  expect(invoiceTitle(invoiceOf('i'), '2027-03-01')).toBe('Invoice · Jan 15, 2026');
});

// The last column is received, outstanding and overdue. A `paidOn` counts the full 100,000 even if
// only 60,000 was deposited, unless `paidCents` says otherwise, and a surplus never makes
// outstanding negative.
test.each<[string, Partial<Invoice>, number, [number, number, number]]>([
  ['nothing received', {}, 0, [0, 100_000, 100_000]],
  ['a part deposited', {}, 60_000, [60_000, 40_000, 40_000]],
  ['all deposited, not marked as paid', {}, 100_000, [100_000, 0, 0]],
  ['more deposited', {}, 120_000, [120_000, 0, 0]],
  ['marked as paid, a part deposited', { paidOn: '2026-03-01' }, 60_000, [100_000, 0, 0]],
  ['paid with nothing', { paidOn: '2026-03-01', paidCents: 0 }, 0, [0, 0, 0]],
])('%s', (_name, fields, deposited, [receivedCents, outstandingCents, overdueCents]) => {
  const pay = { rateCents: 15_000, unit: 'hour' } as const;
  const assignment = assignmentOf('block', { pay, invoices: [invoiceOf('i', fields)] });
  const shift = (id: string, other = {}) =>
    shiftOf(id, '2026-01-02 07:00', '2026-01-02 19:00', { assignmentId: 'block', ...other });
  // Only the first shift counts: 12 hours at 15,000 make the 180,000 expected below, and the
  // deleted one adds nothing.
  const shifts = [shift('1'), shift('2', { deletedAt: '2026-01-01T12:00:00.000Z' })];
  const deposits = [depositOf('i', deposited)];
  const work = { assignment, shifts, timesheets: [] };
  expect(assignmentIncome(work, '2026-03-02', deposits)).toEqual({
    expectedCents: 180_000,
    invoicedCents: 100_000,
    receivedCents,
    outstandingCents,
    overdueCents,
  });
});

test('the longest overdue invoice comes first, and who has paid is not chased', () => {
  const invoices = [
    invoiceOf('late'),
    invoiceOf('later', { dueOn: '2026-02-07' }),
    invoiceOf('covered'),
  ];
  const records = {
    assignments: [assignmentOf('block', { invoices })],
    hospitals: [hospitalOf('alder', { agency: ' Harbor Staffing ' })],
    deposits: [depositOf('covered', 100_000)],
  };
  // From February 7 it is 12 days, from February 14 it is 5. The deposit covers its invoice
  // although it is dated a day after the day asked about.
  const rows = overdueInvoices(records, '2026-02-19');
  expect(rows.map((row) => [row.invoice.id, row.daysOverdue, row.payer])).toEqual([
    ['later', 12, 'Harbor Staffing'],
    ['late', 5, 'Harbor Staffing'],
  ]);
});
