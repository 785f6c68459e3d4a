import { z } from 'zod';
import type { RetirementInputs } from '../records/retirement-inputs';
import { CentsSchema, timesCents, toCents, type Cents } from '../values/cents';

// What a sole proprietor earned, and the tax on it that pays for Social Security and Medicare.

const amount = CentsSchema.min(0);

/** What the law allows in a year, for retirement plans and for the tax on self-employment. */
export const retirementLimitsSchema = z.object({
  year: z.int(),
  /** What an employee may put into all plans. */
  electiveDeferralCents: amount,
  /** What may come on top from the age of 50. */
  catchUpCents: amount,
  /** In place of it, from 60 to 63. */
  superCatchUpCents: amount,
  /** What employee and employer may put in together, without the catch-up. */
  annualAdditionsCents: amount,
  compensationCapCents: amount,
  /** Earnings above it owe no Social Security tax. */
  socialSecurityWageBaseCents: amount,
});
export type RetirementLimits = z.infer<typeof retirementLimitsSchema>;

/** Earliest year first. */
export const RETIREMENT_LIMITS: readonly RetirementLimits[] = [
  {
    year: 2025,
    electiveDeferralCents: 2_350_000,
    catchUpCents: 750_000,
    superCatchUpCents: 1_125_000,
    annualAdditionsCents: 7_000_000,
    compensationCapCents: 35_000_000,
    socialSecurityWageBaseCents: 17_610_000,
  },
  {
    year: 2026,
    electiveDeferralCents: 2_450_000,
    catchUpCents: 800_000,
    superCatchUpCents: 1_125_000,
    annualAdditionsCents: 7_200_000,
    compensationCapCents: 36_000_000,
    socialSecurityWageBaseCents: 18_450_000,
  },
];

/** A year without limits of its own goes by the latest before it. */
export function retirementLimitsFor(year: number): RetirementLimits | undefined {
  return RETIREMENT_LIMITS.findLast((limits) => limits.year <= year);
}

/** The profit that Schedule C comes to: what came in less what may be deducted. */
export function netProfitFromTaxSummary({
  totalCents,
  income,
}: {
  totalCents: Cents;
  income?: { receivedCents: Cents };
}): Cents {
  return (income?.receivedCents ?? 0) - totalCents;
}

/** The user's own figure for the year, where there is one, in place of the given profit. */
export function retirementNetProfit(
  year: number,
  netProfitCents: Cents,
  { netProfitOverrides }: Pick<RetirementInputs, 'netProfitOverrides'>,
): { cents: Cents; entered: boolean } {
  const own = netProfitOverrides?.[year];
  return { cents: own ?? netProfitCents, entered: own !== undefined };
}

type NetProfitOverrides = RetirementInputs['netProfitOverrides'];

/**
 * Sets the user's own figure for a year, or takes it back when none is given. Without a change it
 * gives back what it got: a new record would count as an edit, and outdo a real one from another
 * phone.
 */
export function withNetProfitOverride(
  current: NetProfitOverrides,
  year: number,
  cents?: Cents,
): NetProfitOverrides {
  if (current?.[year] === cents) return current;
  const { [year]: _earlier, ...others } = current ?? {};
  return cents === undefined ? others : { ...others, [year]: cents };
}

/** The share of the profit on which the tax is due. */
const TAXED_SHARE = 0.9235;

/** Who earns less owes none. */
const LEAST_TAXED_CENTS = 40_000;

// In thousandths, so that the tax stays exact until it is rounded.
const SOCIAL_SECURITY_RATE = 124;
const MEDICARE_RATE = 29;

export function seTaxCents(
  netProfitCents: Cents,
  limits: RetirementLimits,
  w2WagesCents: Cents = 0,
): Cents {
  return toCents(seTaxThousandths(netProfitCents, limits, w2WagesCents) / 1000);
}

/** Half the tax, as income tax deducts it. It is rounded only once, after it was halved. */
export function halfSeTaxCents(
  netProfitCents: Cents,
  limits: RetirementLimits,
  w2WagesCents: Cents = 0,
): Cents {
  return toCents(seTaxThousandths(netProfitCents, limits, w2WagesCents) / 2000);
}

/** The tax in thousandths of a cent. */
function seTaxThousandths(
  netProfitCents: Cents,
  { socialSecurityWageBaseCents }: RetirementLimits,
  w2WagesCents: Cents,
): number {
  const earnings = timesCents(netProfitCents, TAXED_SHARE);
  if (earnings < LEAST_TAXED_CENTS) return 0;
  const wageBase = Math.max(0, socialSecurityWageBaseCents - w2WagesCents);
  return SOCIAL_SECURITY_RATE * Math.min(earnings, wageBase) + MEDICARE_RATE * earnings;
}
