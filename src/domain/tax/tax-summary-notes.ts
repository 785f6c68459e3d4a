import { currencyNotes } from '../money/currency-conversion';
import { formatCents } from '../money/format-cents';
import { plural } from '../text/phrases';
import type { TaxSummaryMeals } from './deductible-meals';
import { netProfitFromTaxSummary } from './self-employment-tax';
import { taxAdjustmentNotes } from './tax-adjustments';
import type { TaxSummary } from './tax-summary';

// What a tax summary says about the choices that it made.

export function taxSummaryNotes(summary: TaxSummary): string[] {
  return [...scheduleCNotes(summary), ...taxAdjustmentNotes(summary.adjustments)];
}

export function scheduleCNotes(summary: TaxSummary): string[] {
  const { meals, unreimbursedReceipts, partlyReimbursedReceipts } = summary;
  return [
    ...incomeNotes(summary),
    ...mileageNotes(summary),
    ...mealsNotes(meals),
    ...summary.rateNotes,
    ...(meals.share !== 0.5
      ? [`Meals deducted at ${Math.round(meals.share * 100)}% under the DOT hours-of-service rule.`]
      : []),
    ...fuelNotes(summary),
    ...(unreimbursedReceipts
      ? [
          `Includes ${plural(unreimbursedReceipts, 'reimbursable receipt')} not yet reimbursed; mark them reimbursed once paid.`,
        ]
      : []),
    ...(partlyReimbursedReceipts
      ? [
          `${plural(partlyReimbursedReceipts, 'split receipt')} count only the shares not yet reimbursed.`,
        ]
      : []),
    ...currencyNotes(summary),
  ];
}

function incomeNotes(summary: TaxSummary): string[] {
  const { income } = summary;
  if (!income || (income.receivedCents === 0 && income.earnedCents === 0)) return [];
  const received = `${formatCents(income.receivedCents)} received from payers in ${income.period.label}.`;
  const earned = income.earnedCents
    ? ` Shifts worked earned an estimated ${formatCents(income.earnedCents)}.`
    : '';
  const profit = formatCents(netProfitFromTaxSummary(summary));
  return [`Line 1 gross receipts: ${received}${earned} Received less deductions: ${profit}.`];
}

function mileageNotes({ mileage }: TaxSummary): string[] {
  if (mileage.trips === 0) return [];
  const driven = `${mileage.miles} business miles over ${plural(mileage.trips, 'trip')}`;
  const deduction = formatCents(mileage.deductionCents);
  return [`Line 9 includes ${driven} at the IRS standard rate: ${deduction}.`];
}

function mealsNotes(meals: TaxSummaryMeals): string[] {
  const receipts = `${formatCents(meals.receiptCents)} in ${plural(meals.receipts, 'meal receipt')}`;
  const perDiem = `${perDiemText(meals)} over ${plural(meals.perDiemDays, 'assignment day')}`;
  const others = meals.receipts - meals.perDiemCoveredReceipts;
  const othersCents = formatCents(meals.receiptCents - meals.perDiemCoveredCents);

  if (meals.method === 'actual') {
    if (meals.perDiemDays === 0) return [];
    const beside = others ? ` plus ${othersCents} in meal receipts on other days` : '';
    return [`Line 24b uses ${receipts}; the per diem alternative is ${perDiem}${beside}.`];
  }
  if (meals.perDiemAssignments === 0) {
    return [
      `Line 24b is set to per diem, but no assignment in this period has per diem on, so it uses ${receipts}.`,
    ];
  }
  const covered = meals.perDiemCoveredReceipts
    ? ` in place of ${formatCents(meals.perDiemCoveredCents)} in ${plural(meals.perDiemCoveredReceipts, 'meal receipt')} on those days`
    : '';
  const outside = others
    ? ` ${plural(others, 'meal receipt')} outside per diem days (${othersCents}) stay at actual cost.`
    : '';
  return [
    `Line 24b uses ${perDiem}${covered}.${outside} Per diem only covers days away from your tax home.`,
  ];
}

function perDiemText({ perDiemCents, perDiemReimbursedCents }: TaxSummaryMeals): string {
  const perDiem = `${formatCents(perDiemCents)} per diem M&IE`;
  if (perDiemReimbursedCents === 0) return perDiem;
  const whole = formatCents(perDiemCents + perDiemReimbursedCents);
  return `${perDiem} (${whole} less ${formatCents(perDiemReimbursedCents)} reimbursed)`;
}

function fuelNotes({ excludedFuel: { receipts, cents } }: TaxSummary): string[] {
  if (receipts === 0) return [];
  const fuel = `${plural(receipts, 'fuel receipt')} (${formatCents(cents)})`;
  return [
    `Line 24a leaves out ${fuel} dated on days with logged mileage; the standard mileage rate already covers personal-vehicle fuel. Mark rental-car fuel to keep it.`,
  ];
}
