import { addDays, isWithin } from '../dates/calendar-days';
import { normalizeCurrency, type CurrencyCode } from '../money/currencies';
import type { CardTransaction } from '../records/card-transaction';
import type { Receipt } from '../records/receipt';
import { compareText } from '../text/compare-text';
import { isTipped, matchTransactions, MOST_DAYS_AFTER, nameLikeness } from './match-transactions';

type Records = {
  transactions: readonly CardTransaction[];
  receipts: readonly Receipt[];
  homeCurrency: CurrencyCode;
};

const USUAL_TIP = 0.2;

/**
 * The meals that a charge without a receipt may have paid for, the likeliest first: restaurants
 * print the receipt before the tip. Days after the meal that is too unsure to match the two, so the
 * user is asked.
 */
export function findTippedMeals(
  { amountCents, date, description }: CardTransaction,
  { transactions, receipts, homeCurrency }: Records,
): Receipt[] {
  const from = addDays(date, -MOST_DAYS_AFTER);
  const meals = receipts.filter(
    (receipt) =>
      receipt.category === 'meals' &&
      isWithin(receipt.date, from, date) &&
      isTipped(amountCents, receipt.amountCents) &&
      normalizeCurrency(receipt.currency) === homeCurrency &&
      nameLikeness(receipt.merchant, description) >= 0.5,
  );
  if (meals.length === 0) return meals;

  const charged = new Set(matchTransactions(transactions, receipts).values());
  const offUsual = (meal: Receipt) => Math.abs(amountCents / meal.amountCents - 1 - USUAL_TIP);
  // Of dinners at one price the first goes to the first charge, or the last would find none.
  return meals
    .filter(({ id }) => !charged.has(id))
    .sort((a, b) => offUsual(a) - offUsual(b) || compareText(a.date, b.date));
}
