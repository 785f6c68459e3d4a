import { addDays, isWithin } from '../dates/calendar-days';
import { recordsAround } from '../dates/records-around';
import { normalizeCurrency, type CurrencyCode } from '../money/currencies';
import type { CardTransaction } from '../records/card-transaction';
import type { Receipt } from '../records/receipt';
import { compareText } from '../text/compare-text';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { giveBackTaken } from './give-back-taken';
import { isTipped, matchTransactions, MOST_DAYS_AFTER, nameLikeness } from './match-transactions';

type Records = {
  transactions: readonly CardTransaction[];
  receipts: readonly Receipt[];
  homeCurrency: CurrencyCode;
};

const USUAL_TIP = 0.2;

/** Within which dinners at one place may have been matched with the charges of one another. */
const DAYS_AROUND = 30;

/**
 * The meal that a charge without a receipt may have paid for, other than those that the user has
 * `refused`: restaurants print the receipt before the tip. Days after the meal that is too unsure to
 * match the two, so the user is asked.
 */
export function findTippedMeal(
  charge: CardTransaction,
  { transactions, receipts, homeCurrency }: Records,
  refused: readonly Id[] = [],
): Receipt | undefined {
  const meals = recordsAround(
    receipts,
    charge.date,
    DAYS_AROUND,
    ({ category, currency }) =>
      category === 'meals' && normalizeCurrency(currency) === homeCurrency,
  );
  const asked = mealsOf(charge, meals).filter((id) => !refused.includes(id));
  if (asked.length === 0) return undefined;

  // The charge of one dinner may be matched with the next one at the same place. It leaves that to
  // the charge that asks now if another is left for itself, about which the user is asked then.
  const matches = new Map(matchTransactions(transactions, receipts));
  const fitting = new Map([[charge.id, asked]]);
  for (const other of recordsAround(transactions, charge.date, DAYS_AROUND)) {
    const meal = findById(meals, matches.get(other.id));
    const isGuess = meal && !other.receiptId && meal.amountCents !== other.amountCents;
    if (!isGuess) continue;
    if (isNamedIn(other.description, meal)) fitting.set(other.id, mealsOf(other, meals));
    // A taxi of the same day may only cost about as much.
    else matches.delete(other.id);
  }
  giveBackTaken(matches, fitting);
  return findById(meals, matches.get(charge.id));
}

function isNamedIn(description: string, { merchant }: Receipt): boolean {
  return nameLikeness(merchant, description) >= 0.5;
}

/** The meals for which a charge may have paid with a tip, the likeliest first. */
function mealsOf(
  { amountCents, date, description }: CardTransaction,
  meals: readonly Receipt[],
): Id[] {
  const from = addDays(date, -MOST_DAYS_AFTER);
  const offUsual = (meal: Receipt) => Math.abs(amountCents / meal.amountCents - 1 - USUAL_TIP);
  return (
    meals
      .filter(
        (meal) =>
          isWithin(meal.date, from, date) &&
          isTipped(amountCents, meal.amountCents) &&
          isNamedIn(description, meal),
      )
      // Of dinners at one price the first goes to the first charge, or the last would find none.
      .sort((a, b) => offUsual(a) - offUsual(b) || compareText(a.date, b.date))
      .map(({ id }) => id)
  );
}
