import { isWithin } from '../dates/calendar-days';
import type { Allocation } from '../records/allocation';
import type { Receipt } from '../records/receipt';
import type { MealMethod, TaxSummaryOptions } from '../records/tax-settings';
import type { Cents } from '../values/cents';
import { clamp } from '../values/clamp';
import { paidBackInDollars, totalOf, type Cost, type Costs } from './own-costs';
import type { PeriodPerDiem } from './per-diem';

// Meals are deducted by their receipts, or by an allowance for each day of an assignment that has
// one. On the other days their receipts count either way.

/** The part of meal costs that may be deducted. */
export function mealDeductibleShare({
  dotHoursOfService,
}: Pick<TaxSummaryOptions, 'dotHoursOfService'>): number {
  return dotHoursOfService ? 0.8 : 0.5;
}

/** How the meals of a year are deducted. */
export function mealMethodIn(
  { mealMethod, mealMethodByYear = {} }: TaxSummaryOptions,
  year: number,
): MealMethod {
  const chosen = Object.keys(mealMethodByYear).filter((from) => Number(from) <= year);
  return mealMethodByYear[chosen.sort().at(-1) ?? ''] ?? mealMethod;
}

/** The choice for a year. It also holds for the years to come, but for none that has begun. */
export function withMealMethod(
  options: TaxSummaryOptions,
  { year, method, currentYear }: { year: number; method: MealMethod; currentYear: number },
): Pick<TaxSummaryOptions, 'mealMethodByYear'> {
  const next = year < currentYear && { [year + 1]: mealMethodIn(options, year + 1) };
  return { mealMethodByYear: { ...options.mealMethodByYear, ...next, [year]: method } };
}

/** How the meals of a period count, and what they would come to the other way. */
export type TaxSummaryMeals = {
  method: MealMethod;
  /** The part that may be deducted. */
  share: number;
  receipts: number;
  receiptCents: Cents;
  /** Those of days with an allowance. */
  perDiemCoveredReceipts: number;
  perDiemCoveredCents: Cents;
  perDiemDays: number;
  perDiemAssignments: number;
  /** What of the allowance was paid back already, for meals of its days. */
  perDiemReimbursedCents: Cents;
  /** What is left of it. */
  perDiemCents: Cents;
};

/** What of the meals counts when they are deducted by either method, before the deductible share. */
export function mealsByMethod(meals: TaxSummaryMeals): Readonly<Record<MealMethod, Cents>> {
  const onOtherDays =
    meals.perDiemAssignments > 0 ? meals.receiptCents - meals.perDiemCoveredCents : 0;
  return { actual: meals.receiptCents, per_diem: meals.perDiemCents + onOtherDays };
}

type DeductibleMeals = {
  meals: TaxSummaryMeals;
  /** The receipts that the allowance stands for. */
  covered: Cost[];
  paidBack: Costs;
};

/** `costs` are those of the same receipts. */
export function deductibleMeals(
  receipts: readonly Receipt[],
  costs: readonly Cost[],
  allocations: readonly Allocation[],
  perDiem: PeriodPerDiem,
  options: TaxSummaryOptions,
): DeductibleMeals {
  const isCovered = ({ category, date }: Receipt) =>
    category === 'meals' && perDiem.stretches.some(({ from, to }) => isWithin(date, from, to));
  const all = costs.filter(({ receipt }) => receipt.category === 'meals');
  const covered = all.filter(({ receipt }) => isCovered(receipt));
  const paidBack = paidBackInDollars(receipts.filter(isCovered), allocations, options);
  const paidBackCents = clamp(totalOf(paidBack.costs), 0, perDiem.totalCents);
  const meals = {
    method: options.mealMethod,
    share: mealDeductibleShare(options),
    receipts: all.length,
    receiptCents: totalOf(all),
    perDiemCoveredReceipts: covered.length,
    perDiemCoveredCents: totalOf(covered),
    perDiemDays: perDiem.days,
    perDiemAssignments: perDiem.assignments,
    perDiemReimbursedCents: paidBackCents,
    perDiemCents: perDiem.totalCents - paidBackCents,
  };
  return { meals, covered, paidBack };
}
