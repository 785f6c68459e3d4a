import type { IncomeSummary } from '../billing/income-summary';
import { isWithin, yearOf } from '../dates/calendar-days';
import { timestampToDateKey } from '../dates/local-dates';
import { yearPeriod, type Period } from '../dates/periods';
import { currencyConversion, type CurrencyConversion } from '../money/currency-conversion';
import { sumCents } from '../money/sums';
import { receiptVehicle } from '../receipts/fuel-vehicle';
import type { Allocation } from '../records/allocation';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Receipt } from '../records/receipt';
import { ReceiptCategorySchema, type ReceiptCategory } from '../records/receipt-category';
import type { RetirementInputs } from '../records/retirement-inputs';
import { DEFAULT_TAX_OPTIONS, type TaxSummaryOptions } from '../records/tax-settings';
import type { Trip } from '../records/trip';
import { timesCents, type Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import type { Id } from '../values/id';
import type { Timestamp } from '../values/timestamp';
import { deductibleMeals, type TaxSummaryMeals } from './deductible-meals';
import { irsRatesYear, mileageTotals, type MileageTotals } from './mileage';
import { otherYearNote } from './other-years';
import {
  costsInDollars,
  receiptsOf,
  totalOf,
  unreimbursedCents,
  type Cost,
} from './own-costs';
import { perDiemOfPeriod, type PeriodPerDiem } from './per-diem';
import { netProfitFromTaxSummary } from './self-employment-tax';
import { buildTaxAdjustments, type TaxAdjustments } from './tax-adjustments';

// What a period's work cost, by the lines of Schedule C, the form on which the self-employed report
// their profit.

const LINE_LABELS = {
  '9': 'Car and truck expenses',
  '22': 'Supplies',
  '23': 'Taxes and licenses',
  '24a': 'Travel',
  '24b': 'Deductible meals',
  '27b': 'Other expenses',
} as const;
export type ScheduleCLine = keyof typeof LINE_LABELS;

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

/** The lines in the form's order, each with what is spent on it. */
export const SCHEDULE_C_LINES = (['9', '22', '23', '24a', '24b', '27b'] as const).map((line) => ({
  line,
  label: LINE_LABELS[line],
  categories: ReceiptCategorySchema.options.filter((each) => CATEGORY_LINES[each] === line),
}));

export type TaxSummaryLine = {
  line: ScheduleCLine;
  label: string;
  receipts: number;
  grossCents: Cents;
  deductibleCents: Cents;
};

export type TaxSummary = CurrencyConversion & {
  period: Period;
  /** In the form's order, without those that come to nothing. */
  lines: TaxSummaryLine[];
  mileage: MileageTotals;
  meals: TaxSummaryMeals;
  /** Fuel for the user's own car on days with a trip, which the mileage rate covers. */
  excludedFuel: { receipts: number; cents: Cents; receiptIds: Id[] };
  /** Fuel of such days that counts because it was for a rental car. */
  rentalFuelReceiptIds: Id[];
  /** Says which rates of another year counted, for want of newer ones. */
  rateNotes: string[];
  totalCents: Cents;
  /** How many are on the lines. */
  receipts: number;
  unreimbursedReceipts: number;
  partlyReimbursedReceipts: number;
  income?: IncomeSummary;
  generatedAt: Timestamp;
  /** Only for a whole calendar year. */
  adjustments?: TaxAdjustments;
};

export type TaxRecords = {
  receipts: readonly Receipt[];
  allocations?: readonly Allocation[];
  trips: readonly Trip[];
  assignments: readonly Assignment[];
  hospitals: readonly Hospital[];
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
  const { allocations = [], assignments, hospitals, income } = records;
  const inPeriod = ({ date }: { date: DateKey }) => isWithin(date, period.from, period.to);
  const receipts = records.receipts.filter(inPeriod);
  const trips = records.trips.filter(inPeriod);
  const today = timestampToDateKey(generatedAt);
  const perDiem = perDiemOfPeriod(period, today, assignments, hospitals);

  const carried = (receipt: Receipt) => unreimbursedCents(receipt, allocations);
  const { costs, withoutRate } = costsInDollars(receipts, carried, options);
  const mileage = mileageTotals(trips);
  const fuel = fuelOnTripDays(costs, trips);
  const { meals, covered, paidBack } = deductibleMeals(
    receipts,
    costs,
    allocations,
    perDiem,
    options,
  );

  const usesPerDiem = options.mealMethod === 'per_diem';
  const leftOut = new Set([...fuel.personal, ...(usesPerDiem ? covered : [])]);
  const counted = costs.filter((cost) => !leftOut.has(cost));
  const lines = scheduleCLines(counted, meals.share, {
    '9': mileage.deductionCents,
    ...(usesPerDiem && { '24b': meals.perDiemCents }),
  });
  const totalCents = sumCents(lines.map(({ deductibleCents }) => deductibleCents));
  const needingRates = [
    ...receiptsOf(counted),
    ...withoutRate,
    // What was paid back for meals matters only where the allowance is deducted.
    ...(usesPerDiem ? [...receiptsOf(paidBack.costs), ...paidBack.withoutRate] : []),
  ];
  const adjustments = adjustmentsOf(period, { totalCents, income }, records, options);

  return {
    period,
    lines,
    mileage,
    meals,
    excludedFuel: {
      receipts: fuel.personal.length,
      cents: totalOf(fuel.personal),
      receiptIds: receiptsOf(fuel.personal).map(({ id }) => id),
    },
    rentalFuelReceiptIds: receiptsOf(fuel.rental).map(({ id }) => id),
    rateNotes: rateNotes(trips, perDiem),
    ...currencyConversion(needingRates, options),
    totalCents,
    ...receiptCounts(counted),
    ...(income && { income }),
    generatedAt,
    ...(adjustments && { adjustments }),
  };
}

/** Allowances and adjustments deduct something without any receipt or trip. */
export function isTaxSummaryEmpty({ lines, adjustments }: TaxSummary): boolean {
  return lines.length === 0 && !adjustments;
}

function fuelOnTripDays(costs: readonly Cost[], trips: readonly Trip[]) {
  const tripDays = new Set(trips.map(({ date }) => date));
  const fuel = costs.filter(
    ({ receipt }) => receipt.category === 'fuel' && tripDays.has(receipt.date),
  );
  const isRental = ({ receipt }: Cost) => receiptVehicle(receipt) === 'rental';
  return { rental: fuel.filter(isRental), personal: fuel.filter((cost) => !isRental(cost)) };
}

function receiptCounts(counted: readonly Cost[]) {
  const reimbursable = counted.filter(({ receipt }) => receipt.classification === 'reimbursable');
  const split = reimbursable.filter(({ receipt, ownCents }) => ownCents !== receipt.amountCents);
  return {
    receipts: counted.length,
    unreimbursedReceipts: reimbursable.length,
    partlyReimbursedReceipts: split.length,
  };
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

function rateNotes(trips: readonly Trip[], { otherYears }: PeriodPerDiem): string[] {
  const mileage = trips
    .map(({ date }) => ({ year: yearOf(date), usedYear: irsRatesYear(date) }))
    .filter(({ year, usedYear }) => year !== usedYear)
    .map(({ year, usedYear }) => otherYearNote(String(year), 'mileage rates', String(usedYear)));
  const perDiem = otherYears.map(({ fiscalYear, usedYear }) =>
    otherYearNote(`FY${fiscalYear}`, 'per diem rates', `FY${usedYear}`),
  );
  return [...new Set([...mileage, ...perDiem])];
}
