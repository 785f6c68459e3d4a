/*
 * Checks the earnings summary and the yearly projection against sums worked out by hand. The first
 * two tests share the records of one test year; the others start from empty records and add just
 * what their case needs. They pin down which shifts count toward the hourly figure, where hours
 * are rounded, how the spellings of a payer become one row, and which year's rate converts a
 * receipt. Amounts are in cents, so a rate of 15,000 is 150 an hour.
 */
import { expect, test } from 'vitest';
import { invoiceOf } from '../billing/test-records';
import { rangePeriod, yearPeriod } from '../dates/periods';
import { allocationOf, receiptOf } from '../receipts/test-records';
import { AFTER_THE_YEAR, YEAR, YEAR_OPTIONS, YEAR_RECORDS } from '../reports/test-year';
import { allDayShiftOf, assignmentOf, hospitalOf, local, shiftOf } from '../shifts/test-records';
import { buildEarningsProjection } from './earnings-projection';
import {
  buildEarningsSummary,
  isEarningsSummaryEmpty,
  periodExpenseCurrencies,
  type EarningsInputs,
} from './earnings-summary';

/**
 * The options of the test year serve as the rates too: without them its receipts in CAD would be
 * left out of the expenses.
 */
const YEAR_INPUTS: EarningsInputs = { ...YEAR_RECORDS, rates: YEAR_OPTIONS };

/**
 * Holds no rates, so a test with foreign receipts has to bring its own.
 */
const NOTHING: EarningsInputs = {
  shifts: [],
  timesheets: [],
  assignments: [],
  hospitals: [],
  receipts: [],
  allocations: [],
};

test('the earnings of a year, reckoned by hand', () => {
  const summary = buildEarningsSummary(YEAR, 'hospital', YEAR_INPUTS, AFTER_THE_YEAR);
  // Mercy comes first because rows are sorted by net, 466,500 against 350,000. Its hourly figure
  // is that net over 36.5 hours, 12,780.8, rounded to 12,781. Birch Valley has none, since its
  // paid shift lasts whole days and dividing by 0 hours would mean nothing.
  expect(summary.rows).toEqual([
    {
      key: 'mercy',
      label: 'Mercy',
      shifts: 3,
      hours: 36.5,
      // 36.5 hours at 150, less 750 for the hotel and 60 for dinner.
      grossCents: 547_500,
      expensesCents: 81_000,
      netCents: 466_500,
      effectiveHourlyCents: 12_781,
      averageDaysToPay: 24,
      unpricedShifts: 0,
      shiftsWithoutHours: 0,
    },
    {
      key: 'birch',
      label: 'Birch Valley',
      shifts: 1,
      hours: 0,
      // Two days at 1800, less what is left of the car.
      grossCents: 360_000,
      expensesCents: 10_000,
      netCents: 350_000,
      effectiveHourlyCents: null,
      averageDaysToPay: null,
      unpricedShifts: 0,
      shiftsWithoutHours: 0,
    },
  ]);
  const march = { month: '2026-03', label: 'March 2026', shifts: 4, hours: 36.5 };
  // One paid all-day shift is enough to make the hourly figure of the totals null, although 36.5
  // hours are known: its pay would otherwise be spread over the hours of other shifts.
  expect(summary).toMatchObject({
    months: [{ ...march, grossCents: 907_500 }],
    busiestMonth: march,
    topEarningMonth: march,
    totals: { shifts: 4, hours: 36.5, netCents: 816_500, effectiveHourlyCents: null },
    convertedCurrencies: [{ currency: 'CAD', year: 2026, usdRate: 0.75 }],
  });
  expect(periodExpenseCurrencies(YEAR, YEAR_INPUTS)).toEqual(['CAD', 'USD']);
});

test('a year under way brings what was worked and what is booked', () => {
  // At noon on March 5 two of the four shifts are over. Worked and booked gross, 367,500 and
  // 540,000, add up to the 907,500 that the summary gives for the whole year, while only 126,000
  // of costs are dated so far.
  expect(buildEarningsProjection(2026, YEAR_INPUTS, local('2026-03-05 12:00'))).toEqual({
    year: 2026,
    workedShifts: 2,
    bookedShifts: 2,
    ytdGrossCents: 367_500,
    bookedGrossCents: 180_000 + 360_000,
    projectedGrossCents: 907_500,
    // The next flight, the hotel, fuel and dinner; the first flight was refunded.
    ytdExpensesCents: 41_000 + 75_000 + 4_000 + 6_000,
    projectedNetCents: 907_500 - 126_000,
  });
  expect(buildEarningsProjection(2027, YEAR_INPUTS, AFTER_THE_YEAR)).toMatchObject({
    workedShifts: 0,
    ytdExpensesCents: 0,
  });
});

test('an all-day shift has no hours, and no price by the hour', () => {
  const hourly = { rateCents: 15_000, unit: 'hour' } as const;
  const shifts = [
    shiftOf('timed', '2026-03-02 07:00', '2026-03-02 17:00', { assignmentId: 'a' }),
    allDayShiftOf('whole', ['2026-03-03', '2026-03-04'], '-06:00', { assignmentId: 'a' }),
    shiftOf('no assignment', '2026-03-04 07:00', '2026-03-04 17:00', { hospitalId: 'alder' }),
  ];
  const hospitals = [hospitalOf('alder', { pay: hourly })];
  const records = { ...NOTHING, shifts, hospitals, assignments: [assignmentOf('a')] };
  const { rows } = buildEarningsSummary(YEAR, 'hospital', records, AFTER_THE_YEAR);
  // Both timed shifts give hours, 20 in all, but only the one with an assignment has a price: 10
  // hours at 150 make 150,000. The hourly figure divides by those 10 paid hours; over all 20 it
  // would be 7,500. The all-day shift lacks a price, so it doesn't turn that figure into null.
  expect(rows).toMatchObject([
    {
      shifts: 3,
      hours: 20,
      grossCents: 150_000,
      effectiveHourlyCents: 15_000,
      unpricedShifts: 1,
      shiftsWithoutHours: 1,
    },
  ]);
});

test('quarters of an hour add up the same by month and by hospital', () => {
  // Each shift lasts 12.25 hours. Index 0 is falsy, so the first goes to birch and the other 19 to
  // alder.
  const shifts = Array.from({ length: 20 }, (_, i) => {
    const day = `2026-03-${String(i + 1).padStart(2, '0')}`;
    return shiftOf(`s${i}`, `${day} 07:00`, `${day} 19:15`, { hospitalId: i ? 'alder' : 'birch' });
  });
  const records = { ...NOTHING, shifts, hospitals: [hospitalOf('alder'), hospitalOf('birch')] };
  const { months, totals } = buildEarningsSummary(YEAR, 'hospital', records, AFTER_THE_YEAR);
  // Hours are summed before they are rounded: 20 times 12.25 is 245. Adding up rows already
  // rounded to tenths, 12.3 and 232.8, would give 245.1.
  expect([months[0]?.hours, totals.hours]).toEqual([245, 245]);
});

test('a payer is one row, however it is spelled and wherever the work was', () => {
  // The two spellings of the agency differ in capitals and spacing, and one comes from a hospital,
  // the other from an assignment's pay. Shift 2 has no assignment and reaches its payer through
  // the hospital alone; shift 4 has neither.
  const records: EarningsInputs = {
    ...NOTHING,
    hospitals: [
      hospitalOf('alder', { agency: 'Harbor  Staffing' }),
      hospitalOf('birch'),
      hospitalOf('cedar'),
    ],
    assignments: [
      assignmentOf('a', { hospitalId: 'alder' }),
      assignmentOf('b', {
        hospitalId: 'birch',
        pay: { rateCents: 0, unit: 'hour', payer: 'HARBOR staffing' },
        invoices: [
          invoiceOf('sent before', { sentOn: '2025-12-30', paidOn: '2026-01-05' }),
          invoiceOf('paid after', { sentOn: '2026-12-30', paidOn: '2027-01-03' }),
          invoiceOf('paid at once', { sentOn: '2026-06-02', paidOn: '2026-06-01' }),
        ],
      }),
    ],
    shifts: [
      shiftOf('1', '2026-03-02 07:00', '2026-03-02 19:00', { assignmentId: 'a' }),
      shiftOf('2', '2026-03-03 07:00', '2026-03-03 19:00', { hospitalId: 'alder' }),
      shiftOf('3', '2026-03-04 07:00', '2026-03-04 19:00', { hospitalId: 'cedar' }),
      shiftOf('4', '2026-03-05 07:00', '2026-03-05 19:00'),
    ],
  };
  const summary = buildEarningsSummary(YEAR, 'agency', records, AFTER_THE_YEAR);
  // Birch has no shift and is the second hospital only through its invoices. Of these, two were
  // sent in 2026: one took 4 days, the other was paid a day before it was sent and counts as 0
  // rather than -1, so the average is 2. Cedar names no agency and stands as its own payer.
  expect(summary.rows).toMatchObject([
    { label: 'HARBOR staffing', detail: '2 hospitals', shifts: 2, averageDaysToPay: 2 },
    { label: 'Hospital cedar', detail: '1 hospital', shifts: 1, averageDaysToPay: null },
    { label: 'No hospital', shifts: 1 },
  ]);
  const { rows } = buildEarningsSummary(YEAR, 'hospital', records, AFTER_THE_YEAR);
  // A payer is shown beside a hospital only where its name differs from the hospital's, which is
  // why cedar has no detail.
  expect(rows.map(({ label, detail }) => [label, detail])).toEqual([
    ['Hospital alder', 'HARBOR staffing'],
    ['Hospital birch', 'HARBOR staffing'],
    ['Hospital cedar', undefined],
    ['No hospital', undefined],
  ]);
  // In 2025 the invoice alone makes a row.
  const before = buildEarningsSummary(yearPeriod(2025), 'hospital', records, AFTER_THE_YEAR);
  // The invoice sent on December 30 belongs to 2025 though it was paid on January 5, 6 days later.
  // Months are made from worked shifts alone, so there are none to be the busiest or the best.
  expect(before.rows).toMatchObject([{ key: 'birch', shifts: 0, averageDaysToPay: 6 }]);
  expect(before).toMatchObject({ months: [], busiestMonth: null, topEarningMonth: null });
  expect(isEarningsSummaryEmpty(before)).toBe(false);

  // A week with no worked shift and no paid invoice sent in it leaves no rows at all.
  const week = rangePeriod('2026-04-01', '2026-04-07');
  const empty = buildEarningsSummary(week, 'agency', records, AFTER_THE_YEAR);
  expect(isEarningsSummaryEmpty(empty)).toBe(true);
});

test('an expense counts with its shift, and not before its currency has a rate', () => {
  // The shift is in 2026 but its receipts are dated 2025. They count in the period of the shift,
  // yet are converted at the rate of their own year.
  const records: EarningsInputs = {
    ...NOTHING,
    shifts: [shiftOf('s1', '2026-01-02 07:00', '2026-01-02 19:00')],
    receipts: [
      receiptOf({ date: '2025-12-30', currency: 'CAD' }),
      receiptOf({ id: 'refund', date: '2025-12-30', amountCents: -300 }),
    ],
    allocations: [
      allocationOf({ amountCents: 1_000 }),
      allocationOf({ id: 'a2', receiptId: 'refund', amountCents: -300 }),
    ],
  };
  const expensesWith = (rates: EarningsInputs['rates']) => {
    const summary = buildEarningsSummary(YEAR, 'hospital', { ...records, rates }, AFTER_THE_YEAR);
    return [summary.totals.expensesCents, summary.ratesNeeded];
  };
  // Without a rate the 1,000 in CAD is left out, not taken as dollars, and only the refund of -300
  // remains. At 0.7 it becomes 700, which with the refund makes 400.
  expect(expensesWith(undefined)).toEqual([-300, [{ currency: 'CAD', year: 2025 }]]);
  expect(expensesWith({ usdRatesByYear: { 2025: { CAD: 0.7 } } })).toEqual([400, []]);
});
