/*
 * Checks how the tax forms turn typed text into stored values and back. Single fields are parsed
 * through the shapes of the retirement schemas, while the adjustments run the full round from
 * defaults through the schema to the merge into the stored years. Expected values tell apart a
 * blank, a zero and a refused text, since the forms treat these differently.
 */
import { expect, test } from 'vitest';
import type { z } from 'zod';
import type { TaxAdjustmentsByYear } from '@/domain/records/tax-adjustments';
import { formIssues } from '@/ui/forms/form-issues';
import {
  retirementFormDefaults,
  retirementFormSchema,
  retirementNetProfitFormDefaults,
  retirementNetProfitFormSchema,
} from './retirement-form';
import {
  taxAdjustmentsFormDefaults,
  taxAdjustmentsFormSchema,
  withTaxAdjustmentsForm,
  type TaxAdjustmentsForm,
} from './tax-adjustments-form';

const NO_AGE = 'Enter an age from 0 to 120.';
const NO_AMOUNT = 'Enter an amount of 0 or more.';
const NO_RATE = 'Enter a rate from 0 to 70%.';

// The last column holds either the parsed value or the message of the refusal. `undefined` is a
// success without a value: a blank age gives it, and so does a deferral of 0, whereas a marginal
// rate of 0 stays 0.
test.each([
  ['ageAtYearEnd', '45', 45],
  ['ageAtYearEnd', ' ', undefined],
  ['ageAtYearEnd', '45.5', NO_AGE],
  ['ageAtYearEnd', '4 5', NO_AGE],
  ['ageAtYearEnd', '121', NO_AGE],
  ['otherDeferralsCents', '$1,234.50', 123_450],
  ['otherDeferralsCents', '12.345', NO_AMOUNT],
  ['otherDeferralsCents', '-1', NO_AMOUNT],
  ['otherDeferralsCents', '0', undefined],
  // Not $250.00.
  ['w2SocialSecurityWagesCents', '250k', NO_AMOUNT],
  ['marginalRatePercent', '35%', 35],
  ['marginalRatePercent', '35,5', 35.5],
  ['marginalRatePercent', '0', 0],
  ['marginalRatePercent', '71', NO_RATE],
] as const)('%s "%s" is read as %s', (field, text, expected) => {
  expect(readField(retirementFormSchema.shape[field], text)).toBe(expected);
});

/** The value to save, or what is said of a text that has none. */
function readField(field: z.ZodType, text: string): unknown {
  // The error has to be checked first: `data` is undefined after a failure, but also after a blank
  // text that was accepted.
  const { data, error } = field.safeParse(text);
  return error ? error.issues[0]?.message : data;
}

test('a profit of one’s own may be a loss, or nothing at all', () => {
  const { netProfitCents } = retirementNetProfitFormSchema.shape;
  expect(readField(netProfitCents, '-1200')).toBe(-120_000);
  expect(readField(netProfitCents, '')).toBeUndefined();
  expect(readField(netProfitCents, 'abc')).toBe('Enter an amount, e.g. 250000 or -1200.');
  // A stored override of 0 is a real entry and comes back as "0.00", while 2026 has no override
  // and stays blank. Deferrals of 0 show as blank, which matches how "0" is read above.
  const inputs = { netProfitOverrides: { 2025: 0 }, otherDeferralsCents: 0 };
  expect(retirementNetProfitFormDefaults(inputs, 2025)).toEqual({ netProfitCents: '0.00' });
  expect(retirementNetProfitFormDefaults(inputs, 2026)).toEqual({ netProfitCents: '' });
  expect(retirementFormDefaults(inputs, 2026).otherDeferralsCents).toBe('');
});

test('months are whole and fit into a year, and no amount is below 0', () => {
  const form = taxAdjustmentsFormDefaults(undefined, 2026);
  // The defaults are valid, so the three replaced fields alone cause issues.
  const issues = formIssues(taxAdjustmentsFormSchema, {
    ...form,
    seHealthPremiumsCents: -1,
    employerPlanEligibleMonths: '13',
    hsaEligibleMonths: '1.5',
  });
  expect(issues.map(({ message }) => message)).toEqual([
    NO_AMOUNT,
    'Enter 0 to 12 months.',
    'Enter 0 to 12 months.',
  ]);
});

/**
 * Takes changes as the form holds them, with months as text and cleared amounts as null, and
 * parses the whole form before the merge, which expects parsed values.
 */
function save(byYear: TaxAdjustmentsByYear | undefined, changes: Partial<TaxAdjustmentsForm>) {
  const form = { ...taxAdjustmentsFormDefaults(byYear, 2026), ...changes };
  return withTaxAdjustmentsForm(byYear, 2026, taxAdjustmentsFormSchema.parse(form));
}

test('a year holds what was entered, until all of it is taken back', () => {
  const other = { 2025: { hsaCatchUp: true } };
  const defaults = { hsaCoverage: 'self_only', hsaCatchUp: false };
  // An amount of 0 counts as a figure and keeps the year; only null is turned into undefined, and
  // with no other figure left the year goes.
  const nothingPaid = save(other, { hsaContributionsCents: 0 });
  expect(nothingPaid).toEqual({ ...other, 2026: { ...defaults, hsaContributionsCents: 0 } });
  expect(save(nothingPaid, { hsaContributionsCents: null })).toEqual(other);
  expect(save(undefined, { hsaCoverage: 'family' })).toEqual({
    2026: { ...defaults, hsaCoverage: 'family' },
  });
});

test('a look at the form changes nothing, and an edit keeps what a newer version wrote', () => {
  const stored = { 2026: { seHealthPremiumsCents: 5, fromNewerVersion: 1 } };
  // `toBe` asks for the very same object, not an equal copy.
  expect(save(stored, {})).toBe(stored);
  expect(save(undefined, {})).toBeUndefined();
  expect(save(stored, { hsaEligibleMonths: '0' })?.[2026]).toMatchObject({
    seHealthPremiumsCents: 5,
    hsaEligibleMonths: 0,
    fromNewerVersion: 1,
  });
  // The premium was the last figure, so the whole year goes, including the key that the form
  // doesn't know.
  expect(save(stored, { seHealthPremiumsCents: null })).toEqual({});
});
