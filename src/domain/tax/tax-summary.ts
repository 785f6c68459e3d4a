import type { IncomeSummary } from '../billing/income-summary';
import { isWithin, yearOf } from '../dates/calendar-days';
import { timestampToDateKey } from '../dates/local-dates';
import { yearPeriod, type Period } from '../dates/periods';
import type { CurrencyConversion } from '../money/currency-conversion';
import { sumCents } from '../money/sums';
import { isPersonalByRule } from '../receipts/classification';
import type { Allocation } from '../records/allocation';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Receipt } from '../records/receipt';
import { ReceiptCategorySchema, type ReceiptCategory } from '../records/receipt-category';
import type { RetirementInputs } from '../records/retirement-inputs';
import { DEFAULT_TAX_OPTIONS, type TaxHome, type TaxSummaryOptions } from '../records/tax-settings';
import type { Trip } from '../records/trip';
import { isHealthInsurer } from '../recurring/common-costs';
import { timesCents, type Cents } from '../values/cents';
import { clamp } from '../values/clamp';
import type { DateKey } from '../values/date-key';
import type { Timestamp } from '../values/timestamp';
import { assignmentsNotAtHome } from './away-from-tax-home';
import { deductibleMeals, mealMethodIn, type TaxSummaryMeals } from './deductible-meals';
import { fuelBesideMileage, type TaxSummaryFuel } from './fuel-beside-mileage';
import { mileageTotals, type MileageTotals } from './mileage';
import { otherYearNote } from './other-years';
import { conversionOf, costsInDollars, totalOf, unreimbursedCents, type Cost } from './own-costs';
import { assignmentsWithPerDiem, perDiemOfPeriod, type PeriodPerDiem } from './per-diem';
import { netProfitFromTaxSummary } from './self-employment-tax';
import { buildTaxAdjustments, type TaxAdjustments } from './tax-adjustments';

// What a period's work cost, by the lines of Schedule C, the form on which the self-employed report
// their profit.

/** In the form's order. */
const LINES = [
  ['9', 'Car and truck expenses'],
  ['22', 'Supplies'],
  ['23', 'Taxes and licenses'],
  ['24a', 'Travel'],
  ['24b', 'Deductible meals'],
  ['27b', 'Other expenses'],
] as const;
export type ScheduleCLine = (typeof LINES)[number][0];

const CATEGORY_LINES: Readonly<Record<ReceiptCategory, ScheduleCLine>> = {
  parking: '9',
  supplies: '22',
  licensing: '23',
  lodging: '24a',
  airfare: '24a',
  ground: '24a',
  rental_car: '24a',
  fuel: '24a',
  meals: '24b',
  other: '27b',
};

/** The lines, each with what is spent on it. */
export const SCHEDULE_C_LINES = LINES.map(([line, label]) => ({
  line,
  label,
  categories: ReceiptCategorySchema.options.filter((each) => CATEGORY_LINES[each] === line),
}));

export type TaxSummaryLine = {
  line: ScheduleCLine;
  label: string;
  receipts: number;
  grossCents: Cents;
  deductibleCents: Cents;
};

export type TaxSummary = CurrencyConversion &
  TaxSummaryFuel & {
    period: Period;
    /** In the form's order, without those that come to nothing. */
    lines: TaxSummaryLine[];
    mileage: MileageTotals;
    /** What of the mileage was paid back already, for fuel of the user's own car. */
    mileageReimbursedCents: Cents;
    meals: TaxSummaryMeals;
    /** How many assignments have per diem on that isn't deducted, as they are at the tax home. */
    perDiemAssignmentsAtHome: number;
    /** Says which rates of another year counted, for want of newer ones. */
    rateNotes: string[];
    totalCents: Cents;
    /** How many are on the lines. */
    receipts: number;
    unreimbursedReceipts: number;
    partlyReimbursedReceipts: number;
    /** What the rules take for private, and the user may have paid for work. */
    personalByRule: { receipts: number; cents: Cents };
    income?: IncomeSummary;
    generatedAt: Timestamp;
    /** Only for a whole calendar year. */
    adjustments?: TaxAdjustments;
  };

export type TaxRecords = {
  receipts: readonly Receipt[];
  allocations?: readonly Allocation[];
  /** All of them: a trip of another quarter tells how the year's fuel counts. */
  trips: readonly Trip[];
  assignments: readonly Assignment[];
  hospitals: readonly Hospital[];
  taxHome?: TaxHome;
  /** Of the same period. */
  income?: IncomeSummary;
  retirementInputs?: RetirementInputs;
};

export function buildTaxSummary(
  period: Period,
  records: TaxRecords,
  generatedAt: Timestamp,
  options: TaxSummaryOptions = DEFAULT_TAX_OPTIONS,
): TaxSummary {
  const { allocations = [], assignments, hospitals, taxHome, income } = records;
  const inPeriod = ({ date }: { date: DateKey }) => isWithin(date, period.from, period.to);
  const receipts = records.receipts.filter(inPeriod);
  const trips = records.trips.filter(inPeriod);
  const today = timestampToDateKey(generatedAt);
  // Sorted out first: a long job at home must not take the days of a week away within it.
  const away = assignmentsNotAtHome(assignments, hospitals, taxHome);
  const perDiem = perDiemOfPeriod(period, today, away, hospitals);

  const carried = (receipt: Receipt) => unreimbursedCents(receipt, allocations);
  const { costs, withoutRate } = costsInDollars(receipts, carried, options);
  const mileage = mileageTotals(trips);
  const { fuel, ...ownFuel } = fuelBesideMileage(
    receipts,
    costs,
    allocations,
    records.trips,
    options,
  );
  const fuelPaidBackCents = totalOf(ownFuel.paidBack.costs);
  const mileageReimbursedCents = clamp(fuelPaidBackCents, 0, mileage.deductionCents);
  const mealMethod = mealMethodIn(options, yearOf(period.to));
  const { meals, ...allowance } = deductibleMeals(receipts, costs, allocations, perDiem, {
    ...options,
    mealMethod,
  });

  const usesPerDiem = mealMethod === 'per_diem';
  const leftOut = new Set([...ownFuel.covered, ...(usesPerDiem ? allowance.covered : [])]);
  const counted = costs.filter((cost) => !leftOut.has(cost));
  const lines = scheduleCLines(counted, meals.share, {
    '9': mileage.deductionCents - mileageReimbursedCents,
    ...(usesPerDiem && { '24b': meals.perDiemCents }),
  });
  const totalCents = sumCents(lines.map(({ deductibleCents }) => deductibleCents));
  const converted = [
    { costs: counted, withoutRate },
    // What was paid back matters only where it lowers something.
    ...(usesPerDiem ? [allowance.paidBack] : []),
    ...(mileage.trips > 0 ? [ownFuel.paidBack] : []),
  ];
  const adjustments = adjustmentsOf(period, { totalCents, income }, records, options);

  return {
    period,
    lines,
    mileage,
    mileageReimbursedCents,
    meals,
    perDiemAssignmentsAtHome:
      assignmentsWithPerDiem(period, assignments).length - perDiem.assignments,
    ...fuel,
    rateNotes: [...mileage.rateNotes, ...perDiemRateNotes(perDiem)],
    ...conversionOf(converted, options),
    totalCents,
    ...receiptCounts(counted),
    personalByRule: personalByRule(receipts, options),
    ...(income && { income }),
    generatedAt,
    ...(adjustments && { adjustments }),
  };
}

/** Allowances and adjustments deduct something without any receipt or trip. */
export function isTaxSummaryEmpty({ lines, adjustments }: TaxSummary): boolean {
  return lines.length === 0 && !adjustments;
}

function receiptCounts(counted: readonly Cost[]) {
  const reimbursable = counted.filter(({ receipt }) => receipt.classification === 'reimbursable');
  const split = counted.filter(({ receipt, ownCents }) => ownCents !== receipt.amountCents);
  return {
    receipts: counted.length,
    unreimbursedReceipts: reimbursable.length,
    partlyReimbursedReceipts: split.length,
  };
}

function personalByRule(receipts: readonly Receipt[], options: TaxSummaryOptions) {
  // The premiums are entered in the summary itself.
  const personal = receipts.filter(
    (receipt) => isPersonalByRule(receipt) && !isHealthInsurer(receipt.merchant),
  );
  const { costs } = costsInDollars(personal, ({ amountCents }) => amountCents, options);
  return { receipts: costs.length, cents: totalOf(costs) };
}

function adjustmentsOf(
  { from, to }: Period,
  summary: Pick<TaxSummary, 'totalCents' | 'income'>,
  { retirementInputs }: TaxRecords,
  { adjustments }: TaxSummaryOptions,
): TaxAdjustments | undefined {
  const year = yearOf(from);
  const whole = yearPeriod(year);
  if (from !== whole.from || to !== whole.to) return undefined;
  const netProfitCents = netProfitFromTaxSummary(summary);
  return buildTaxAdjustments(year, netProfitCents, adjustments, retirementInputs);
}

function scheduleCLines(
  costs: readonly Cost[],
  mealShare: number,
  withoutReceipts: Partial<Record<ScheduleCLine, Cents>>,
): TaxSummaryLine[] {
  return SCHEDULE_C_LINES.map(({ line, label }) => {
    const own = costs.filter(({ receipt }) => CATEGORY_LINES[receipt.category] === line);
    const grossCents = totalOf(own) + (withoutReceipts[line] ?? 0);
    const isMeals = line === '24b';
    return {
      line,
      label: isMeals ? `${label} (${Math.round(mealShare * 100)}%)` : label,
      receipts: own.length,
      grossCents,
      deductibleCents: isMeals ? timesCents(grossCents, mealShare) : grossCents,
    };
  }).filter(({ grossCents }) => grossCents !== 0);
}

function perDiemRateNotes({ otherYears }: PeriodPerDiem): string[] {
  const notes = otherYears.map(({ fiscalYear, usedYear }) =>
    otherYearNote(`FY${fiscalYear}`, 'per diem rates', `FY${usedYear}`),
  );
  return [...new Set(notes)];
}
