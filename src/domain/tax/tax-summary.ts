import type { IncomeSummary } from '../billing/income-summary';
import { isWithin } from '../dates/calendar-days';
import { timestampToDateKey } from '../dates/local-dates';
import { yearPeriod, type Period } from '../dates/periods';
import { currencyConversion, type CurrencyConversion } from '../money/currency-conversion';
import { toUsd } from '../money/exchange-rates';
import type { RateBook } from '../money/rate-book';
import { sumCents } from '../money/sums';
import { receiptVehicle } from '../receipts/fuel-vehicle';
import type { Allocation } from '../records/allocation';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Receipt } from '../records/receipt';
import { ReceiptCategorySchema, type ReceiptCategory } from '../records/receipt-category';
import type { RetirementInputs } from '../records/retirement-inputs';
import {
  DEFAULT_TAX_OPTIONS,
  type MealMethod,
  type TaxSummaryOptions,
} from '../records/tax-settings';
import type { Trip } from '../records/trip';
import { mealDeductibleShare, unreimbursedCents } from '../reports/own-costs';
import { yearOf } from '../reports/report-years';
import { timesCents, type Cents } from '../values/cents';
import { clamp } from '../values/clamp';
import type { DateKey } from '../values/date-key';
import type { Id } from '../values/id';
import type { Timestamp } from '../values/timestamp';
import { irsRatesYear, mileageTotals, type MileageTotals } from './mileage';
import { otherYearNote } from './other-years';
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

/** How meals count, and what they would come to the other way. */
export type TaxSummaryMeals = {
  method: MealMethod;
  /** The part that may be deducted. */
  share: number;
  receipts: number;
  receiptCents: Cents;
  /** Those of days for which there is an allowance. */
  perDiemCoveredReceipts: number;
  perDiemCoveredCents: Cents;
  perDiemDays: number;
  perDiemAssignments: number;
  /** What was paid back for meals of those days; it takes the place of as much allowance. */
  perDiemReimbursedCents: Cents;
  /** What is left of the allowance. */
  perDiemCents: Cents;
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

/** A receipt with what counts of it, in its own currency and in US dollars. */
type Cost = { receipt: Receipt; ownCents: Cents; cents: Cents };

/** Those of which there is something to count, and those that would need a rate for it. */
type Costs = { costs: Cost[]; withoutRate: Receipt[] };

export function buildTaxSummary(
  period: Period,
  records: TaxRecords,
  generatedAt: Timestamp,
  options: TaxSummaryOptions = DEFAULT_TAX_OPTIONS,
): TaxSummary {
  const { allocations = [], assignments, hospitals, income, retirementInputs } = records;
  const inPeriod = ({ date }: { date: DateKey }) => isWithin(date, period.from, period.to);
  const receipts = records.receipts.filter(inPeriod);
  const trips = records.trips.filter(inPeriod);
  const today = timestampToDateKey(generatedAt);
  const perDiem = perDiemOfPeriod(period, today, assignments, hospitals);

  const carried = (receipt: Receipt) => unreimbursedCents(receipt, allocations);
  const { costs, withoutRate } = costsInDollars(receipts, carried, options);
  const mileage = mileageTotals(trips);
  const fuel = fuelOnTripDays(costs, trips);
  const coveredMeals = costs.filter(({ receipt }) => isCoveredMeal(receipt, perDiem));
  const paidBackMeals = costsInDollars(
    receipts.filter(
      (each) => each.classification === 'reimbursable' && isCoveredMeal(each, perDiem),
    ),
    (receipt) => receipt.amountCents - carried(receipt),
    options,
  );
  const meals = mealsSummary(costs, coveredMeals, paidBackMeals.costs, perDiem, options);

  const usesPerDiem = options.mealMethod === 'per_diem';
  const leftOut = new Set([...fuel.personal, ...(usesPerDiem ? coveredMeals : [])]);
  const counted = costs.filter((cost) => !leftOut.has(cost));
  const lines = scheduleCLines(counted, meals, {
    '9': mileage.deductionCents,
    ...(usesPerDiem && { '24b': meals.perDiemCents }),
  });
  const totalCents = sumCents(lines.map(({ deductibleCents }) => deductibleCents));
  const reimbursable = counted.filter(({ receipt }) => receipt.classification === 'reimbursable');
  const split = reimbursable.filter(({ receipt, ownCents }) => ownCents !== receipt.amountCents);
  const needingRates = [
    ...receiptsOf(counted),
    ...withoutRate,
    // What was paid back for meals matters only where the allowance is deducted.
    ...(usesPerDiem ? [...receiptsOf(paidBackMeals.costs), ...paidBackMeals.withoutRate] : []),
  ];
  const netProfitCents = netProfitFromTaxSummary({ totalCents, income });
  const adjustments = isWholeYear(period)
    ? buildTaxAdjustments(
        yearOf(period.from),
        netProfitCents,
        options.adjustments,
        retirementInputs,
      )
    : undefined;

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
    receipts: counted.length,
    unreimbursedReceipts: reimbursable.length,
    partlyReimbursedReceipts: split.length,
    ...(income && { income }),
    generatedAt,
    ...(adjustments && { adjustments }),
  };
}

function isWholeYear({ from, to }: Period): boolean {
  const year = yearPeriod(yearOf(from));
  return from === year.from && to === year.to;
}

function totalOf(costs: readonly Cost[]): Cents {
  return sumCents(costs.map(({ cents }) => cents));
}

function receiptsOf(costs: readonly Cost[]): Receipt[] {
  return costs.map(({ receipt }) => receipt);
}

function costsInDollars(
  receipts: readonly Receipt[],
  centsOf: (receipt: Receipt) => Cents,
  rates: RateBook,
): Costs {
  const costs: Cost[] = [];
  const withoutRate: Receipt[] = [];
  for (const receipt of receipts) {
    const ownCents = centsOf(receipt);
    if (ownCents === 0) continue;
    const amount = toUsd(receipt, ownCents, rates);
    if (!amount.ok) withoutRate.push(receipt);
    else if (amount.cents !== 0) costs.push({ receipt, ownCents, cents: amount.cents });
  }
  return { costs, withoutRate };
}

function fuelOnTripDays(costs: readonly Cost[], trips: readonly Trip[]) {
  const tripDays = new Set(trips.map(({ date }) => date));
  const fuel = costs.filter(
    ({ receipt }) => receipt.category === 'fuel' && tripDays.has(receipt.date),
  );
  const isRental = ({ receipt }: Cost) => receiptVehicle(receipt) === 'rental';
  return { rental: fuel.filter(isRental), personal: fuel.filter((cost) => !isRental(cost)) };
}

function isCoveredMeal({ category, date }: Receipt, { stretches }: PeriodPerDiem): boolean {
  return category === 'meals' && stretches.some(({ from, to }) => isWithin(date, from, to));
}

function mealsSummary(
  costs: readonly Cost[],
  covered: readonly Cost[],
  paidBack: readonly Cost[],
  { days, assignments, totalCents }: PeriodPerDiem,
  options: TaxSummaryOptions,
): TaxSummaryMeals {
  const meals = costs.filter(({ receipt }) => receipt.category === 'meals');
  const reimbursedCents = clamp(totalOf(paidBack), 0, totalCents);
  return {
    method: options.mealMethod,
    share: mealDeductibleShare(options),
    receipts: meals.length,
    receiptCents: totalOf(meals),
    perDiemCoveredReceipts: covered.length,
    perDiemCoveredCents: totalOf(covered),
    perDiemDays: days,
    perDiemAssignments: assignments,
    perDiemReimbursedCents: reimbursedCents,
    perDiemCents: totalCents - reimbursedCents,
  };
}

function scheduleCLines(
  costs: readonly Cost[],
  { share }: TaxSummaryMeals,
  withoutReceipts: Partial<Record<ScheduleCLine, Cents>>,
): TaxSummaryLine[] {
  return SCHEDULE_C_LINES.map(({ line, label }) => {
    const own = costs.filter(({ receipt }) => CATEGORY_LINES[receipt.category] === line);
    const grossCents = totalOf(own) + (withoutReceipts[line] ?? 0);
    const isMeals = line === '24b';
    return {
      line,
      label: isMeals ? `${label} (${Math.round(share * 100)}%)` : label,
      receipts: own.length,
      grossCents,
      deductibleCents: isMeals ? timesCents(grossCents, share) : grossCents,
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
