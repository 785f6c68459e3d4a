/*
 * Checks that figures typed for one year are stored and read back without changing other years,
 * and that an age moves along with the year.
 */
import { expect, test } from 'vitest';
import type { RetirementInputs } from '../records/retirement-inputs';
import {
  retirementInputsOfYear,
  withInputsOfYear,
  type InputsOfYear,
} from './retirement-inputs-of-year';
import { sizeRetirementContributions } from './retirement-sizing';

const typed = (inputs: RetirementInputs, year: number, changes: Partial<InputsOfYear>) => ({
  ...inputs,
  ...withInputsOfYear(inputs, year, changes),
});

test('what is typed for one year leaves the others as they were', () => {
  // From when one figure was kept for all years.
  const before = { ageAtYearEnd: 45, otherDeferralsCents: 100, w2SocialSecurityWagesCents: 200 };
  // A cleared figure is stored as null, so 2027 does not fall back to the old 200. The tax rate
  // has no year and therefore shows up in 2026, too.
  const after = typed(before, 2027, {
    otherDeferralsCents: 1_000_000,
    w2SocialSecurityWagesCents: undefined,
    marginalRatePercent: 30,
  });
  expect(retirementInputsOfYear(after, 2026)).toEqual({ ...before, marginalRatePercent: 30 });
  expect(retirementInputsOfYear(after, 2027)).toEqual({
    ageAtYearEnd: 45,
    otherDeferralsCents: 1_000_000,
    marginalRatePercent: 30,
  });
  const totalOf = (inputs: RetirementInputs) => {
    const sizing = sizeRetirementContributions(2026, 15_000_000, inputs);
    return sizing.ok && sizing.value.solo.totalCents;
  };
  expect(totalOf(after)).toBe(totalOf(before));
});

test('an age is right for every year, and one taken back stays away', () => {
  // Stored as birth year 2027 - 60 = 1967, which outranks the old age of 45.
  const sixty = typed({ ageAtYearEnd: 45 }, 2027, { ageAtYearEnd: 60 });
  expect(
    [2026, 2027, 2031].map((year) => retirementInputsOfYear(sixty, year).ageAtYearEnd),
  ).toEqual([59, 60, 64]);
  // Clearing stores a null birth year; merely dropping it would bring back 45.
  const none = typed(sixty, 2026, { ageAtYearEnd: undefined });
  expect(retirementInputsOfYear(none, 2027).ageAtYearEnd).toBeUndefined();
});
