/*
 * Works out two income tax deductions for a year, health insurance premiums of the self-employed
 * and HSA contributions, and words them for display. buildTaxAdjustments is the entry point: it
 * settles the net profit, runs each calculation for which something was paid, and adds up the
 * deductible parts. Its result then feeds taxAdjustmentRows and taxAdjustmentNotes, which both
 * accept undefined for a year without adjustments. The two calculations treat an unknown year
 * differently: insurance takes what retirementLimitsFor finds, which may be another year's limits,
 * while the HSA needs limits of the exact year. Where limits are lacking, the deduction is 0 and
 * `configured` is false. All amounts are in cents.
 */
import { z } from 'zod';
import { formatCents } from '../money/format-cents';
import { sumCents } from '../money/sums';
import type { RetirementInputs } from '../records/retirement-inputs';
import {
  HsaCoverageSchema,
  type HsaCoverage,
  type TaxAdjustmentInputs,
  type TaxAdjustmentsByYear,
} from '../records/tax-adjustments';
import { plural } from '../text/phrases';
import { CentsSchema, toCents, type Cents } from '../values/cents';
import { otherYearNote } from './other-years';
import { retirementInputsOfYear } from './retirement-inputs-of-year';
import { halfSeTaxCents, retirementLimitsFor, retirementNetProfit } from './self-employment-tax';

// What lowers the user's income tax, and neither the profit nor the tax on self-employment: health
// insurance and contributions to a health savings account (HSA), as Schedule 1 lists them.

const amount = CentsSchema.min(0);
/**
 * Both ends are real values: 0 means no month at all, 12 the whole year.
 */
const months = z.int().min(0).max(12);

/**
 * Divides yearly amounts into months, and is also the number of HSA months assumed when none is
 * entered.
 */
const MONTHS = 12;

/** What may go into a health savings account in a year. */
export const hsaLimitsSchema = z.object({
  year: z.int(),
  selfOnlyCents: amount,
  familyCents: amount,
});
export type HsaLimits = z.infer<typeof hsaLimitsSchema>;

/**
 * Looked up by exact year, so a new year gives no HSA deduction until it has a row here.
 */
export const HSA_LIMITS: readonly HsaLimits[] = [
  { year: 2025, selfOnlyCents: 430_000, familyCents: 855_000 },
  { year: 2026, selfOnlyCents: 440_000, familyCents: 875_000 },
];

/**
 * Added to the yearly limit before it is split by months, so six eligible months bring 50,000 of
 * it.
 */
export const HSA_CATCH_UP_CENTS: Cents = 100_000;

/** The line of Schedule 1 for each adjustment. */
export const ADJUSTMENT_LINES = { hsa: '13', seHealth: '17' } as const;

/** The deduction of what a self-employed person pays for health insurance. */
export const seHealthAdjustmentSchema = z.object({
  premiumsCents: amount,
  employerPlanEligibleMonths: months,
  /** Of the months without access to an employer's plan. */
  eligiblePremiumsCents: amount,
  netProfitCents: CentsSchema,
  halfSeTaxCents: amount,
  retirementContributionsCents: amount,
  limitCents: amount,
  deductibleCents: amount,
  /** The app knows the figures for the limit. */
  configured: z.boolean(),
});
/**
 * `netProfitCents` is the one amount without a floor of 0, because a loss is a possible input.
 * `limitCents` and `deductibleCents` stay at 0 or above even then.
 */
export type SeHealthAdjustment = z.infer<typeof seHealthAdjustmentSchema>;

/** The deduction of what the user put into a health savings account. */
export const hsaAdjustmentSchema = z.object({
  coverage: HsaCoverageSchema,
  coverageAssumed: z.boolean(),
  eligibleMonths: months,
  catchUp: z.boolean(),
  contributionsCents: amount,
  employerContributionsCents: amount,
  limitCents: amount,
  deductibleCents: amount,
  excessCents: amount,
  /** The app knows the limits of the year. */
  configured: z.boolean(),
});
/**
 * `deductibleCents` and `excessCents` add up to `contributionsCents`. Without configured limits
 * the whole contribution ends up in `excessCents`, so check `configured` before telling the user
 * that anything is over the limit.
 */
export type HsaAdjustment = z.infer<typeof hsaAdjustmentSchema>;

/** The adjustments of a year; each only where the user paid something. */
export const taxAdjustmentsSchema = z.object({
  year: z.int(),
  seHealth: seHealthAdjustmentSchema.optional(),
  hsa: hsaAdjustmentSchema.optional(),
  totalCents: amount,
});
/**
 * `totalCents` counts the deductible parts, not what was paid. It can be 0 while an adjustment is
 * present, for example when the limits of the year are unknown.
 */
export type TaxAdjustments = z.infer<typeof taxAdjustmentsSchema>;

/** The limits of that very year: no other year's stand in for them. */
export function hsaLimitsFor(year: number): HsaLimits | undefined {
  return HSA_LIMITS.find((limits) => limits.year === year);
}

export function hsaCoverageLimitCents(limits: HsaLimits, coverage: HsaCoverage): Cents {
  return coverage === 'family' ? limits.familyCents : limits.selfOnlyCents;
}

/**
 * Splits the premiums by month first and then caps them by profit. Expects the profit after any
 * override by the user, which buildTaxAdjustments applies; the value given is used as it stands.
 */
export function seHealthAdjustment(
  year: number,
  netProfitCents: Cents,
  inputs: TaxAdjustmentInputs,
  retirementInputs: RetirementInputs = {},
): SeHealthAdjustment {
  // The year's W-2 wages go into the half SE tax below, and through it into the limit.
  const { w2SocialSecurityWagesCents } = retirementInputsOfYear(retirementInputs, year);
  const premiumsCents = inputs.seHealthPremiumsCents ?? 0;
  const employerPlanEligibleMonths = inputs.employerPlanEligibleMonths ?? 0;
  const retirementContributionsCents = inputs.retirementContributionsCents ?? 0;
  // Entered months are those with access to an employer's plan, so the months that count are the
  // rest: 3 entered leave 9.
  const ownMonths = MONTHS - employerPlanEligibleMonths;
  // Spreads the premiums evenly over the year, whatever was paid in which month: 600,000 × 9 / 12
  // = 450,000. Multiplying first leaves a single division to round.
  const eligiblePremiumsCents = toCents((premiumsCents * ownMonths) / MONTHS);
  // May belong to another year: 2027 gets the limits of 2026. The note about it is added in
  // seHealthNotes.
  const limits = retirementLimitsFor(year);
  const halfTax = limits ? halfSeTaxCents(netProfitCents, limits, w2SocialSecurityWagesCents) : 0;
  // Half the SE tax and retirement contributions come off the profit first: 300,000 − 21,194 − 0 =
  // 278,806. The floor of 0 keeps a loss, or large contributions, from making the deduction
  // negative.
  const limitCents = limits
    ? Math.max(0, netProfitCents - halfTax - retirementContributionsCents)
    : 0;
  return {
    premiumsCents,
    employerPlanEligibleMonths,
    eligiblePremiumsCents,
    netProfitCents,
    halfSeTaxCents: halfTax,
    retirementContributionsCents,
    limitCents,
    deductibleCents: Math.min(eligiblePremiumsCents, limitCents),
    configured: limits !== undefined,
  };
}

/**
 * Builds the yearly limit, cuts it to the eligible months, takes off what the employer put in, and
 * then splits the user's contributions into a deductible part and an excess. Profit plays no role.
 */
export function hsaAdjustment(year: number, inputs: TaxAdjustmentInputs): HsaAdjustment {
  // Falls back to the lower limit, so a missing answer does not overstate the deduction.
  // `coverageAssumed` records this for the notes.
  const coverage = inputs.hsaCoverage ?? 'self_only';
  // The default applies to a missing value alone. An entered 0 stays 0 and gives a limit of 0.
  const eligibleMonths = inputs.hsaEligibleMonths ?? MONTHS;
  const catchUp = inputs.hsaCatchUp ?? false;
  const contributionsCents = inputs.hsaContributionsCents ?? 0;
  const employerContributionsCents = inputs.hsaEmployerContributionsCents ?? 0;
  const limits = hsaLimitsFor(year);
  const yearCents = limits
    ? hsaCoverageLimitCents(limits, coverage) + (catchUp ? HSA_CATCH_UP_CENTS : 0)
    : 0;
  // For a family with catch-up and 6 months: 955,000 × 6 / 12 = 477,500.
  const monthsCents = toCents((yearCents * eligibleMonths) / MONTHS);
  // Employer contributions use up the same limit, and come off after the split by months: 477,500
  // − 100,000 = 377,500. If they exceed it, nothing is left for the user.
  const limitCents = Math.max(0, monthsCents - employerContributionsCents);
  const deductibleCents = Math.min(contributionsCents, limitCents);
  return {
    coverage,
    coverageAssumed: inputs.hsaCoverage === undefined,
    eligibleMonths,
    catchUp,
    contributionsCents,
    employerContributionsCents,
    limitCents,
    deductibleCents,
    excessCents: contributionsCents - deductibleCents,
    configured: limits !== undefined,
  };
}

/** Whether the user has entered what the health insurance of the year cost. */
export function hasHealthPremiums(byYear: TaxAdjustmentsByYear = {}, year: number): boolean {
  // A missing year, a missing amount and 0 all count as no premiums.
  return (byYear[year]?.seHealthPremiumsCents ?? 0) > 0;
}

/** Nothing unless the user paid premiums or contributions in the year. */
export function buildTaxAdjustments(
  year: number,
  netProfitCents: Cents,
  byYear: TaxAdjustmentsByYear = {},
  retirementInputs: RetirementInputs = {},
): TaxAdjustments | undefined {
  const inputs = byYear[year];
  const hasPremiums = hasHealthPremiums(byYear, year);
  const hasContributions = (inputs?.hsaContributionsCents ?? 0) > 0;
  // Months, coverage or employer contributions alone do not make an adjustment. The check on
  // `inputs` also lets the calls below use it without a further test.
  if (!inputs || (!hasPremiums && !hasContributions)) return undefined;

  // A figure of the user's own in `retirementInputs` replaces the given profit, even when it is 0.
  // This has to happen before the insurance limit is worked out.
  const profit = retirementNetProfit(year, netProfitCents, retirementInputs).cents;
  const seHealth = hasPremiums
    ? seHealthAdjustment(year, profit, inputs, retirementInputs)
    : undefined;
  const hsa = hasContributions ? hsaAdjustment(year, inputs) : undefined;
  const totalCents = sumCents([seHealth, hsa].map((each) => each?.deductibleCents ?? 0));
  // Leaves the key out altogether for an adjustment that does not apply, instead of setting it to
  // undefined.
  return { year, ...(seHealth && { seHealth }), ...(hsa && { hsa }), totalCents };
}

export type TaxAdjustmentRow = { line: string; label: string; deductibleCents: Cents };

/** In the order of Schedule 1. */
export function taxAdjustmentRows(adjustments?: TaxAdjustments): TaxAdjustmentRow[] {
  const { hsa, seHealth } = adjustments ?? {};
  // Takes anything with a deductible amount, so both kinds of adjustment fit.
  const row = (line: string, label: string, { deductibleCents }: { deductibleCents: Cents }) => ({
    line,
    label,
    deductibleCents,
  });
  // A row appears even when its deduction is 0, so the user sees that the payment was taken into
  // account.
  return [
    ...(hsa ? [row(ADJUSTMENT_LINES.hsa, 'HSA deduction', hsa)] : []),
    ...(seHealth
      ? [row(ADJUSTMENT_LINES.seHealth, 'Self-employed health insurance', seHealth)]
      : []),
  ];
}

/**
 * Puts insurance before the HSA, the reverse of taxAdjustmentRows. Callers should not pair rows
 * and notes by position.
 */
export function taxAdjustmentNotes(adjustments?: TaxAdjustments): string[] {
  // The year 0 never reaches a text: without adjustments both parts are undefined and the list is
  // empty.
  const { year = 0, seHealth, hsa } = adjustments ?? {};
  return [...(seHealth ? seHealthNotes(year, seHealth) : []), ...(hsa ? hsaNotes(year, hsa) : [])];
}

function seHealthNotes(year: number, adjustment: SeHealthAdjustment): string[] {
  // Looks the limits up again because the adjustment stores whether there were any, but not which
  // year they came from.
  const limitsYear = retirementLimitsFor(year)?.year;
  if (limitsYear === undefined) {
    return [
      `SE health insurance: ${year} SE tax limits are not configured, so no deduction is estimated.`,
    ];
  }
  const deductible = formatCents(adjustment.deductibleCents);
  const premiums = formatCents(adjustment.premiumsCents);
  const limit = formatCents(adjustment.limitCents);
  // Named only when contributions lowered the limit, so the sentence matches the calculation.
  const retirement = adjustment.retirementContributionsCents ? ' and retirement contributions' : '';
  const employerMonths = adjustment.employerPlanEligibleMonths;
  return [
    `Schedule 1 line ${ADJUSTMENT_LINES.seHealth} (SE health insurance): ${deductible} of ${premiums} in premiums, limited to ${limit} of net profit after half the SE tax${retirement}. It does not lower SE tax.`,
    ...(limitsYear !== year
      ? [otherYearNote(String(year), 'SE tax limits', String(limitsYear))]
      : []),
    ...(employerMonths
      ? [
          `Leaves out ${plural(employerMonths, 'month')} you could join an employer-subsidized plan, assuming even monthly premiums.`,
        ]
      : []),
  ];
}

function hsaNotes(year: number, adjustment: HsaAdjustment): string[] {
  // Has to come first: without limits the whole contribution counts as excess, and the last note
  // would wrongly warn of an excise tax.
  if (!adjustment.configured) {
    return [`HSA: ${year} contribution limits are not configured, so no deduction is estimated.`];
  }
  const { eligibleMonths, excessCents } = adjustment;
  const deductible = formatCents(adjustment.deductibleCents);
  const contributed = formatCents(adjustment.contributionsCents);
  // Joins the parts that apply into one phrase, such as "$3,775.00 family limit with the 55+
  // catch-up for 6 eligible months after employer contributions". The order follows the
  // calculation.
  const limit = [
    formatCents(adjustment.limitCents),
    adjustment.coverage === 'family' ? 'family' : 'self-only',
    'limit',
    ...(adjustment.catchUp ? ['with the 55+ catch-up'] : []),
    ...(eligibleMonths < MONTHS ? [`for ${plural(eligibleMonths, 'eligible month')}`] : []),
    ...(adjustment.employerContributionsCents ? ['after employer contributions'] : []),
  ].join(' ');
  return [
    `Schedule 1 line ${ADJUSTMENT_LINES.hsa} (HSA): ${deductible} of ${contributed} contributed, within the ${limit}.`,
    ...(adjustment.coverageAssumed
      ? ['No HSA coverage type entered, so the lower self-only limit is used.']
      : []),
    ...(eligibleMonths < MONTHS
      ? [
          'If you are eligible on December 1 and stay so through all of next year, the whole year’s limit counts: enter 12 months.',
        ]
      : []),
    ...(excessCents
      ? [
          `${formatCents(excessCents)} over the HSA limit is not deductible and may owe a 6% excise tax unless withdrawn in time.`,
        ]
      : []),
  ];
}
