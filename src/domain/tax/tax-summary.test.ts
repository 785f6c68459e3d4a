/*
 * Checks the tax summary from records to finished text. Most tests change a few options or records
 * of one shared year, build the summary through yearOf and compare lines, meal figures or notes
 * with amounts worked out by hand; the others call buildTaxSummary directly with small records of
 * their own. The clock is passed in as an argument, usually a moment after the year, so results
 * don't depend on the day the tests run. Expected values are in cents, except in CSV, HTML and
 * notes, where they are dollars.
 */
import { describe, expect, test } from 'vitest';
import { buildIncomeSummary, type IncomeRecords } from '../billing/income-summary';
import { depositOf } from '../billing/test-records';
import { rangePeriod, yearPeriod, type Period } from '../dates/periods';
import { parseCsv } from '../printing/csv';
import { receiptOf } from '../receipts/test-records';
import type { Assignment } from '../records/assignment';
import type { Receipt } from '../records/receipt';
import {
  DEFAULT_TAX_OPTIONS,
  type MealMethod,
  type TaxHome,
  type TaxSummaryOptions,
} from '../records/tax-settings';
import { AFTER_THE_YEAR, YEAR, YEAR_OPTIONS, YEAR_RECORDS } from '../reports/test-year';
import { assignmentOf, hospitalOf, local } from '../shifts/test-records';
import type { Cents } from '../values/cents';
import { assignmentsNotAtHome } from './away-from-tax-home';
import { mealMethodIn, mealsByMethod, withMealMethod } from './deductible-meals';
import { perDiemForDate } from './per-diem';
import { buildTaxSummary, type TaxRecords } from './tax-summary';
import { personalNotes, scheduleCNotes } from './tax-summary-notes';
import { taxSummaryToCsv, taxSummaryToHtml } from './tax-summary-report';

/**
 * buildTaxSummary takes income as a ready-made input, so the shared year's income is built once,
 * with the same clock as the summaries.
 */
const income = buildIncomeSummary(YEAR, YEAR_RECORDS, AFTER_THE_YEAR);

/**
 * Both spreads are shallow: an override replaces a whole field. Passing receipts drops the
 * receipts of the shared year but keeps its trips, assignments and income, which is why some tests
 * clear trips or allocations as well.
 */
const yearOf = (options: Partial<TaxSummaryOptions> = {}, records: Partial<TaxRecords> = {}) =>
  buildTaxSummary(YEAR, { ...YEAR_RECORDS, income, ...records }, AFTER_THE_YEAR, {
    ...YEAR_OPTIONS,
    ...options,
  });

test('another way to deduct meals holds for its year and those to come, and for none that has begun', () => {
  // Spreads the result of withMealMethod over the old options, so one choice can build on another.
  const choose = (options: TaxSummaryOptions, year: number, method: MealMethod) => ({
    ...options,
    ...withMealMethod(options, { year, method, currentYear: 2026 }),
  });
  const methods = (options: TaxSummaryOptions) =>
    [2023, 2024, 2025, 2026, 2027].map((year) => mealMethodIn(options, year));
  // A choice for the current year, 2026, reaches forward to 2027 and leaves 2023 to 2025 at actual
  // cost.
  const now = choose(DEFAULT_TAX_OPTIONS, 2026, 'per_diem');
  expect(methods(now)).toEqual(['actual', 'actual', 'actual', 'per_diem', 'per_diem']);
  // A late choice for 2024 changes that year alone. 2025 has already begun, so it must keep the
  // method it had instead of inheriting the new one.
  const late = choose(now, 2024, 'per_diem');
  expect(methods(late)).toEqual(['actual', 'per_diem', 'actual', 'per_diem', 'per_diem']);
  // The summary has to find the same method for its own year as mealMethodIn does.
  expect(yearOf(now).meals.method).toBe('per_diem');
});

test('the deductions of a year, reckoned by hand', () => {
  // Adjustments are kept by year, so these belong to 2026, the year being summed up.
  const summary = yearOf({
    adjustments: { 2026: { seHealthPremiumsCents: 120_000, hsaContributionsCents: 50_000 } },
  });
  const csv = parseCsv(taxSummaryToCsv(summary));
  // The lines add up to the total row: 148.50 + 300.00 + 1,260.00 + 40.00 = 1,748.50, and 0 + 1 +
  // 5 + 2 = 8 receipts. Meals enter at half of their 80.00. Comparing every row also fixes the
  // order of the notes.
  expect(csv).toEqual([
    ['2026 tax summary', '(Schedule C)'],
    ['Line', 'Description', 'Receipts', 'Amount', 'Deductible'],
    ['9', 'Car and truck expenses', '0', '148.50', '148.50'],
    ['23', 'Taxes and licenses', '1', '300.00', '300.00'],
    // 640 - 640 + 410 for flights, 750 for the hotel, 100 left of the car.
    ['24a', 'Travel', '5', '1260.00', '1260.00'],
    ['24b', 'Deductible meals (50%)', '2', '80.00', '40.00'],
    ['', 'Total deductible', '8', '', '1748.50'],
    ['Schedule 1 line', 'Adjustment to income', '', '', 'Deductible'],
    ['13', 'HSA deduction', '', '', '500.00'],
    ['17', 'Self-employed health insurance', '', '', '1200.00'],
    ['', 'Total adjustments', '', '', '1700.00'],
    [
      'Line 1 gross receipts: $5,475.00 received from payers in 2026. Shifts worked earned an estimated $9,075.00. Received less deductions: $3,726.50.',
    ],
    [
      '$3,600.00 earned from shifts is on no invoice and not included. If it has come, enter it as a paid invoice, even if you never sent one.',
    ],
    ['Line 9 includes 200 business miles over 2 trips at the IRS standard rate: $148.50.'],
    // Mercy: 5 × 68 + 2 × 51. Birch: 68 + 51, for the two days that Mercy leaves. Less the lunch.
    [
      'Line 24b uses $80.00 in 2 meal receipts; the per diem alternative is $516.00 per diem M&IE ($561.00 less $45.00 reimbursed) over 9 assignment days plus $20.00 in meal receipts on other days.',
    ],
    [
      'Line 24a leaves out 1 fuel receipt ($40.00): the standard mileage rate already covers all fuel of your own car. Turn on “Rental car” for any car that isn’t yours.',
    ],
    [
      'Includes 6 reimbursable receipts not yet reimbursed; mark them reimbursed once paid. If an invoice asked for them, set them to “Tax-deductible” instead: its payment counts as income.',
    ],
    ['1 split receipt count only the shares not yet reimbursed.'],
    [
      'Leaves out 1 receipt ($99.00) that your rules take for personal. If it was for work, choose “Tax-deductible” on it.',
    ],
    ['Converted to USD at your rates: CAD 2026 at 0.75.'],
    // 3726.50 less 263.27, half the tax on 92.35% of it.
    [
      'Schedule 1 line 17 (SE health insurance): $1,200.00 of $1,200.00 in premiums, limited to $3,463.23 of net profit after half the SE tax. It does not lower SE tax.',
    ],
    [
      'Schedule 1 line 13 (HSA): $500.00 of $500.00 contributed, within the $4,400.00 self-only limit.',
    ],
    ['No HSA coverage type entered, so the lower self-only limit is used.'],
    [
      'Estimate for record-keeping only, not tax advice. Category-to-line mapping is a common convention; confirm with a tax professional before filing.',
    ],
  ]);
});

test.each(['actual', 'per_diem'] as const)(
  'the comparison of the methods says what "%s" would deduct',
  (mealMethod) => {
    // Meals are the last line of the summary. Its gross amount, before the deductible share is
    // applied, is what the comparison must agree with.
    const { lines, meals } = yearOf({ mealMethod });
    expect(lines.at(-1)?.grossCents).toBe(mealsByMethod(meals)[mealMethod]);
    // Actual cost is the two receipts, 8,000. Per diem is 51,600 after reimbursement plus the
    // 2,000 lunch that no allowance covers, so 53,600.
    expect(mealsByMethod(meals)).toEqual({ actual: 8_000, per_diem: 53_600 });
  },
);

test('an allowance takes the place of the meals on its days, less what was paid back for them', () => {
  // Under the DOT rule the share is 80%, so 53,600 gives 42,880. The line counts 1 receipt,
  // because the allowance replaces the other one.
  const summary = yearOf({ mealMethod: 'per_diem', dotHoursOfService: true });
  // 516 and the lunch at the congress.
  expect(summary.lines.at(-1)).toEqual({
    line: '24b',
    label: 'Deductible meals (80%)',
    receipts: 1,
    grossCents: 53_600,
    deductibleCents: 42_880,
  });
  // Skips two income notes and one mileage note. The shared year has no rate notes, so the share
  // follows directly after the meals.
  expect(scheduleCNotes(summary).slice(3, 5)).toEqual([
    'Line 24b uses $516.00 per diem M&IE ($561.00 less $45.00 reimbursed) over 9 assignment days in place of $60.00 in 1 meal receipt on those days. 1 meal receipt outside per diem days ($20.00) stay at actual cost. Per diem only covers days away from your tax home. Turn it off for assignments whose payer gave you one tax-free.',
    'Meals deducted at 80% under the DOT hours-of-service rule.',
  ]);
});

test('names the costs that only the rules take for personal', () => {
  // Each receipt starts out personal without the user having said so; the fields passed in make
  // the exceptions.
  const other = (id: string, amountCents: number, fields: Partial<Receipt> = {}) =>
    receiptOf({
      id,
      merchant: 'Harbor Courses',
      date: '2026-04-01',
      category: 'other',
      classification: 'personal',
      amountCents,
      ...fields,
    });
  // Just the first two should count: 89,500 + 13,997 = 103,497, or $1,034.97. One receipt is the
  // user's own choice, one has another merchant and one is dated a day before the year.
  const receipts = [
    other('course', 89_500),
    other('books', 13_997),
    other('chosen', 5_000, { classificationSetByUser: true }),
    other('premium', 64_000, { merchant: 'Aetna' }),
    other('last year', 1_000, { date: '2025-12-31' }),
  ];
  const notes = (of: readonly Receipt[]) => personalNotes(yearOf({}, { receipts: of }));
  expect(notes(receipts)).toEqual([
    'Leaves out 2 receipts ($1,034.97) that your rules take for personal. If one was for work, choose “Tax-deductible” on it.',
  ]);
  // Without the first two, the shoes and their refund come to 0 cents. Two receipts are still
  // there, but nothing remains that could be deducted, so no note may appear.
  expect(notes([...receipts.slice(2), other('shoes', 9_000), other('back', -9_000)])).toEqual([]);
});

test('days still ahead earn no allowance', () => {
  const ahead = { startDate: '2026-03-01', endDate: '2026-08-31', perDiem: { enabled: true } };
  // Varies nothing but the clock, so differences between the results come from how many days have
  // arrived.
  const mealsAt = (time: string) =>
    buildTaxSummary(
      YEAR,
      {
        receipts: [receiptOf({ date: '2026-03-20', category: 'meals' })],
        trips: [],
        assignments: [assignmentOf('a', ahead)],
        hospitals: [],
      },
      local(time),
      { ...DEFAULT_TAX_OPTIONS, mealMethod: 'per_diem' },
    ).meals;
  // By 15 March, 15 days have come, today included: 51 for the first and 14 × 68 for the rest make
  // 1,003.00. The meal of 20 March is not covered yet, since its day lies ahead.
  expect(mealsAt('2026-03-15 08:00')).toMatchObject({
    perDiemDays: 15,
    perDiemCents: 100_300,
    perDiemCoveredReceipts: 0,
  });
  // Once its own day has come, the same receipt is covered.
  expect(mealsAt('2026-03-20 08:00').perDiemCoveredReceipts).toBe(1);
  // It has an allowance, although not a day of it has come.
  expect(mealsAt('2026-02-01 08:00')).toMatchObject({
    perDiemDays: 0,
    perDiemCents: 0,
    perDiemAssignments: 1,
  });
});

test('the same records of the years around it change nothing about a year', () => {
  const { taxHome, hospitals, ...dated } = YEAR_RECORDS;
  // Moves the records to another year by rewriting them as JSON text. Dates change through the
  // “2026-” prefix. Ids and the references to them get the same year in front, so links within a
  // year still hold and no id is shared between years. hospitalId is left alone, because the
  // hospitals are common to all three.
  const shifted = (year: number): typeof dated =>
    JSON.parse(
      JSON.stringify(dated)
        .replaceAll('2026-', `${year}-`)
        .replace(/"(id|receiptId|shiftId|assignmentId)":"/g, `$&${year} `),
    );
  const [before, after] = [shifted(2025), shifted(2027)];
  const all = {
    taxHome,
    hospitals,
    timesheets: [],
    assignments: [...before.assignments, ...dated.assignments, ...after.assignments],
    shifts: [...before.shifts, ...dated.shifts, ...after.shifts],
    receipts: [...before.receipts, ...dated.receipts, ...after.receipts],
    allocations: [...before.allocations, ...dated.allocations, ...after.allocations],
    trips: [...before.trips, ...dated.trips, ...after.trips],
  };
  // Income is rebuilt from the combined records and compared first; a later difference must then
  // come from the deductions.
  const incomeOfAll = buildIncomeSummary(YEAR, all, AFTER_THE_YEAR);
  expect(incomeOfAll).toEqual(income);
  // Both methods are tried, since per diem depends on assignments and their days while actual cost
  // depends on receipts.
  for (const mealMethod of ['actual', 'per_diem'] as const) {
    expect(yearOf({ mealMethod }, { ...all, income: incomeOfAll })).toEqual(yearOf({ mealMethod }));
  }
});

test('a personal dinner lowers no allowance', () => {
  // The dinner falls within the shared assignments. If a personal meal counted as paid back, it
  // would be taken off the allowance; the full 56,100 has to remain.
  const dinner = receiptOf({ date: '2026-03-04', category: 'meals', classification: 'personal' });
  const { meals } = yearOf({ mealMethod: 'per_diem' }, { receipts: [dinner], allocations: [] });
  expect(meals).toMatchObject({ perDiemCents: 56_100, perDiemReimbursedCents: 0 });
});

test('a weekend elsewhere adds no day to four weeks', () => {
  const perDiem = { enabled: true };
  // The weekend lies inside the four weeks. Its two days must count once, and they go to the
  // weekend, as its first and last day at 51 instead of 68. The total stays at 28 days.
  const assignments = [
    assignmentOf('weekend', { startDate: '2026-03-14', endDate: '2026-03-15', perDiem }),
    assignmentOf('weeks', { startDate: '2026-03-02', endDate: '2026-03-29', perDiem }),
  ];
  const { meals } = yearOf({}, { assignments, receipts: [] });
  // 2 × 51 for the weekend, 24 × 68 + 2 × 51 around it.
  expect(meals).toMatchObject({
    perDiemDays: 28,
    perDiemAssignments: 2,
    perDiemCents: 10_200 + 173_400,
  });
});

test('meals provided on a day by itself lower the allowance of the other days', () => {
  // Fourteen of each meal, one for every day of the two weeks, though two of those days go to the
  // shorter assignment. Meals are taken off for the 12 days that remain, not for 14.
  const providedMeals = { breakfast: 14, lunch: 14, dinner: 14 };
  // Of those 12 days, ten leave 68 − 63 = 5 each, and the first and last give 51 − 63 = −12 each.
  // That is 50 − 24 = 26.00. Stopping each day at zero would give 50.00, so the shortfall of one
  // day has to reduce the others.
  const assignments = [
    assignmentOf('two days', {
      startDate: '2026-03-03',
      endDate: '2026-03-04',
      perDiem: { enabled: true },
    }),
    assignmentOf('two weeks', {
      startDate: '2026-03-02',
      endDate: '2026-03-15',
      perDiem: { enabled: true, providedMeals },
    }),
  ];
  // 2 × 51, and 2 × 51 + 10 × 68 less 12 times the 63 that a day's meals are worth.
  expect(yearOf({}, { assignments, receipts: [] }).meals.perDiemCents).toBe(10_200 + 2_600);
});

test('in a year with a trip, fuel counts only for a rental car', () => {
  const fuel = (id: string, date: string, fields: Partial<Receipt> = {}) =>
    receiptOf({ id, date, category: 'fuel', amountCents: 4_000, ...fields });
  // One receipt for each way fuel is treated: two for the user's own car, one for a rental, one
  // reimbursed and one from another year.
  const receipts = [
    fuel('own car', '2026-03-02'),
    fuel('the day before', '2026-03-01'),
    fuel('rental', '2026-05-02', { vehicle: 'rental' }),
    fuel('paid back', '2026-05-03', { amountCents: 3_000, reimbursement: 'reimbursed' }),
    fuel('the year before', '2025-12-31'),
  ];
  // Turns the lines into amounts by line number, so an absent line shows up as an absent key. The
  // period and the trips can be changed separately.
  const linesOf = (period: Period, trips = YEAR_RECORDS.trips) => {
    const summary = buildTaxSummary(period, { ...YEAR_RECORDS, receipts, trips }, AFTER_THE_YEAR);
    return {
      lines: Object.fromEntries(summary.lines.map(({ line, grossCents }) => [line, grossCents])),
      summary,
    };
  };
  const { lines, summary } = linesOf(YEAR);
  // 148.50 for the miles, of which 30.00 came back.
  expect(lines).toEqual({ '9': 11_850, '24a': 4_000 });
  // Fuel bought on 1 March is left out too: one trip in the year is enough to exclude own-car fuel
  // for the whole of it, 2 × 4,000.
  expect(summary.excludedFuel).toEqual({
    receipts: 2,
    cents: 8_000,
    receiptIds: ['own car', 'the day before'],
  });
  expect(summary.rentalFuelReceiptIds).toEqual(['rental']);
  expect(summary.reimbursedFuelReceiptIds).toEqual(['paid back']);
  // No income is passed in, so the mileage note comes first.
  expect(scheduleCNotes(summary)[0]).toBe(
    'Line 9 includes 200 business miles over 2 trips at the IRS standard rate: $118.50 ($148.50 less $30.00 reimbursed for fuel).',
  );
  // A quarter without a trip goes by the year's, and no more comes off than the mileage gives.
  expect(linesOf(rangePeriod('2026-04-01', '2026-06-30')).lines).toEqual({ '24a': 4_000 });
  // 2025 has no trip, so its own 4,000 of fuel counts at actual cost.
  expect(linesOf(yearPeriod(2025)).lines).toEqual({ '24a': 4_000 });
  // With no trips at all, both own-car receipts count beside the rental, 3 × 4,000. The reimbursed
  // one stays out.
  expect(linesOf(YEAR, []).lines).toEqual({ '24a': 12_000 });
});

describe('per diem is deducted away from the tax home', () => {
  const block = (id: string, startDate: string, endDate: string, fields: Partial<Assignment>) =>
    assignmentOf(id, { startDate, endDate, perDiem: { enabled: true }, ...fields });
  // The last hospital has no location, so its state can't be compared with the tax home.
  const hospitals = [
    hospitalOf('austin', { location: 'Austin, TX' }),
    hospitalOf('mercy', { location: 'Duluth, MN' }),
    hospitalOf('unknown'),
  ];
  const atHome = { hospitalId: 'austin' };
  // The table gives the expected allowance in cents and the number of assignments left out. Monday
  // to Friday is worth 2 × 51 + 3 × 68 = 306.00, or 30,600. An explicit mark overrides the
  // comparison of states, and an unknown state or tax home does not exclude the allowance. In the
  // last case the long assignment at home must not take the days of the week away.
  const texas: TaxHome = { state: 'TX' };

  // A weekday in May is worth 68.00, the first and the last day 51.00.
  test.each<[string, Assignment[], TaxHome, Cents, atHome: number]>([
    ['at home', [block('a', '2026-05-04', '2026-05-08', atHome)], texas, 0, 1],
    [
      'in another state',
      [block('a', '2026-05-04', '2026-05-08', { hospitalId: 'mercy' })],
      texas,
      30_600,
      0,
    ],
    [
      'at home, marked as away',
      [block('a', '2026-05-04', '2026-05-08', { ...atHome, awayFromTaxHome: true })],
      texas,
      30_600,
      0,
    ],
    [
      'elsewhere, marked as not away',
      [block('a', '2026-05-04', '2026-05-08', { hospitalId: 'mercy', awayFromTaxHome: false })],
      texas,
      0,
      1,
    ],
    ['without a tax home', [block('a', '2026-05-04', '2026-05-08', atHome)], {}, 30_600, 0],
    [
      'at a hospital without a state',
      [block('a', '2026-05-04', '2026-05-08', { hospitalId: 'unknown' })],
      texas,
      30_600,
      0,
    ],
    [
      'a week away within months at home',
      [
        block('a', '2026-03-01', '2026-08-31', atHome),
        block('b', '2026-05-04', '2026-05-08', { hospitalId: 'mercy' }),
      ],
      texas,
      30_600,
      1,
    ],
  ])('%s', (_case, assignments, taxHome, cents, leftOut) => {
    const meal = receiptOf({ date: '2026-05-05', category: 'meals', amountCents: 2_000 });
    const records = {
      assignments,
      hospitals,
      taxHome,
      receipts: [meal],
      allocations: [],
      trips: [],
    };
    const summary = buildTaxSummary(YEAR, records, AFTER_THE_YEAR, {
      ...DEFAULT_TAX_OPTIONS,
      mealMethod: 'per_diem',
    });
    // An allowance covers the meal of 5 May, so the line is the allowance alone. Without one the
    // expected 0 falls back to the receipt itself, 2,000.
    expect(summary.lines).toMatchObject([{ line: '24b', grossCents: cents || 2_000 }]);
    expect(summary.perDiemAssignmentsAtHome).toBe(leftOut);
    const notes = scheduleCNotes(summary).join(' ');
    expect(notes).toContain(cents ? 'Line 24b uses $306.00 per diem' : 'so it uses $20.00');
    expect(notes.includes('Per diem leaves out 1 assignment that isn’t away')).toBe(leftOut > 0);
    // The meal's own note.
    const away = assignmentsNotAtHome(assignments, hospitals, taxHome);
    // The lookup for a single receipt's date must agree with the summary on whether an allowance
    // applies.
    expect(perDiemForDate(meal.date, away, hospitals) !== null).toBe(cents > 0);
  });
});

test('a refund of last year’s flight is a negative line', () => {
  // Trips are cleared below, so no mileage offsets the refund and the total is exactly −64,000. It
  // must not be stopped at zero, and on the page the minus sign stands before the dollar sign.
  const receipts = [receiptOf({ date: '2026-01-05', category: 'airfare', amountCents: -64_000 })];
  const summary = yearOf({}, { receipts, trips: [] });
  expect(summary.totalCents).toBe(-64_000);
  expect(taxSummaryToHtml(summary)).toContain('<td class="n">-$640.00</td>');
});

test('what has no rate stays out and is named, also a meal that was paid back', () => {
  const receipts = [
    receiptOf({ id: 'hotel', date: '2026-03-03', currency: 'EUR' }),
    receiptOf({
      id: 'meal',
      date: '2026-03-03',
      currency: 'GBP',
      category: 'meals',
      reimbursement: 'reimbursed',
    }),
  ];
  // At actual cost a reimbursed meal deducts nothing, so its currency needs no rate and EUR is the
  // only one asked for.
  expect(yearOf({}, { receipts, trips: [] })).toMatchObject({
    lines: [],
    receipts: 0,
    ratesNeeded: [{ currency: 'EUR', year: 2026 }],
  });
  // Under per diem a reimbursed meal lowers the allowance, so now GBP matters as well.
  expect(yearOf({ mealMethod: 'per_diem' }, { receipts }).unconvertedCurrencies).toEqual([
    'EUR',
    'GBP',
  ]);
});

test('rates of another year are named', () => {
  const [trip] = YEAR_RECORDS.trips;
  // Two trips in 2027 must give one mileage note, not two. The assignment runs from September into
  // October, so it crosses from federal fiscal year 2027 into 2028 and needs rates from both.
  const records: TaxRecords = {
    receipts: [],
    trips: [
      { ...trip!, date: '2027-02-01' },
      { ...trip!, date: '2027-03-01' },
    ],
    assignments: [
      assignmentOf('a', {
        startDate: '2027-09-01',
        endDate: '2027-10-31',
        perDiem: { enabled: true },
      }),
    ],
    hospitals: [],
  };
  // The clock stands in January 2028, so the whole assignment has passed and its October days call
  // for the FY2028 rates.
  const noteFor = (year: number, changes: Partial<TaxRecords> = {}) =>
    buildTaxSummary(yearPeriod(year), { ...records, ...changes }, local('2028-01-05 09:00'))
      .rateNotes;
  expect(noteFor(2027)).toEqual([
    '2027 mileage rates are not configured yet; using 2026 rates.',
    'FY2028 per diem rates are not configured yet; using FY2027 rates.',
  ]);
  // A year before the first configured rates uses the earliest ones, those of 2024. The assignment
  // lies outside 2023, so no per diem note joins it.
  expect(noteFor(2023, { trips: [{ ...trip!, date: '2023-12-31' }] })).toEqual([
    '2023 mileage rates are not configured; using 2024 rates.',
  ]);
  expect(yearOf().rateNotes).toEqual([]);
});

test('deposits of the year that nobody has judged are named, also where no other income is', () => {
  // The first two sit on the edges of the year and both count: 420,000 + 88,228 = 508,228, or
  // $5,082.28. The one from 2027 and the dismissed one stay out. The matched deposit has 180,000
  // of its 200,000 applied, which leaves $200.00 beyond its invoice.
  const deposits = [
    depositOf('a', { date: '2026-01-01', amountCents: 420_000 }),
    depositOf('b', { date: '2026-12-31', amountCents: 88_228 }),
    depositOf('next year', { date: '2027-01-01' }),
    depositOf('no income', { date: '2026-05-05', dismissedAt: AFTER_THE_YEAR }),
    depositOf('too much', {
      date: '2026-05-05',
      amountCents: 200_000,
      matchedAt: AFTER_THE_YEAR,
      applications: [{ assignmentId: 'week', invoiceId: 'other', amountCents: 180_000 }],
    }),
  ];
  const notes = (records: IncomeRecords) => {
    const own = buildIncomeSummary(YEAR, { ...records, deposits }, AFTER_THE_YEAR);
    return scheduleCNotes(
      buildTaxSummary(YEAR, { ...YEAR_RECORDS, income: own }, AFTER_THE_YEAR),
    ).filter((note) => note.includes('deposit'));
  };
  const expected = [
    '2 deposits ($5,082.28) are not decided yet and not included.',
    '$200.00 of matched deposits went beyond their invoices and is not included. That is right for expenses paid back.',
  ];
  expect(notes(YEAR_RECORDS)).toEqual(expected);
  // With no assignments or shifts the gross receipts note drops out, but the deposits must still
  // be named.
  expect(notes({ assignments: [], hospitals: [], shifts: [], timesheets: [] })).toEqual(expected);
});

test('nothing gives nothing, and only a whole year has adjustments', () => {
  const nothing: TaxRecords = { receipts: [], trips: [], assignments: [], hospitals: [] };
  const options: TaxSummaryOptions = {
    ...DEFAULT_TAX_OPTIONS,
    adjustments: { 2025: { hsaContributionsCents: 1 } },
  };
  // Ends on 30 December, one day short of a year. The HSA cent entered for 2025 must therefore not
  // appear as an adjustment.
  const period = rangePeriod('2025-01-01', '2025-12-30');
  const summary = buildTaxSummary(period, nothing, AFTER_THE_YEAR, options);
  expect(summary).toMatchObject({ lines: [], totalCents: 0, receipts: 0 });
  expect(summary).not.toHaveProperty('adjustments');
  expect(scheduleCNotes(summary)).toEqual([]);
  // The full year brings the cent back. Choosing per diem also yields one note without any
  // records, because that note is about the setting and not about an amount.
  const year = buildTaxSummary(yearPeriod(2025), nothing, AFTER_THE_YEAR, {
    ...options,
    mealMethod: 'per_diem',
  });
  expect(year.adjustments?.totalCents).toBe(1);
  expect(scheduleCNotes(year)).toEqual([
    'Line 24b is set to per diem, but no assignment away from your tax home has per diem on, so it uses $0.00 in 0 meal receipts.',
  ]);
});
