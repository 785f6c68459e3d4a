import { addDays, daysBetween, earlierDay, isWithin, laterDay } from '../dates/calendar-days';
import { recordsAround } from '../dates/records-around';
import { findKnownMerchant } from '../receipts/reading/known-merchants';
import type { CardTransaction } from '../records/card-transaction';
import type { Receipt } from '../records/receipt';
import { compareText } from '../text/compare-text';
import { foldText } from '../text/fold-text';
import type { Cents } from '../values/cents';
import type { Id } from '../values/id';
import { rememberedByText } from '../values/remembered';
import { movesOwnMoney } from './own-money';

type MatchedReceipt = Pick<Receipt, 'id' | 'date' | 'amountCents' | 'merchant'>;

/** From this score on, a charge and a receipt are taken for the same purchase. */
export const TRANSACTION_MATCH_THRESHOLD = 0.6;

/** By days apart; a charge is booked up to three days after the purchase. */
const DAY_POINTS = [0.3, 0.2, 0.1, 0.1];
const NAME_POINTS = 0.2;

/** How surely a charge paid for a receipt, from 0 to 1 with two decimals. */
export function transactionMatchScore(
  transaction: Pick<CardTransaction, 'date' | 'description' | 'amountCents'>,
  receipt: MatchedReceipt,
): number {
  const amountPoints = pointsForAmounts(transaction.amountCents, receipt.amountCents);
  const dayPoints = DAY_POINTS[Math.abs(daysBetween(transaction.date, receipt.date))];
  if (amountPoints === 0 || dayPoints === undefined) return 0;
  const likeness = nameLikeness(receipt.merchant, transaction.description);
  // Sums such as 0.35 + 0.2 + 0.05 must reach the threshold.
  return Number((amountPoints + dayPoints + NAME_POINTS * likeness).toFixed(2));
}

/**
 * Finds the receipt of each charge, by the ids of both. A link made by the user comes first; then
 * the likeliest pairs, each charge and each receipt once.
 */
export function matchTransactions(
  transactions: readonly CardTransaction[],
  receipts: readonly MatchedReceipt[],
): Map<Id, Id> {
  const matches = new Map<Id, Id>();
  const candidates = receiptsOfTheTime(transactions, receipts);
  const free = new Set(candidates.map(({ id }) => id));
  const match = (transactionId: Id, receiptId: Id) => {
    if (!matches.has(transactionId) && free.delete(receiptId)) {
      matches.set(transactionId, receiptId);
    }
  };

  for (const { id, receiptId } of transactions) if (receiptId) match(id, receiptId);
  const open = transactions.filter(({ id, ignoredAt }) => !ignoredAt && !matches.has(id));
  const pairs = likelyPairs(
    open,
    candidates.filter(({ id }) => free.has(id)),
  );
  for (const { transaction, receipt } of pairs) match(transaction.id, receipt.id);
  return matches;
}

/** A year's charges, or a month's, have nothing to do with most of ten years' receipts. */
function receiptsOfTheTime(
  transactions: readonly CardTransaction[],
  receipts: readonly MatchedReceipt[],
): MatchedReceipt[] {
  const [first, ...others] = transactions.map(({ date }) => date);
  if (first === undefined) return [];
  const from = addDays(others.reduce(earlierDay, first), 1 - DAY_POINTS.length);
  const to = addDays(others.reduce(laterDay, first), DAY_POINTS.length - 1);
  const linked = new Set(transactions.map(({ receiptId }) => receiptId));
  return receipts.filter(({ id, date }) => isWithin(date, from, to) || linked.has(id));
}

/** The charges that still lack a receipt, earliest first. */
export function unmatchedTransactions(
  transactions: readonly CardTransaction[],
  receipts: readonly MatchedReceipt[],
): CardTransaction[] {
  const matches = matchTransactions(transactions, receipts);
  return transactions
    .filter((each) => !each.ignoredAt && !matches.has(each.id) && !movesOwnMoney(each))
    .sort((a, b) => compareText(a.date, b.date));
}

/** All pairs that may be matched, the likeliest first, else in the order of the lists. */
function likelyPairs(
  transactions: readonly CardTransaction[],
  receipts: readonly MatchedReceipt[],
) {
  return transactions
    .flatMap((transaction) =>
      recordsAround(
        receipts,
        transaction.date,
        DAY_POINTS.length - 1,
        ({ amountCents }) => pointsForAmounts(transaction.amountCents, amountCents) > 0,
      ).map((receipt) => ({
        transaction,
        receipt,
        score: transactionMatchScore(transaction, receipt),
      })),
    )
    .filter(({ score }) => score >= TRANSACTION_MATCH_THRESHOLD)
    .sort((a, b) => b.score - a.score);
}

function pointsForAmounts(charged: Cents, onReceipt: Cents): number {
  const difference = charged - onReceipt;
  if (difference === 0) return 0.5;
  if (Math.abs(difference) <= Math.max(100, onReceipt * 0.01)) return 0.35;
  // A tip added on the card.
  return difference > 0 && charged <= onReceipt * 1.3 ? 0.2 : 0;
}

/** How much of a merchant's name stands in a bank's description, from 0 to 1. */
function nameLikeness(merchant: string, description: string): number {
  const name = nameForms(merchant);
  const described = nameForms(description);
  if (name.known && name.known === described.known) return 1;
  if (name.compact.length >= 3 && described.compact.includes(name.compact)) return 1;
  const found = [...name.words].filter((word) => described.words.has(word));
  return name.words.size === 0 ? 0 : found.length / name.words.size;
}

const nameForms = rememberedByText((text) => {
  const folded = foldText(text);
  const words = folded.split(/[^a-z0-9]+/);
  return {
    known: findKnownMerchant(text)?.name,
    compact: words.join(''),
    words: new Set(words.filter((word) => word.length >= 3 && /[a-z]/.test(word))),
  };
});
