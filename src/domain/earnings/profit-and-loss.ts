/*
 * Sums up one period's gross earnings, spending by category and net result. Earnings and costs are
 * worked out separately from the same records: the per-hospital summary supplies the gross, and
 * the period's own cost list supplies the expense lines, their total and the net. The result also
 * carries currency conversions at its top level, and its notes are built by merging these with the
 * ones inside the earnings.
 */
import type { Period } from '../dates/periods';
import {
  currencyNotes,
  mergedConversions,
  type CurrencyConversion,
} from '../money/currency-conversion';
import { EXPENSE_CATEGORY_LABELS, type ReceiptCategory } from '../records/receipt-category';
import { conversionOf, costsWithin, totalOf, type Cost } from '../tax/own-costs';
import { appendTo } from '../values/append-to';
import type { Cents } from '../values/cents';
import type { Timestamp } from '../values/timestamp';
import {
  buildEarningsSummary,
  netAfterAllCosts,
  type EarningsInputs,
  type EarningsSummary,
} from './earnings-summary';

export type ExpenseLine = { category: ReceiptCategory; label: string; cents: Cents };

/** What the work of a period brought, and what the user spent in it, for whichever shift. */
export type ProfitAndLoss = CurrencyConversion & {
  period: Period;
  grossCents: Cents;
  /** The largest first. */
  expenses: ExpenseLine[];
  expensesCents: Cents;
  netCents: Cents;
  /** By hospital, with what its own shifts cost. */
  earnings: EarningsSummary;
  generatedAt: Timestamp;
};

export function buildProfitAndLoss(
  period: Period,
  records: EarningsInputs,
  generatedAt: Timestamp,
): ProfitAndLoss {
  const earnings = buildEarningsSummary(period, 'hospital', records, generatedAt);
  const costs = costsWithin(period, records);
  const expenses = expenseLines(costs.costs);
  const { grossCents } = earnings.totals;
  return {
    period,
    grossCents,
    expenses,
    expensesCents: totalOf(costs.costs),
    netCents: netAfterAllCosts(grossCents, costs),
    earnings,
    ...conversionOf([costs], records.rates),
    generatedAt,
  };
}

/**
 * Groups costs by category and totals each group. Totals of 2000, 0 and 5000 cents give two lines,
 * 5000 then 2000: the zero line is dropped, and equal amounts stay in the map's order because the
 * sort is stable.
 */
function expenseLines(costs: readonly Cost[]): ExpenseLine[] {
  const categories = new Map<ReceiptCategory, Cost[]>();
  for (const cost of costs) appendTo(categories, cost.receipt.category, cost);
  return [...categories]
    .map(([category, own]) => ({
      category,
      label: EXPENSE_CATEGORY_LABELS[category],
      cents: totalOf(own),
    }))
    .filter(({ cents }) => cents !== 0)
    .sort((a, b) => b.cents - a.cents);
}

/** Also on receipts of another year, which only the shifts of this one hold. */
export function profitAndLossCurrencyNotes(record: ProfitAndLoss): string[] {
  return currencyNotes(mergedConversions([record, record.earnings]));
}
