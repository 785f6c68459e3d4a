/*
 * Checks the income summary against sums worked out by hand, together with its spreadsheet and its
 * printed page. One set of records holds a shift or timesheet for each rule on what counts, and
 * most tests copy that set and replace the invoices, deposits or shifts they are about. The period
 * and the moment of the report are passed in, so no result depends on the day on which the tests
 * run. Invoices are for $1,000.00 and sent on March 2 unless a test says otherwise.
 */
import { expect, test } from 'vitest';
import { rangePeriod, yearPeriod } from '../dates/periods';
import { parseCsv } from '../printing/csv';
import type { Invoice } from '../records/assignment';
import { allDayShiftOf, assignmentOf, hospitalOf, local, shiftOf } from '../shifts/test-records';
import { approvedTimesheetOf, lineOf, signedAt } from '../timesheets/test-records';
import { incomeSummaryToCsv, incomeSummaryToHtml } from './income-report';
import {
  buildIncomeSummary,
  incomeYears,
  isIncomeSummaryEmpty,
  type IncomeRecords,
} from './income-summary';
import { depositOf, invoiceOf } from './test-records';

const march = rangePeriod('2026-03-01', '2026-03-31');
/**
 * This is the very end of the shift "just over" and falls within "under way", so the first is
 * earned and the second still scheduled. Days overdue are counted up to this date as well.
 */
const NOW = local('2026-03-20 07:00');

/**
 * Without "as const" the unit would widen to string and no longer fit the pay terms.
 */
const hourly = { rateCents: 15_000, unit: 'hour' } as const;

/**
 * The whole deposit goes to one invoice of the assignment "block", so the records of a test need
 * that assignment with an invoice of this id for the money to count.
 */
const paying = (invoiceId: string, amountCents: number, date: string) =>
  depositOf(`paying ${invoiceId}`, {
    date,
    amountCents,
    applications: [{ assignmentId: 'block', invoiceId, amountCents }],
  });

/**
 * "block" gets its payer from the agency of its hospital, and "more" spells the same payer with
 * other capitals and two spaces; both must end up in one row. "on call" has no agency, so its
 * payer is the hospital, and its hourly rate of 0 leaves nothing but hours on call to be priced.
 */
const records: IncomeRecords = {
  hospitals: [
    hospitalOf('alder', { agency: 'Harbor <Staffing>', pay: { ...hourly, callRateCents: 5_000 } }),
    hospitalOf('birch', { name: 'Birch', timeZone: 'America/Denver' }),
  ],
  assignments: [
    assignmentOf('block', { invoices: [invoiceOf('i', { reference: '=7', dueOn: '2026-03-17' })] }),
    assignmentOf('more', {
      pay: { ...hourly, payer: 'HARBOR  <staffing>', issues1099: true },
    }),
    assignmentOf('on call', {
      hospitalId: 'birch',
      pay: { rateCents: 0, unit: 'hour', callRateCents: 5_000 },
    }),
  ],
  shifts: [
    shiftOf('worked', '2026-03-02 07:00', '2026-03-02 19:00', { assignmentId: 'block' }),
    // Over at this very moment.
    shiftOf('just over', '2026-03-19 19:00', '2026-03-20 07:00', { assignmentId: 'more' }),
    shiftOf('under way', '2026-03-20 06:00', '2026-03-20 16:00', { assignmentId: 'block' }),
    shiftOf('no rate', '2026-03-03 07:00', '2026-03-03 19:00', { assignmentId: 'on call' }),
    shiftOf('no assignment', '2026-03-04 07:00', '2026-03-04 19:00'),
    allDayShiftOf('no hours', ['2026-03-12', '2026-03-13'], '-07:00', { assignmentId: 'block' }),
    shiftOf('unconfirmed', '2026-03-06 07:00', '2026-03-06 19:00', {
      assignmentId: 'block',
      origin: 'calendar_auto',
    }),
    shiftOf('deleted', '2026-03-07 07:00', '2026-03-07 19:00', {
      assignmentId: 'block',
      deletedAt: NOW,
    }),
  ],
  timesheets: [
    approvedTimesheetOf('signed', [
      lineOf('worked', '2026-03-02 07:00', '2026-03-02 19:00', { callHours: 4 }),
    ]),
    // Another phone had the same shift signed before.
    approvedTimesheetOf(
      'signed before',
      [lineOf('worked', '2026-03-02 07:00', '2026-03-02 19:00', { callHours: 9 })],
      { signOff: signedAt('2026-03-07 09:00') },
    ),
    // Its assignment was deleted, and the shift given to another.
    approvedTimesheetOf(
      'deleted',
      [lineOf('worked', '2026-03-02 07:00', '2026-03-02 19:00', { callHours: 9 })],
      { assignmentId: 'gone', signOff: signedAt('2026-03-09 09:00') },
    ),
    approvedTimesheetOf(
      'submitted',
      [lineOf('x', '2026-03-09 07:00', '2026-03-09 19:00', { callHours: 9 })],
      { status: 'submitted' },
    ),
    approvedTimesheetOf(
      'other',
      [lineOf('no rate', '2026-03-03 07:00', '2026-03-03 19:00', { callHours: 2 })],
      { assignmentId: 'on call' },
    ),
  ],
};

test('the income of a month, reckoned by hand', () => {
  // Scheduled are the 10 hours of "under way" at $150.00. The two shifts without a price are "no
  // rate", although its hours on call are paid, and "no assignment". The 9 hours on call of the
  // three other timesheets must not show up in any sum.
  const summary = buildIncomeSummary(march, records, NOW);
  expect(summary).toMatchObject({
    // 12 h and 12 h at $150.00, 4 h and 2 h on call at $50.00.
    earnedCents: 180_000 + 180_000 + 20_000 + 10_000,
    scheduledCents: 150_000,
    receivedCents: 0,
    outstandingCents: 100_000,
    overdueCents: 100_000,
    unpricedShifts: 2,
    shiftsWithoutHours: 1,
  });
  // Order matters here: who brought in more comes first. One assignment that reports on a 1099 is
  // enough to mark the whole payer, though "block" says nothing of it.
  expect(summary.payers).toEqual([
    {
      payer: 'HARBOR  <staffing>',
      issues1099: true,
      earnedCents: 380_000,
      receivedCents: 0,
      outstandingCents: 100_000,
    },
    {
      payer: 'Birch',
      issues1099: false,
      earnedCents: 10_000,
      receivedCents: 0,
      outstandingCents: 0,
    },
  ]);

  // Parsing drops the empty rows between the blocks, so the title, five totals, three notes, the
  // heading and two payers make twelve rows in a run.
  const csv = parseCsv(incomeSummaryToCsv(summary));
  expect(csv.slice(0, 12)).toEqual([
    ['Mar 1 – Mar 31, 2026 income'],
    ['Earned (shifts worked)', '3900.00'],
    ['Scheduled (shifts ahead)', '1500.00'],
    ['Received', '0.00'],
    ['Outstanding invoices', '1000.00'],
    ['Overdue', '1000.00'],
    ['2 shifts without a pay rate not included'],
    ['1 shift without hours not included'],
    ['1 shift waiting for your confirmation not included'],
    ['Payer', '1099', 'Earned', 'Received', 'Outstanding'],
    ['HARBOR  <staffing>', 'yes', '3800.00', '0.00', '1000.00'],
    ['Birch', '', '100.00', '0.00', '0.00'],
  ]);
  // Row 12 holds the headings of the invoices. The reference "=7" comes back with an apostrophe in
  // front, which keeps a spreadsheet from running it as a formula.
  expect(csv[13]).toEqual([
    "'=7",
    'Block block',
    'HARBOR  <staffing>',
    '2026-03-02',
    '2026-03-17',
    'Overdue 3 days',
    '1000.00',
    '0.00',
    '',
  ]);

  const page = incomeSummaryToHtml(summary);
  expect(page).toContain('<td>HARBOR  &lt;staffing&gt;</td><td>1099</td>');
  expect(page).toContain('<p class="warn">1 shift without hours not included.</p>');
});

// After the date of the deposit come two pairs, for March and April: what was received and what is
// outstanding. In "paid in April", $600.00 is deposited in March, and the paid mark stands for the
// full $1,000.00, so April gets the remaining $400.00. In "less", the mark itself says $600.00,
// which the deposit has told already, so it adds nothing.
test.each<[string, Partial<Invoice>, string, [number, number], [number, number]]>([
  ['no paid mark', {}, '2026-03-10', [60_000, 40_000], [0, 0]],
  ['paid in April', { paidOn: '2026-04-05' }, '2026-03-10', [60_000, 0], [40_000, 0]],
  ['deposited in April, too', { paidOn: '2026-04-05' }, '2026-04-05', [0, 0], [100_000, 0]],
  ['less', { paidOn: '2026-03-10', paidCents: 60_000 }, '2026-03-10', [60_000, 0], [0, 0]],
])('money of which deposit and paid mark tell counts once: %s', (_, fields, date, ...expected) => {
  const [inMarch, inApril] = expected;
  const april = rangePeriod('2026-04-01', '2026-04-30');
  const invoices = [invoiceOf('i', fields)];
  // The second deposit names an invoice that doesn't exist, and its $50.00 must not turn up in any
  // period.
  const paid: IncomeRecords = {
    ...records,
    assignments: [assignmentOf('block', { invoices })],
    deposits: [paying('i', 60_000, date), paying('gone', 5_000, date)],
  };
  // Only the period changes between the calls. A payment of April counts in April even though the
  // report is made in March.
  const moneyOf = (period: typeof march) => {
    const { receivedCents, outstandingCents } = buildIncomeSummary(period, paid, NOW);
    return [receivedCents, outstandingCents];
  };
  expect(moneyOf(march)).toEqual(inMarch);
  expect(moneyOf(april)).toEqual(inApril);
  // The year has to equal the sum of its months, or money would be lost or doubled where a deposit
  // and a paid mark fall in different months.
  const year = moneyOf(yearPeriod(2026));
  expect(year).toEqual([inMarch[0] + inApril[0], inMarch[1] + inApril[1]]);
});

test('no more is overdue than outstanding', () => {
  const invoices = [invoiceOf('i', { dueOn: '2026-03-15' })];
  const partPaid: IncomeRecords = {
    ...records,
    assignments: [assignmentOf('block', { invoices })],
    deposits: [paying('i', 60_000, '2026-03-10')],
  };
  const summary = buildIncomeSummary(march, partPaid, NOW);
  // The deposit of $600.00 leaves $400.00 of the invoice, and this balance is what counts as
  // overdue, not the full amount.
  expect(summary).toMatchObject({ outstandingCents: 40_000, overdueCents: 40_000 });
  // The last row is the disclaimer, so the one before it is the sole invoice. Cells 5 to 7 are its
  // status, amount and sum received.
  expect(parseCsv(incomeSummaryToCsv(summary)).at(-2)?.slice(5, 8)).toEqual([
    'Overdue 5 days',
    '1000.00',
    '600.00',
  ]);
});

test.each<[string, Partial<Invoice>, number, string]>([
  ['nothing yet', {}, 0, 'Overdue 3 days'],
  ['a part', {}, 60_000, 'Overdue 3 days<br><span class="muted">$600.00 received</span>'],
  ['all, in January', { paidOn: '2027-01-10' }, 0, 'Paid Jan 10, 2027'],
  [
    'another sum',
    { paidOn: '2026-03-10', paidCents: 90_000 },
    0,
    'Paid Mar 10, 2026<br><span class="muted">$900.00 received</span>',
  ],
  [
    'nothing for good',
    { paidOn: '2026-03-10', paidCents: 0 },
    0,
    'Paid Mar 10, 2026<br><span class="muted">$0.00 received</span>',
  ],
])('the page says what came in for an invoice: %s', (_, fields, deposited, expected) => {
  // The fields of a case come last, so they win over the due date set here.
  const invoices = [invoiceOf('i', { dueOn: '2026-03-17', ...fields })];
  const paid: IncomeRecords = {
    ...records,
    assignments: [assignmentOf('block', { invoices })],
    deposits: deposited ? [paying('i', deposited, '2026-03-10')] : [],
  };
  const page = incomeSummaryToHtml(buildIncomeSummary(march, paid, NOW));
  // The page joins the words of a date with non-breaking spaces, which are turned into plain ones
  // to match the expected text.
  expect(page.replaceAll('\u00a0', ' ')).toContain(`<td>${expected}</td>`);
});

test('an invoice that deposits cover is not overdue', () => {
  const invoices = [invoiceOf('i', { sentOn: '2026-01-05', dueOn: '2026-02-05' })];
  const covered: IncomeRecords = {
    shifts: [],
    timesheets: [],
    hospitals: [],
    assignments: [assignmentOf('block', { invoices })],
    deposits: [paying('i', 100_000, '2026-03-03')],
  };
  // There is no paid mark, so the deposit alone has to settle the invoice, long after its due
  // date.
  const year = buildIncomeSummary(yearPeriod(2026), covered, NOW);
  expect(year).toMatchObject({ overdueCents: 0, outstandingCents: 0, receivedCents: 100_000 });
  expect(isIncomeSummaryEmpty(year)).toBe(false);
  // The money came in a month that knows neither work nor invoice.
  const month = buildIncomeSummary(march, covered, NOW);
  // The invoice was sent in January and has no paid date, so March doesn't list it. The deposit
  // still counts there by its own date.
  expect(month).toMatchObject({ invoices: [], receivedCents: 100_000 });
  expect(isIncomeSummaryEmpty(month)).toBe(true);
});

test('a shift is of the year that it began in at its hospital', () => {
  // 11:30 PM in Denver.
  const newYear = shiftOf('s', '2026-01-01 00:30', '2026-01-01 08:30', { assignmentId: 'a' });
  const assignments = [assignmentOf('a', { hospitalId: 'birch', pay: hourly })];
  const denver = { ...records, shifts: [newYear], timesheets: [], assignments };
  const years = [2025, 2026].map(
    (year) => buildIncomeSummary(yearPeriod(year), denver, NOW).earnedCents,
  );
  // Eight hours at $150.00 belong wholly to 2025, as the shift isn't split at midnight. In the
  // list of years below, 2026 appears just because it is the current one.
  expect(years).toEqual([120_000, 0]);
  expect(incomeYears(denver, 2026)).toEqual([2026, 2025]);
});

test('the years offered are those of shifts, of invoices and the current one', () => {
  const invoices = [invoiceOf('i', { sentOn: '2023-12-30', paidOn: '2024-01-15' })];
  const assignments = [assignmentOf('block', { invoices })];
  const shifts = [shiftOf('s', '2021-06-01 07:00', '2021-06-01 19:00')];
  const years = incomeYears({ shifts, assignments, hospitals: [], timesheets: [] }, 2026);
  // Both the sent and the paid date of an invoice count, and so does a shift without an
  // assignment. Years without any of these, such as 2022, are not filled in.
  expect(years).toEqual([2026, 2024, 2023, 2021]);
  expect(incomeYears({ ...records, shifts: [], assignments: [] }, 2026)).toEqual([2026]);
});
