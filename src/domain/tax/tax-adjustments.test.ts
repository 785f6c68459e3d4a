/*
 * Checks the Schedule 1 adjustments in whole cents, from the two calculations up to the rows and
 * note texts built from them. Most cases go through buildTaxAdjustments, since it decides whether
 * a year has any adjustment at all and which net profit counts. The expected amounts rest on the
 * limits configured for 2025 and 2026, so changing those tables changes the figures here. Years
 * outside the tables are used on purpose, to show how the two kinds of limits differ.
 */
import { expect, test } from 'vitest';
import {
  buildTaxAdjustments,
  hsaAdjustment,
  seHealthAdjustment,
  taxAdjustmentNotes,
  taxAdjustmentRows,
} from './tax-adjustments';

// Three months with access to an employer's plan leave 9 of 12, so 600,000 × 9 / 12 = 450,000.
test('premiums count for the months without an employer’s plan, up to what was earned', () => {
  const premiums = { seHealthPremiumsCents: 600_000 };
  const threeMonths = { ...premiums, employerPlanEligibleMonths: 3 };
  expect(seHealthAdjustment(2025, 10_000_000, threeMonths).deductibleCents).toBe(450_000);
  // With a small profit the limit decides: 300,000 less 21,194 of half SE tax leaves 278,806,
  // below the 600,000 paid.
  expect(seHealthAdjustment(2025, 300_000, premiums)).toMatchObject({
    halfSeTaxCents: 21_194,
    limitCents: 278_806,
    deductibleCents: 278_806,
  });
  // A loss must give a limit of 0, not a negative deduction.
  expect(seHealthAdjustment(2025, -1, premiums).deductibleCents).toBe(0);
});

// Family limit plus catch-up is 855,000 + 100,000 = 955,000. Half a year leaves 477,500, and the
// employer's 100,000 brings it to 377,500, so 122,500 of the 500,000 is excess.
test('contributions count up to the limit of the months', () => {
  const inputs = {
    hsaCoverage: 'family',
    hsaCatchUp: true,
    hsaEligibleMonths: 6,
    hsaEmployerContributionsCents: 100_000,
    hsaContributionsCents: 500_000,
  } as const;
  // A net profit of 0 does not matter here, as the HSA deduction does not depend on profit.
  const adjustments = buildTaxAdjustments(2025, 0, { 2025: inputs });
  expect(adjustments).toMatchObject({
    totalCents: 377_500,
    hsa: { limitCents: 377_500, excessCents: 122_500 },
  });
  expect(taxAdjustmentNotes(adjustments)).toEqual([
    'Schedule 1 line 13 (HSA): $3,775.00 of $5,000.00 contributed, within the $3,775.00 family limit with the 55+ catch-up for 6 eligible months after employer contributions.',
    'If you are eligible on December 1 and stay so through all of next year, the whole year’s limit counts: enter 12 months.',
    '$1,225.00 over the HSA limit is not deductible and may owe a 6% excise tax unless withdrawn in time.',
  ]);
  // Not one month is a value, too.
  expect(hsaAdjustment(2025, { ...inputs, hsaEligibleMonths: 0 }).limitCents).toBe(0);
});

// Coverage and catch-up are settings, not payments, and premiums of 0 count as none.
test('only what was paid makes an adjustment', () => {
  const inputs = { hsaCoverage: 'family', hsaCatchUp: true, seHealthPremiumsCents: 0 } as const;
  expect(buildTaxAdjustments(2025, 10_000_000, { 2025: inputs })).toBeUndefined();
  // An entry for 2024 must not leak into 2025.
  expect(buildTaxAdjustments(2025, 10_000_000, { 2024: { hsaContributionsCents: 1 } })).toBe(
    undefined,
  );
  expect([taxAdjustmentRows(), taxAdjustmentNotes()]).toEqual([[], []]);
});

test('a new year has the old limits for insurance, and none for a health savings account', () => {
  const inputs = { seHealthPremiumsCents: 600_000, hsaContributionsCents: 50_000 };
  // The user's own figure holds: 0 leaves nothing to deduct from.
  const own = { netProfitOverrides: { 2027: 0 } };
  // Both parts are 0 here: no profit to deduct premiums from, and no HSA limits for 2027. The
  // result still exists because money was paid.
  expect(buildTaxAdjustments(2027, 10_000_000, { 2027: inputs }, own)?.totalCents).toBe(0);

  const adjustments = buildTaxAdjustments(2027, 10_000_000, { 2027: inputs });
  expect(taxAdjustmentRows(adjustments)).toEqual([
    { line: '13', label: 'HSA deduction', deductibleCents: 0 },
    { line: '17', label: 'Self-employed health insurance', deductibleCents: 600_000 },
  ]);
  // The limit is 10,000,000 less 706,478 of half SE tax, which is 9,293,522 cents.
  expect(taxAdjustmentNotes(adjustments)).toEqual([
    'Schedule 1 line 17 (SE health insurance): $6,000.00 of $6,000.00 in premiums, limited to $92,935.22 of net profit after half the SE tax. It does not lower SE tax.',
    '2027 SE tax limits are not configured yet; using 2026 limits.',
    'HSA: 2027 contribution limits are not configured, so no deduction is estimated.',
  ]);
  // Limits carry forward to later years but not back: 2024 gets none. Index 0 is the insurance
  // note, since notes put insurance first while rows put the HSA first.
  expect(taxAdjustmentNotes(buildTaxAdjustments(2024, 10_000_000, { 2024: inputs }))[0]).toBe(
    'SE health insurance: 2024 SE tax limits are not configured, so no deduction is estimated.',
  );
});
