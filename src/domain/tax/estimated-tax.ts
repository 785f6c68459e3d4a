/*
 * Plans a year's four federal tax payments. The profit gives the self-employment tax, and last
 * year's figures choose the safe-harbor rule; a percentage of last year's tax, or of this year's
 * when last year's is not given, becomes the annual target. That target is split into quarters and
 * paired with due dates moved to working days. Notes are written last, from the finished figures,
 * and say which rule and limits were used and what is left out.
 */
import { z } from 'zod';
import { addDays, isWithin } from '../dates/calendar-days';
import { weekdayOf } from '../dates/weeks-and-months';
import { splitEvenly } from '../money/apportion-cents';
import { formatCents } from '../money/format-cents';
import { NOT_TAX_ADVICE } from '../printing/disclaimers';
import { retirementInputsSchema } from '../records/retirement-inputs';
import { TaxAdjustmentsByYearSchema } from '../records/tax-adjustments';
import { CentsSchema, type Cents } from '../values/cents';
import { DateKeySchema, type DateKey } from '../values/date-key';
import { otherYearNote } from './other-years';
import { retirementInputsOfYear } from './retirement-inputs-of-year';
import { retirementLimitsFor, retirementNetProfit, seTaxCents } from './self-employment-tax';
import { buildTaxAdjustments } from './tax-adjustments';

// Who is self-employed pays federal tax in four instalments. Paying as much as a safe-harbor rule
// asks for avoids a penalty, whatever the tax turns out to be.

const amount = CentsSchema.min(0);

/** Last year's figures, from the tax return. */
export const PriorYearTaxSchema = z.object({
  totalTaxCents: amount,
  /** The adjusted gross income. */
  agiCents: CentsSchema.optional(),
});
export type PriorYearTax = z.infer<typeof PriorYearTaxSchema>;

/** The safe-harbor rule of a plan: a share of last year's tax, or of what this year's may be. */
export const safeHarborBasisSchema = z.enum([
  'prior_year_100',
  'prior_year_110',
  'current_year_90',
]);
export type SafeHarborBasis = z.infer<typeof safeHarborBasisSchema>;

export const estimatedTaxInstallmentSchema = z.object({
  quarter: z.int().min(1).max(4),
  dueDate: DateKeySchema,
  amountCents: amount,
});
export type EstimatedTaxInstallment = z.infer<typeof estimatedTaxInstallmentSchema>;

/**
 * Leaving out priorYear changes the rule: the plan then goes by 90% of this year's projected tax.
 */
export const estimatedTaxInputsSchema = z.object({
  year: z.int(),
  projectedNetProfitCents: CentsSchema,
  retirementInputs: retirementInputsSchema.optional(),
  adjustments: TaxAdjustmentsByYearSchema.optional(),
  priorYear: PriorYearTaxSchema.optional(),
});
export type EstimatedTaxInputs = z.infer<typeof estimatedTaxInputsSchema>;

/** What to pay when, and what the figures leave out. */
export const estimatedTaxPlanSchema = z.object({
  year: z.int(),
  netProfitCents: CentsSchema,
  /** The profit is the user's own figure. */
  netProfitEntered: z.boolean(),
  seTaxCents: amount,
  seTaxConfigured: z.boolean(),
  /** The app knows no brackets. */
  incomeTaxConfigured: z.literal(false),
  projectedTaxCents: amount,
  basis: safeHarborBasisSchema,
  annualTargetCents: amount,
  installments: z.array(estimatedTaxInstallmentSchema).length(4),
  notes: z.array(z.string()),
});
export type EstimatedTaxPlan = z.infer<typeof estimatedTaxPlanSchema>;

/**
 * Whole percents, so that cents times percent stays a whole number until the division: 2,000,100
 * at 110 gives 220,011,000, then 2,200,110. The notes print the same numbers.
 */
const PERCENT: Readonly<Record<SafeHarborBasis, number>> = {
  prior_year_100: 100,
  prior_year_110: 110,
  current_year_90: 90,
};

/** Who earned more last year pays 110% of its tax. */
const HIGHER_INCOME_CENTS = 15_000_000;
/**
 * Used only in the text of a note. The rule itself is chosen by the limit above, as the filing
 * status isn't known.
 */
const HIGHER_INCOME_SEPARATELY_CENTS = 7_500_000;
/** Who owes less need not pay ahead. */
const LEAST_OWED_CENTS = 100_000;

/** The date itself, or the first day after it that is neither at a weekend nor a holiday. */
export function nextBusinessDay(date: DateKey): DateKey {
  // Weekdays count from 0 for Sunday to 6 for Saturday, so both ends of the week leave no
  // remainder.
  const isOff = weekdayOf(date) % 6 === 0 || isTaxHoliday(date);
  // The next day is checked afresh, since a weekend can run into a holiday: Saturday, April 15,
  // 2028 moves past Sunday and the Monday off to the 18th.
  return isOff ? nextBusinessDay(addDays(date, 1)) : date;
}

/** The two holidays that a due date can meet: one in January and, in Washington, one in April. */
function isTaxHoliday(date: DateKey): boolean {
  // The year of the date itself, not the tax year: the fourth payment falls in the January after
  // it and needs that year's holidays.
  const year = date.slice(0, 4);
  // The holiday is the third Monday of January, which is the one Monday from the 15th to the 21st.
  const isMartinLutherKingDay =
    weekdayOf(date) === 1 && isWithin(date, `${year}-01-15`, `${year}-01-21`);
  const emancipationDay = `${year}-04-16`;
  // At a weekend, the weekday beside it is off.
  const daysMoved = { 6: -1, 0: 1 }[weekdayOf(emancipationDay)] ?? 0;
  // In 2022, April 16 is a Saturday, so the day off is the 15th, and the payment moves over the
  // weekend to the 18th.
  return isMartinLutherKingDay || date === addDays(emancipationDay, daysMoved);
}

export function estimatedTaxDueDates(year: number): { quarter: number; dueDate: DateKey }[] {
  // The periods are not of equal length, and the last payment is due in the following year.
  const dates = [`${year}-04-15`, `${year}-06-15`, `${year}-09-15`, `${year + 1}-01-15`];
  return dates.map((date, i) => ({ quarter: i + 1, dueDate: nextBusinessDay(date) }));
}

/**
 * The larger parts come first, and the order matters: the plan pairs each part with a due date by
 * its position.
 */
export function splitIntoQuarters(cents: Cents): Cents[] {
  return splitEvenly(cents, 4);
}

export function estimateQuarterlyTax(inputs: EstimatedTaxInputs): EstimatedTaxPlan {
  const { year, projectedNetProfitCents, retirementInputs = {}, adjustments, priorYear } = inputs;
  // A profit that the user entered for the year takes the place of the projected one; `entered`
  // tells the notes which it was.
  const profit = retirementNetProfit(year, projectedNetProfitCents, retirementInputs);
  // These may be the limits of another year, as 2026's are for 2027, or undefined, as for 2024.
  const limits = retirementLimitsFor(year);
  const { w2SocialSecurityWagesCents: w2WagesCents = 0 } = retirementInputsOfYear(
    retirementInputs,
    year,
  );
  // Without limits the tax is 0, so seTaxConfigured has to tell this apart from a tax that really
  // comes to nothing.
  const seTax = limits ? seTaxCents(profit.cents, limits, w2WagesCents) : 0;
  const basis = safeHarborBasis(priorYear);
  // Only a missing prior year falls back to this year's tax; a prior tax of 0 is kept and makes
  // the target 0. The inputs aren't parsed here, so a negative figure is raised to 0.
  const baseCents = Math.max(0, priorYear?.totalTaxCents ?? seTax);
  // Multiplied first: 1.1 times a round amount is a hair more than it, and would cost a cent.
  const annualTargetCents = Math.ceil((baseCents * PERCENT[basis]) / 100);
  const quarters = splitIntoQuarters(annualTargetCents);
  // Needed for a note only: adjustments change neither the tax nor the target.
  const adjusted = buildTaxAdjustments(
    year,
    projectedNetProfitCents,
    adjustments,
    retirementInputs,
  );
  // Complete but for the notes, whose helpers read its figures.
  const plan = {
    year,
    netProfitCents: profit.cents,
    netProfitEntered: profit.entered,
    seTaxCents: seTax,
    seTaxConfigured: limits !== undefined,
    incomeTaxConfigured: false as const,
    projectedTaxCents: seTax,
    basis,
    annualTargetCents,
    installments: estimatedTaxDueDates(year).map((due, i) => ({
      ...due,
      amountCents: quarters[i]!,
    })),
  };
  // The order is part of the result: the safe-harbor note comes first, and the tests find notes by
  // position.
  const notes = [
    safeHarborNote(plan, priorYear),
    'Federal income tax: brackets and the standard deduction are not configured, so this year’s projection covers self-employment tax only and understates what you will owe.',
    ...seTaxNotes(plan, w2WagesCents),
    'Withholding from W-2 pay counts toward these payments but is not configured; subtract it from the amounts yourself.',
    ...(adjusted?.totalCents
      ? [
          `Adjustments to income of ${formatCents(adjusted.totalCents)} lower income tax, not SE tax, so they do not change this estimate yet.`,
        ]
      : []),
    ...(priorYear ? priorYearNotes(priorYear) : []),
    `No estimated payments are required if you expect to owe less than ${formatCents(LEAST_OWED_CENTS)} after withholding and credits.`,
    'Due dates move past weekends and holidays.',
    NOT_TAX_ADVICE,
  ];
  return { ...plan, notes };
}

function safeHarborBasis(priorYear?: PriorYearTax): SafeHarborBasis {
  if (!priorYear) return 'current_year_90';
  const { agiCents } = priorYear;
  // An unknown AGI counts as high, which asks for the larger payment rather than risk too small a
  // one. The limit itself is not above the limit, so exactly $150,000.00 stays at 100%.
  const isHigherIncome = agiCents === undefined || agiCents > HIGHER_INCOME_CENTS;
  return isHigherIncome ? 'prior_year_110' : 'prior_year_100';
}

type Plan = Omit<EstimatedTaxPlan, 'notes'>;

/**
 * The wording follows the basis that safeHarborBasis chose. Without a prior year it quotes this
 * year's tax, otherwise last year's.
 */
function safeHarborNote(plan: Plan, priorYear?: PriorYearTax): string {
  const target = `${formatCents(plan.annualTargetCents)} for the year`;
  const percent = `Safe harbor: ${PERCENT[plan.basis]}%`;
  if (!priorYear) {
    return `${percent} of this year's projected ${formatCents(plan.seTaxCents)} tax, ${target}. Enter last year's total tax to use the prior-year safe harbor instead.`;
  }
  const rule = `${percent} of last year's ${formatCents(priorYear.totalTaxCents)} tax, ${target}`;
  if (plan.basis === 'prior_year_100') {
    return `${rule}. Paying this on time avoids the underpayment penalty even if you owe more at filing.`;
  }
  // The 110% rule has two causes, and the note names the one that applied: no AGI entered, or one
  // above the limit.
  return priorYear.agiCents === undefined
    ? `${rule}. Last year's AGI is not entered, so the higher-income 110% rule is assumed.`
    : `${rule}, because last year's AGI was over ${formatCents(HIGHER_INCOME_CENTS)}.`;
}

function seTaxNotes({ year, ...plan }: Plan, w2WagesCents: Cents): string[] {
  // Looked up again because the plan keeps only whether there were limits, not which year they
  // belong to.
  const limitsYear = retirementLimitsFor(year)?.year;
  const profit = `${formatCents(plan.netProfitCents)} Schedule C net`;
  const entered = plan.netProfitEntered ? ' (your entered figure)' : '';
  // For 2027 this gives the tax and a note that 2026 limits were used; for 2024 only the note that
  // no tax is estimated. Wages of 0 add nothing.
  return [
    limitsYear === undefined
      ? `Self-employment tax: ${year} SE tax limits are not configured, so no SE tax is estimated.`
      : `Self-employment tax on ${profit}${entered}: ${formatCents(plan.seTaxCents)}. The 0.9% Additional Medicare Tax is not configured.`,
    ...(limitsYear !== undefined && limitsYear !== year
      ? [otherYearNote(String(year), 'SE tax limits', String(limitsYear))]
      : []),
    ...(w2WagesCents
      ? [
          `W-2 Social Security wages of ${formatCents(w2WagesCents)} use up part of the wage base, which lowers SE tax.`,
        ]
      : []),
  ];
}

/**
 * Called only when last year's figures are given. The zero-tax note needs an entered 0, so a
 * missing prior year doesn't bring it up.
 */
function priorYearNotes({ totalTaxCents }: PriorYearTax): string[] {
  return [
    `Filing status is not configured; if you file married filing separately, the 110% rule starts at ${formatCents(HIGHER_INCOME_SEPARATELY_CENTS)} AGI.`,
    ...(totalTaxCents === 0
      ? [
          'Last year’s tax was zero; if that was a full 12-month tax year, no estimated payments are required.',
        ]
      : []),
  ];
}
