/*
 * Checks the due dates, the split into quarters and the whole plan of estimated tax. Most cases of
 * the plan share one profit and vary last year's figures, which decide the safe-harbor rule and
 * with it the target, the instalments and the first note. The last two tests cover the other notes
 * and a year without limits.
 */
import { expect, test } from 'vitest';
import {
  estimatedTaxDueDates,
  estimateQuarterlyTax,
  splitIntoQuarters,
  type PriorYearTax,
} from './estimated-tax';

test.each([
  [2025, ['2025-04-15', '2025-06-16', '2025-09-15', '2026-01-15']],
  // Emancipation Day is a Saturday then, and off on the Friday.
  [2022, ['2022-04-18', '2022-06-15', '2022-09-15', '2023-01-17']],
  [2027, ['2027-04-15', '2027-06-15', '2027-09-15', '2028-01-18']],
  [2028, ['2028-04-18', '2028-06-15', '2028-09-15', '2029-01-16']],
  [2029, ['2029-04-17', '2029-06-15', '2029-09-17', '2030-01-15']],
])('the tax of %i is due on working days', (year, dates) => {
  // Several moves can add up: January 15, 2023 is a Sunday and the 16th a holiday, so the tax is
  // due on the 17th.
  expect(estimatedTaxDueDates(year).map(({ dueDate }) => dueDate)).toEqual(dates);
});

test('the first quarters take the odd cents', () => {
  expect(splitIntoQuarters(10)).toEqual([3, 3, 2, 2]);
});

/**
 * $100,000.00 of profit gives $14,129.55 of self-employment tax, which stays the same whatever
 * last year's figures are.
 */
const profit = { year: 2025, projectedNetProfitCents: 10_000_000 };

// An AGI of exactly $150,000.00 still gets the 100% rule; one cent more, or no AGI at all, brings
// 110%. In the first case 90% of 1,412,955 is 1,271,659.5, rounded up to 1,271,660.
test.each<[PriorYearTax | undefined, string, number, number[], string]>([
  [
    undefined,
    'current_year_90',
    1_271_660,
    [317_915, 317_915, 317_915, 317_915],
    "Safe harbor: 90% of this year's projected $14,129.55 tax, $12,716.60 for the year. Enter last year's total tax to use the prior-year safe harbor instead.",
  ],
  [
    { totalTaxCents: 2_000_000, agiCents: 15_000_000 },
    'prior_year_100',
    2_000_000,
    [500_000, 500_000, 500_000, 500_000],
    "Safe harbor: 100% of last year's $20,000.00 tax, $20,000.00 for the year. Paying this on time avoids the underpayment penalty even if you owe more at filing.",
  ],
  [
    { totalTaxCents: 2_000_100 },
    'prior_year_110',
    2_200_110,
    [550_028, 550_028, 550_027, 550_027],
    "Safe harbor: 110% of last year's $20,001.00 tax, $22,001.10 for the year. Last year's AGI is not entered, so the higher-income 110% rule is assumed.",
  ],
  [
    { totalTaxCents: 1_000_000, agiCents: 15_000_001 },
    'prior_year_110',
    1_100_000,
    [275_000, 275_000, 275_000, 275_000],
    "Safe harbor: 110% of last year's $10,000.00 tax, $11,000.00 for the year, because last year's AGI was over $150,000.00.",
  ],
])('after a year with %o the rule is %s', (priorYear, basis, target, amounts, note) => {
  const plan = estimateQuarterlyTax({ ...profit, priorYear });
  expect(plan).toMatchObject({ basis, annualTargetCents: target, seTaxCents: 1_412_955 });
  expect(plan.installments.map(({ amountCents }) => amountCents)).toEqual(amounts);
  expect(plan.notes[0]).toBe(note);
});

// The entered profit of $100,000.00 replaces the projected single cent, so the tax is that of the
// cases above.
test('a plan says what it goes by and what it leaves out', () => {
  const plan = estimateQuarterlyTax({
    year: 2027,
    projectedNetProfitCents: 1,
    retirementInputs: {
      netProfitOverrides: { 2027: 10_000_000 },
      w2SocialSecurityWagesCents: 500_000,
    },
    adjustments: { 2027: { seHealthPremiumsCents: 120_000 } },
    priorYear: { totalTaxCents: 0, agiCents: 0 },
  });
  // Last year's tax of zero counts as a figure: the target is 110% or 100% of nothing, not 90% of
  // this year's tax.
  expect(plan.annualTargetCents).toBe(0);
  // The first note is left out here because the cases above compare it. The rest must match in
  // wording and order.
  expect(plan.notes.slice(1)).toEqual([
    'Federal income tax: brackets and the standard deduction are not configured, so this year’s projection covers self-employment tax only and understates what you will owe.',
    'Self-employment tax on $100,000.00 Schedule C net (your entered figure): $14,129.55. The 0.9% Additional Medicare Tax is not configured.',
    '2027 SE tax limits are not configured yet; using 2026 limits.',
    'W-2 Social Security wages of $5,000.00 use up part of the wage base, which lowers SE tax.',
    'Withholding from W-2 pay counts toward these payments but is not configured; subtract it from the amounts yourself.',
    'Adjustments to income of $1,200.00 lower income tax, not SE tax, so they do not change this estimate yet.',
    'Filing status is not configured; if you file married filing separately, the 110% rule starts at $75,000.00 AGI.',
    'Last year’s tax was zero; if that was a full 12-month tax year, no estimated payments are required.',
    'No estimated payments are required if you expect to owe less than $1,000.00 after withholding and credits.',
    'Due dates move past weekends and holidays.',
    'Estimate for record-keeping only, not tax advice.',
  ]);
});

test('without limits for the year no tax is estimated', () => {
  const plan = estimateQuarterlyTax({ ...profit, year: 2024 });
  expect(plan).toMatchObject({ seTaxConfigured: false, annualTargetCents: 0 });
  // The note on self-employment tax is third, after those on the safe harbor and on income tax.
  expect(plan.notes[2]).toContain('2024 SE tax limits are not configured, so no SE tax');
});
