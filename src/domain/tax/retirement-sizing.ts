import { z } from 'zod';
import type { RetirementInputs } from '../records/retirement-inputs';
import { CentsSchema, timesCents, type Cents } from '../values/cents';
import { err, ok, type Result } from '../values/result';
import { otherYearNote } from './other-years';
import { retirementInputsOfYear, type InputsOfYear } from './retirement-inputs-of-year';
import {
  halfSeTaxCents,
  retirementLimitsFor,
  retirementNetProfit,
  type RetirementLimits,
} from './self-employment-tax';

export const RETIREMENT_DISCLAIMER =
  'Educational estimate, not tax, legal or investment advice. It assumes a sole proprietor with no employees, a single Solo 401(k) or SEP-IRA, and Schedule C net from what Velno tracks unless you enter your own. Confirm amounts with your plan provider or a tax professional.';

const amount = CentsSchema.min(0);

/** The most that may go into either of two retirement plans for a year. */
export const retirementSizingSchema = z.object({
  year: z.int(),
  /** The year whose limits were used. */
  limitsYear: z.int(),
  netProfitCents: CentsSchema,
  /** The profit is the user's own figure. */
  netProfitEntered: z.boolean(),
  halfSeTaxCents: amount,
  netSeEarningsCents: amount,
  sepCents: amount,
  solo: z.object({
    employeeCents: amount,
    catchUpCents: amount,
    employerCents: amount,
    totalCents: amount,
  }),
  /** By how much the Solo 401(k) takes more than the SEP-IRA. */
  differenceCents: CentsSchema,
  /** The income tax that either plan puts off; absent without the user's tax rate. */
  taxSaved: z
    .object({ sepCents: CentsSchema, soloCents: CentsSchema, differenceCents: CentsSchema })
    .optional(),
  notes: z.array(z.string()),
});
export type RetirementSizing = z.infer<typeof retirementSizingSchema>;

/** An employer's contribution, of the earnings after half the self-employment tax. */
const EMPLOYER_RATE = 0.2;
/** The share of the capped compensation that a SEP-IRA takes at most. */
const SEP_SHARE_OF_CAP = 0.25;

/** What may come on top for savers of that age at the end of the year. */
export function catchUpLimitCents(age: number | undefined, limits: RetirementLimits): Cents {
  if (age === undefined || age < 50) return 0;
  return age >= 60 && age <= 63 ? limits.superCatchUpCents : limits.catchUpCents;
}

export function sizeRetirementContributions(
  year: number,
  computedProfitCents: Cents,
  inputs: RetirementInputs = {},
): Result<RetirementSizing, 'no_limits'> {
  const limits = retirementLimitsFor(year);
  if (!limits) return err('no_limits');

  const profit = retirementNetProfit(year, computedProfitCents, inputs);
  const own = retirementInputsOfYear(inputs, year);
  const halfTax = halfSeTaxCents(profit.cents, limits, own.w2SocialSecurityWagesCents);
  const earnings = Math.max(0, profit.cents - halfTax);
  const sepCents = Math.min(
    timesCents(earnings, EMPLOYER_RATE),
    timesCents(limits.compensationCapCents, SEP_SHARE_OF_CAP),
    limits.annualAdditionsCents,
  );
  const solo = soloContributions(earnings, sepCents, limits, own);
  const sizing = {
    year,
    limitsYear: limits.year,
    netProfitCents: profit.cents,
    netProfitEntered: profit.entered,
    halfSeTaxCents: halfTax,
    netSeEarningsCents: earnings,
    sepCents,
    solo,
    differenceCents: solo.totalCents - sepCents,
    ...taxSaved(sepCents, solo, own),
  };
  return ok({ ...sizing, notes: sizingNotes(sizing, own) });
}

/**
 * The parts share one purse, in the order of the tax office's worksheet: each takes of the earnings
 * what those before it have left. The employer's part may be no more than half of that.
 */
function soloContributions(
  earningsCents: Cents,
  sepCents: Cents,
  limits: RetirementLimits,
  { otherDeferralsCents = 0, ageAtYearEnd }: InputsOfYear,
): RetirementSizing['solo'] {
  const room = limits.electiveDeferralCents - otherDeferralsCents;
  // What went to another employer's plan beyond the limit was that plan's catch-up.
  const catchUpRoom = catchUpLimitCents(ageAtYearEnd, limits) + Math.min(0, room);
  const employeeCents = smallest(room, earningsCents);
  const employerCents = smallest(
    sepCents,
    limits.annualAdditionsCents - employeeCents,
    Math.floor((earningsCents - employeeCents) / 2),
  );
  const catchUpCents = smallest(catchUpRoom, earningsCents - employerCents - employeeCents);
  const totalCents = employeeCents + employerCents + catchUpCents;
  return { employeeCents, catchUpCents, employerCents, totalCents };
}

function smallest(...amounts: Cents[]): Cents {
  return Math.max(0, Math.min(...amounts));
}

function taxSaved(
  sep: Cents,
  solo: RetirementSizing['solo'],
  { marginalRatePercent, deferralType }: InputsOfYear,
): Pick<RetirementSizing, 'taxSaved'> {
  if (marginalRatePercent === undefined) return {};
  const savedOn = (cents: Cents) => timesCents(cents, marginalRatePercent / 100);
  const sepCents = savedOn(sep);
  const soloCents = savedOn(deferralType === 'roth' ? solo.employerCents : solo.totalCents);
  return { taxSaved: { sepCents, soloCents, differenceCents: soloCents - sepCents } };
}

function sizingNotes(
  { year, limitsYear, netProfitCents, solo }: Omit<RetirementSizing, 'notes'>,
  { otherDeferralsCents, w2SocialSecurityWagesCents, deferralType }: InputsOfYear,
): string[] {
  const notes: [applies: unknown, note: string][] = [
    [limitsYear !== year, otherYearNote(String(year), 'limits', String(limitsYear))],
    [
      netProfitCents <= 0,
      'No Schedule C net profit yet, so there is nothing to contribute from self-employment.',
    ],
    [
      otherDeferralsCents,
      'Deferrals to a W-2 employer plan share the employee limit, so they reduce Solo 401(k) employee room.',
    ],
    [
      w2SocialSecurityWagesCents,
      'W-2 Social Security wages use up part of the Social Security wage base, which lowers SE tax.',
    ],
    [
      solo.catchUpCents,
      'Includes the age catch-up, which only a 401(k) allows; SEP-IRAs have no catch-up.',
    ],
    [
      deferralType === 'roth',
      'Roth employee deferrals do not lower this year’s tax; the estimate counts only the pre-tax employer part.',
    ],
    [true, 'Contributions lower income tax, not self-employment tax.'],
  ];
  return notes.filter(([applies]) => applies).map(([, note]) => note);
}
