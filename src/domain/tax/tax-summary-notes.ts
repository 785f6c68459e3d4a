/*
 * Turns the figures of a finished tax summary into sentences for its reader. The note builders
 * take the part of the summary that concerns them and return a list, which is empty when there is
 * nothing to say, so the lists can be spread into one without further checks. Schedule C notes
 * come first and the adjustment notes after them. Nothing here changes the summary; amounts stay
 * in cents until formatCents writes them.
 */
import { currencyNotes } from '../money/currency-conversion';
import { formatCents } from '../money/format-cents';
import { plural } from '../text/phrases';
import type { Cents } from '../values/cents';
import type { TaxSummaryMeals } from './deductible-meals';
import { netProfitFromTaxSummary } from './self-employment-tax';
import { taxAdjustmentNotes } from './tax-adjustments';
import type { TaxSummary } from './tax-summary';

// What a tax summary says about the choices that it made.

export function taxSummaryNotes(summary: TaxSummary): string[] {
  return [...scheduleCNotes(summary), ...taxAdjustmentNotes(summary.adjustments)];
}

/**
 * The order is part of the result, since the tests pick notes by position. With two income notes
 * and one mileage note ahead, the meals note stands at index 3 and the meal share at index 4.
 */
export function scheduleCNotes(summary: TaxSummary): string[] {
  const { meals, unreimbursedReceipts, partlyReimbursedReceipts } = summary;
  // A meal share of 0.8 is written as 80%, rounded so that no floating-point remainder shows. At
  // the usual 0.5 that note stays out.
  return [
    ...incomeNotes(summary),
    ...mileageNotes(summary),
    ...mealsNotes(summary),
    ...summary.rateNotes,
    ...(meals.share !== 0.5
      ? [`Meals deducted at ${Math.round(meals.share * 100)}% under the DOT hours-of-service rule.`]
      : []),
    ...fuelNotes(summary),
    ...(unreimbursedReceipts
      ? [
          `Includes ${plural(unreimbursedReceipts, 'reimbursable receipt')} not yet reimbursed; mark them reimbursed once paid. If an invoice asked for them, set them to “Tax-deductible” instead: its payment counts as income.`,
        ]
      : []),
    ...(partlyReimbursedReceipts
      ? [
          `${plural(partlyReimbursedReceipts, 'split receipt')} count only the shares not yet reimbursed.`,
        ]
      : []),
    ...personalNotes(summary),
    ...currencyNotes(summary),
  ];
}

/** What the user may have paid for work, and nothing deducts. */
export function personalNotes({ personalByRule: { receipts, cents } }: TaxSummary): string[] {
  // Refunds may have taken all of it back.
  if (cents <= 0) return [];
  // With several receipts perhaps a single one was for work, hence “one”; a lone receipt is simply
  // “it”.
  const one = receipts === 1 ? 'it' : 'one';
  return [
    `Leaves out ${plural(receipts, 'receipt')} (${formatCents(cents)}) that your rules take for personal. If ${one} was for work, choose “Tax-deductible” on it.`,
  ];
}

function incomeNotes(summary: TaxSummary): string[] {
  const { income } = summary;
  // Gathered before the early return, because open deposits must be named even when nothing was
  // received or earned.
  const undecided = undecidedNotes(summary);
  if (!income || (income.receivedCents === 0 && income.earnedCents === 0)) return undecided;
  const received = `${formatCents(income.receivedCents)} received from payers in ${income.period.label}.`;
  const earned = income.earnedCents
    ? ` Shifts worked earned an estimated ${formatCents(income.earnedCents)}.`
    : '';
  // Reckoned from what was received, not from the estimate of shifts worked: $5,475.00 less
  // $1,748.50 of deductions gives $3,726.50.
  const profit = formatCents(netProfitFromTaxSummary(summary));
  return [
    `Line 1 gross receipts: ${received}${earned} Received less deductions: ${profit}.`,
    ...undecided,
  ];
}

/** What may be missing from the income. */
export function undecidedNotes({ income }: Pick<TaxSummary, 'income'>): string[] {
  // A summary can be built without income, and then there is nothing to call undecided.
  if (!income) return [];
  const { deposits, cents, beyondInvoicesCents, neverInvoicedCents } = income.undecided;
  const are = deposits === 1 ? 'is' : 'are';
  return [
    ...(deposits > 0
      ? [
          `${plural(deposits, 'deposit')} (${formatCents(cents)}) ${are} not decided yet and not included.`,
        ]
      : []),
    ...(beyondInvoicesCents > 0
      ? [
          `${formatCents(beyondInvoicesCents)} of matched deposits went beyond their invoices and is not included. That is right for expenses paid back.`,
        ]
      : []),
    // Some agencies pay without ever getting an invoice, and their pay is only known by one.
    ...(neverInvoicedCents > 0
      ? [
          `${formatCents(neverInvoicedCents)} earned from shifts is on no invoice and not included. If it has come, enter it as a paid invoice, even if you never sent one.`,
        ]
      : []),
  ];
}

function mileageNotes({ mileage, mileageReimbursedCents }: TaxSummary): string[] {
  if (mileage.trips === 0) return [];
  const driven = `${mileage.miles} business miles over ${plural(mileage.trips, 'trip')}`;
  // mileage.deductionCents is still the whole amount here, so the refunds for fuel come off now:
  // 14,850 less 3,000 leaves 11,850, or $118.50.
  const deduction = formatCents(mileage.deductionCents - mileageReimbursedCents);
  const less = lessReimbursed(mileage.deductionCents, mileageReimbursedCents, ' for fuel');
  return [`Line 9 includes ${driven} at the IRS standard rate: ${deduction}${less}.`];
}

function mealsNotes({ meals, perDiemAssignmentsAtHome: atHome }: TaxSummary): string[] {
  const receipts = `${formatCents(meals.receiptCents)} in ${plural(meals.receipts, 'meal receipt')}`;
  const perDiem = `${perDiemText(meals)} over ${plural(meals.perDiemDays, 'assignment day')}`;
  // Meals outside the per diem days are what remains after the covered ones: 2 receipts of $80.00
  // with 1 of $60.00 covered leave 1 of $20.00.
  const others = meals.receipts - meals.perDiemCoveredReceipts;
  const othersCents = formatCents(meals.receiptCents - meals.perDiemCoveredCents);

  if (meals.method === 'actual') {
    // Without a per diem day there is no alternative to compare with, so actual cost needs no
    // note.
    if (meals.perDiemDays === 0) return [];
    const beside = others ? ` plus ${othersCents} in meal receipts on other days` : '';
    return [`Line 24b uses ${receipts}; the per diem alternative is ${perDiem}${beside}.`];
  }
  const leftOut = atHome ? [atHomeNote(atHome)] : [];
  // This asks for assignments, not days. One that still lies ahead has 0 days but counts as 1
  // assignment, so it must not be told that per diem is off.
  if (meals.perDiemAssignments === 0) {
    return [
      `Line 24b is set to per diem, but no assignment away from your tax home has per diem on, so it uses ${receipts}.`,
      ...leftOut,
    ];
  }
  const covered = meals.perDiemCoveredReceipts
    ? ` in place of ${formatCents(meals.perDiemCoveredCents)} in ${plural(meals.perDiemCoveredReceipts, 'meal receipt')} on those days`
    : '';
  const outside = others
    ? ` ${plural(others, 'meal receipt')} outside per diem days (${othersCents}) stay at actual cost.`
    : '';
  return [
    `Line 24b uses ${perDiem}${covered}.${outside} Per diem only covers days away from your tax home. Turn it off for assignments whose payer gave you one tax-free.`,
    ...leftOut,
  ];
}

function atHomeNote(count: number): string {
  const [isnt, it] = count === 1 ? ['isn’t', 'it'] : ['aren’t', 'them'];
  return `Per diem leaves out ${plural(count, 'assignment')} that ${isnt} away from your tax home. If you had to sleep away from home for ${it}, mark ${it} “Away”.`;
}

function perDiemText({ perDiemCents, perDiemReimbursedCents }: TaxSummaryMeals): string {
  // perDiemCents has the reimbursed part taken off already, unlike the mileage deduction, so the
  // whole is put together again: 51,600 + 4,500 = 56,100, or $561.00.
  const whole = perDiemCents + perDiemReimbursedCents;
  return `${formatCents(perDiemCents)} per diem M&IE${lessReimbursed(whole, perDiemReimbursedCents)}`;
}

/** " ($561.00 less $45.00 reimbursed)"; empty when nothing was. */
function lessReimbursed(wholeCents: Cents, reimbursedCents: Cents, what = ''): string {
  if (reimbursedCents === 0) return '';
  return ` (${formatCents(wholeCents)} less ${formatCents(reimbursedCents)} reimbursed${what})`;
}

function fuelNotes({ excludedFuel: { receipts, cents } }: TaxSummary): string[] {
  if (receipts === 0) return [];
  const fuel = `${plural(receipts, 'fuel receipt')} (${formatCents(cents)})`;
  return [
    `Line 24a leaves out ${fuel}: the standard mileage rate already covers all fuel of your own car. Turn on “Rental car” for any car that isn’t yours.`,
  ];
}
