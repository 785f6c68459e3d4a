/*
 * Checks the retirement figures from the self-employment tax through the plan amounts to the
 * deadlines. Half of the tax lowers the profit to the earnings from which both plans are sized, so
 * a change in the tax shifts the later amounts as well. Amounts are in cents, and the expected
 * values depend on the limits of the year named in each row.
 */
import { expect, test } from 'vitest';
import type { RetirementInputs } from '../records/retirement-inputs';
import {
  dueRetirementReminders,
  retirementDeadlines,
  upcomingRetirementDeadlines,
} from './retirement-deadlines';
import { sizeRetirementContributions, type RetirementSizing } from './retirement-sizing';
import {
  halfSeTaxCents,
  retirementLimitsFor,
  seTaxCents,
  withNetProfitOverride,
} from './self-employment-tax';

const limits = retirementLimitsFor(2025)!;

// 10,000,000 × 92.35% = 9,235,000, and 15.3% of that is 1,412,955. The two smallest profits lie on
// either side of the $400 floor: 43,313 × 92.35% rounds to 40,000 and is taxed, while 43,312 gives
// 39,999 and is not.
test.each([
  [10_000_000, 0, 1_412_955, 706_478],
  // Social Security stops at the wage base, which wages of a job use up.
  [30_000_000, 0, 2_987_085, 1_493_543],
  [30_000_000, 10_000_000, 1_747_085, 873_543],
  // Only Medicare's part is left.
  [10_000_000, 25_000_000, 267_815, 133_908],
  [43_312, 0, 0, 0],
  [43_313, 0, 6_120, 3_060],
  [-500_000, 0, 0, 0],
])('a profit of %i beside wages of %i owes %i, half of it %i', (profit, wages, tax, half) => {
  expect(seTaxCents(profit, limits, wages)).toBe(tax);
  // Half a cent rounds up: 1,412,955 / 2 = 706,477.5 becomes 706,478.
  expect(halfSeTaxCents(profit, limits, wages)).toBe(half);
});

/**
 * Unwraps the result, so a year without limits stops the test with its error code.
 */
function sizingOf(year: number, profit: number, inputs: RetirementInputs): RetirementSizing {
  const result = sizeRetirementContributions(year, profit, inputs);
  if (!result.ok) throw new Error(result.error);
  return result.value;
}

type Amounts = [sep: number, employee: number, employer: number, catchUp: number, total: number];

// For 4,000,000 at 55, half the tax is 282,591, which leaves earnings of 3,717,409. The deferral
// takes 2,350,000, the employer's part half of the remaining 1,367,409, rounded down to 683,704,
// and the catch-up the last 683,705. With 2,500,000 deferred elsewhere the room is -150,000, which
// cuts the catch-up from 750,000 to 600,000.
test.each<[number, number, RetirementInputs, Amounts]>([
  [2025, 10_000_000, { ageAtYearEnd: 45 }, [1_858_704, 2_350_000, 1_858_704, 0, 4_208_704]],
  [2025, 10_000_000, { ageAtYearEnd: 61 }, [1_858_704, 2_350_000, 1_858_704, 1_125_000, 5_333_704]],
  [
    2025,
    10_000_000,
    { ageAtYearEnd: 52, otherDeferralsCents: 2_000_000 },
    [1_858_704, 350_000, 1_858_704, 750_000, 2_958_704],
  ],
  // The other plan took $1,500.00 of the catch-up, too.
  [
    2025,
    10_000_000,
    { ageAtYearEnd: 52, otherDeferralsCents: 2_500_000 },
    [1_858_704, 0, 1_858_704, 600_000, 2_458_704],
  ],
  // All that was earned.
  [2025, 4_000_000, { ageAtYearEnd: 55 }, [743_482, 2_350_000, 683_704, 683_705, 3_717_409]],
  // After the deferral, the employer's part takes at most half of what is left.
  [2025, 3_000_000, { ageAtYearEnd: 45 }, [557_611, 2_350_000, 219_028, 0, 2_569_028]],
  [2026, 4_000_000, { ageAtYearEnd: 45 }, [743_482, 2_450_000, 633_704, 0, 3_083_704]],
  [2025, 1_000_000, { ageAtYearEnd: 55 }, [185_870, 929_352, 0, 0, 929_352]],
  // Without an age there is no catch-up, and a SEP-IRA takes no more than the law allows.
  [2025, 50_000_000, {}, [7_000_000, 2_350_000, 4_650_000, 0, 7_000_000]],
  // All that the law allows.
  [2026, 30_000_000, { ageAtYearEnd: 40 }, [5_690_875, 2_450_000, 4_750_000, 0, 7_200_000]],
  [2026, -100, {}, [0, 0, 0, 0, 0]],
])('in %i, %i with %o may put aside %o', (year, profit, inputs, amounts) => {
  const { sepCents, solo, differenceCents } = sizingOf(year, profit, inputs);
  const { employeeCents, employerCents, catchUpCents, totalCents } = solo;
  expect([sepCents, employeeCents, employerCents, catchUpCents, totalCents]).toEqual(amounts);
  expect(differenceCents).toBe(totalCents - sepCents);
});

test('the user’s tax rate tells what a plan saves; a Roth saves on the employer’s part alone', () => {
  // 24% of 1,858,704 is 446,089 for the SEP-IRA, and 24% of 4,208,704 is 1,010,089 for the Solo
  // 401(k). With Roth deferrals only the employer's part counts, here as large as the SEP-IRA
  // amount, so the difference is 0.
  const inputs: RetirementInputs = { ageAtYearEnd: 45, marginalRatePercent: 24 };
  expect(sizingOf(2025, 10_000_000, inputs).taxSaved).toEqual({
    sepCents: 446_089,
    soloCents: 1_010_089,
    differenceCents: 564_000,
  });
  const roth = sizingOf(2025, 10_000_000, { ...inputs, deferralType: 'roth' });
  expect(roth.taxSaved).toEqual({ sepCents: 446_089, soloCents: 446_089, differenceCents: 0 });
  expect(roth.notes[0]).toContain('Roth employee deferrals do not lower');
  // Without a rate the key itself is absent, not set to undefined.
  expect(sizingOf(2025, 10_000_000, {})).not.toHaveProperty('taxSaved');
});

test('a year goes by the limits it has, and says when they are those of another', () => {
  expect(sizeRetirementContributions(2024, 10_000_000)).toEqual({ ok: false, error: 'no_limits' });
  // An entered profit of 0 counts as an entry and replaces the computed 10,000,000.
  const sizing = sizingOf(2027, 10_000_000, { netProfitOverrides: { 2027: 0 } });
  expect(sizing).toMatchObject({ limitsYear: 2026, netProfitCents: 0, netProfitEntered: true });
  expect(sizing.notes).toEqual([
    '2027 limits are not configured yet; using 2026 limits.',
    'No Schedule C net profit yet, so there is nothing to contribute from self-employment.',
    'Contributions lower income tax, not self-employment tax.',
  ]);
});

test('a profit of one’s own is set for its year, and nothing changes without a change', () => {
  const stored = { 2025: 100, 2026: 0 };
  // Leaving out the amount removes that year's entry, whereas 0 is an amount that stays.
  expect(withNetProfitOverride(stored, 2026)).toEqual({ 2025: 100 });
  expect(withNetProfitOverride(stored, 2027, -5)).toEqual({ 2025: 100, 2026: 0, 2027: -5 });
  // toBe compares identity: without a change the very same object must come back, and an equal
  // copy would fail.
  expect(withNetProfitOverride(stored, 2026, 0)).toBe(stored);
  expect(withNetProfitOverride(stored, 2024)).toBe(stored);
  expect(withNetProfitOverride(undefined, 2024)).toBeUndefined();
});

test('deadlines count down to their own day, and are reminded of once', () => {
  const upcoming = upcomingRetirementDeadlines('2026-01-10');
  // The 2025 setup deadline has passed and drops out. Deadlines on the same day keep the order in
  // which they were listed.
  expect(upcoming.map(({ key, daysLeft }) => [key, daysLeft])).toEqual([
    ['solo_contributions:2025', 95],
    ['sep_setup:2025', 95],
    ['solo_setup:2026', 355],
    ['solo_contributions:2026', 460],
    ['sep_setup:2026', 460],
  ]);
  expect(retirementDeadlines(2025)[0]).toMatchObject({
    date: '2025-12-31',
    label: 'Open a Solo 401(k) for 2025',
  });

  const dueKeys = (today: string, reminded: string[] = []) =>
    dueRetirementReminders(today, reminded).map(({ key }) => key);
  // 95 days ahead is beyond the lead of 30; on March 20 only 26 are left. The day itself, with 0
  // left, still reminds, and the day after does not.
  expect(dueKeys('2026-01-10')).toEqual([]);
  expect(dueKeys('2026-03-20', ['sep_setup:2025'])).toEqual(['solo_contributions:2025']);
  expect(dueKeys('2026-04-15')).toEqual(['solo_contributions:2025', 'sep_setup:2025']);
  expect(dueKeys('2026-04-16')).toEqual([]);
});
