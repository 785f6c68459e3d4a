import { expect, test } from 'vitest';
import type { Invoice } from '../records/assignment';
import type { PayTerms } from '../records/pay-terms';
import { assignmentOf, shiftOf } from '../shifts/test-records';
import { approvedTimesheetOf, lineOf } from '../timesheets/test-records';
import {
  approvedTimesheetAmount,
  approvedTimesheetSummary,
  invoiceNetDays,
  proposedInvoiceCents,
  uninvoicedCents,
} from './invoice-amount';
import { invoiceOf } from './test-records';

// Three shifts of 12 hours a week at $150.00. Of those of the first week, 11.5 hours were approved.
const FIRST_WEEK = ['02', '03', '04'];
const shifts = [...FIRST_WEEK, '09', '10', '11'].map((day) =>
  shiftOf(day, `2026-03-${day} 07:00`, `2026-03-${day} 19:00`, { assignmentId: 'block' }),
);
const signed = (callHours = 0) =>
  approvedTimesheetOf(
    't',
    FIRST_WEEK.map((day) =>
      lineOf(day, `2026-03-${day} 07:00`, `2026-03-${day} 18:30`, { callHours }),
    ),
  );

const workOf = (invoices: Invoice[] = [], pay: Partial<PayTerms> = {}, timesheet = signed()) => ({
  assignment: assignmentOf('block', {
    pay: { rateCents: 15_000, unit: 'hour', ...pay },
    invoices,
  }),
  shifts,
  timesheets: [timesheet],
});

const sent = (sentOn: string, amountCents: number) => invoiceOf(sentOn, { sentOn, amountCents });

test.each<[string, Invoice[], string, number | undefined]>([
  ['the first week', [], '2026-03-08', 517_500],
  ['both weeks', [], '2026-03-15', 517_500 + 540_000],
  ['the second week', [sent('2026-03-08', 517_500)], '2026-03-15', 540_000],
  ['no work yet', [], '2026-03-01', undefined],
  ['all work billed', [sent('2026-03-11', 1_057_500)], '2026-03-15', undefined],
  ['a shift entered after its week was billed', [sent('2026-03-11', 877_500)], '2026-03-15', 180_000],
  ['the month billed ahead', [sent('2026-03-01', 2_000_000)], '2026-03-15', undefined],
])('a new invoice starts with the sum of its lines: %s', (_, invoices, sentOn, cents) => {
  expect(proposedInvoiceCents(workOf(invoices), sentOn)).toBe(cents);
});

test('hours that the approver struck don’t wait to be invoiced', () => {
  expect(uninvoicedCents(workOf([sent('2026-03-08', 517_500)]))).toBe(540_000);
  expect(uninvoicedCents(workOf([sent('2026-03-15', 1_057_500)]))).toBe(0);
});

test('what approved timesheets come to names the shifts that none covers', () => {
  const invoice = { sentOn: '2026-03-15' };
  const amount = approvedTimesheetAmount(workOf(), invoice)!;
  expect(amount.amountCents).toBe(1_057_500);
  expect(approvedTimesheetSummary(amount)).toBe(
    '34.5 h across 3 shifts (week of Mar 1, 2026) and 3 shifts without an approved timesheet',
  );
  const unpriced = approvedTimesheetAmount(
    workOf([], { rateCents: 0 }, signed(4)),
    { sentOn: '2026-03-08' },
  )!;
  expect(unpriced).not.toHaveProperty('amountCents');
  expect(approvedTimesheetSummary(unpriced)).toBe(
    '34.5 h across 3 shifts (week of Mar 1, 2026) · 12 h call, not priced',
  );
  const weeks = ['2026-03-01', '2026-03-08', '2026-03-15'];
  expect(approvedTimesheetSummary({ ...amount, weeks, unsignedShifts: 0 })).toBe(
    '34.5 h across 3 shifts (weeks of Mar 1, 2026, Mar 8, 2026 and Mar 15, 2026)',
  );
  // The first week is billed, the second not signed.
  const billed = workOf([sent('2026-03-08', 517_500)]);
  expect(approvedTimesheetAmount(billed, invoice)).toBeUndefined();
});

test('the first answer sets the days to pay, also when it is 0', () => {
  const profile = { payer: 'Harbor', invoicePrefix: '', nextInvoiceNumber: 1, netDays: 0 };
  const terms = { rateCents: 0, unit: 'hour' } as const;
  const hospital = { ...terms, netDays: 45 };
  expect(invoiceNetDays({ ...terms, netDays: 15 }, profile, hospital)).toBe(15);
  expect(invoiceNetDays(terms, profile, hospital)).toBe(0);
  expect(invoiceNetDays(terms, undefined, hospital)).toBe(45);
  expect(invoiceNetDays()).toBe(30);
});
