import { addDays, dayNumber, earlierDay, isWithin, laterDay } from '../dates/calendar-days';
import { recordsAround } from '../dates/records-around';
import { findKnownMerchant } from '../receipts/reading/known-merchants';
import { daysOf, isStay, LONGEST_STAY } from '../receipts/stays';
import type { CardTransaction } from '../records/card-transaction';
import type { Receipt } from '../records/receipt';
import { compareText } from '../text/compare-text';
import { foldText } from '../text/fold-text';
import { appendTo } from '../values/append-to';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import type { Id } from '../values/id';
import { remembered, rememberedByText } from '../values/remembered';
import { giveBackTaken } from './give-back-taken';
import { movesOwnMoney } from './own-money';

type MatchedReceipt = Pick<Receipt, 'id' | 'date' | 'amountCents' | 'merchant'> &
  Partial<Pick<Receipt, 'category' | 'rawText' | 'original'>>;

/** The day on which a receipt was paid. */
type PaidOn = (receipt: MatchedReceipt) => DateKey;

type Charge = Pick<CardTransaction, 'date' | 'description' | 'amountCents'>;

/** From this score on, a charge and a receipt are taken for the same purchase. */
export const TRANSACTION_MATCH_THRESHOLD = 0.6;

/** By days apart; what is bought before a long weekend is booked up to five days later. */
const DAY_POINTS = [0.3, 0.2, 0.1, 0.1, 0, 0];
export const MOST_DAYS_AFTER = DAY_POINTS.length - 1;
const MOST_DAYS_BEFORE = 3;
const NAME_POINTS = 0.2;
const LEAST_WITHOUT_NAME = TRANSACTION_MATCH_THRESHOLD - NAME_POINTS;

/** How surely a charge paid for a receipt, from 0 to 1 with two decimals. */
export function transactionMatchScore(
  transaction: Charge,
  receipt: MatchedReceipt,
  paidOn: PaidOn = lastDayOf,
): number {
  const points = pointsWithoutName(transaction, receipt, paidOn);
  if (points === 0) return 0;
  const likeness = nameLikeness(receipt.merchant, transaction.description);
  // Sums such as 0.35 + 0.2 + 0.05 must reach the threshold.
  return Number((points + NAME_POINTS * likeness).toFixed(2));
}

/** Remembered, as thousands of pairs are of the same few days. */
const dayOf = rememberedByText(dayNumber);

function pointsWithoutName(
  { date, amountCents }: Charge,
  receipt: MatchedReceipt,
  paidOn: PaidOn,
): number {
  const amountPoints = pointsForCharge(amountCents, receipt);
  if (amountPoints === 0) return 0;
  const days = dayOf(date) - dayOf(paidOn(receipt));
  const dayPoints = days < -MOST_DAYS_BEFORE ? undefined : DAY_POINTS[Math.abs(days)];
  return dayPoints === undefined ? 0 : amountPoints + dayPoints;
}

const firstDayOf: PaidOn = (receipt) => daysOf(receipt).first;
/** On which most stays are paid, though their bills bear the date of the first day. */
const lastDayOf: PaidOn = (receipt) => daysOf(receipt).last;

/**
 * Finds the receipt of each charge, by the ids of both. A link made by the user comes first; then
 * the likeliest pairs, each charge and each receipt once.
 */
export function matchTransactions(
  transactions: readonly CardTransaction[],
  receipts: readonly MatchedReceipt[],
): ReadonlyMap<Id, Id> {
  return matchesOf(transactions)(receipts);
}

/** Remembered, as a list of charges, a tap in it and the form that opens all ask for the same. */
const matchesOf = remembered((transactions: readonly CardTransaction[]) =>
  remembered((receipts: readonly MatchedReceipt[]) => findMatches(transactions, receipts)),
);

function findMatches(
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
  const fitting = new Map<Id, Id[]>();
  for (const { transaction, receipt } of pairs) {
    match(transaction.id, receipt.id);
    appendTo(fitting, transaction.id, receipt.id);
  }
  giveBackTaken(matches, fitting);
  return matches;
}

/** A year's charges, or a month's, have nothing to do with most of ten years' receipts. */
function receiptsOfTheTime(
  transactions: readonly CardTransaction[],
  receipts: readonly MatchedReceipt[],
): MatchedReceipt[] {
  const [first, ...others] = transactions.map(({ date }) => date);
  if (first === undefined) return [];
  const from = addDays(others.reduce(earlierDay, first), -MOST_DAYS_AFTER - LONGEST_STAY);
  const to = addDays(others.reduce(laterDay, first), MOST_DAYS_BEFORE + LONGEST_STAY);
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

type Pair = { transaction: CardTransaction; receipt: MatchedReceipt; score: number };

/** All pairs that may be matched, the likeliest first, else in the order of the lists. */
function likelyPairs(
  transactions: readonly CardTransaction[],
  receipts: readonly MatchedReceipt[],
): Pair[] {
  const others = receipts.filter((receipt) => !isStay(receipt));
  return [
    ...pairsAround(transactions, others, MOST_DAYS_AFTER, firstDayOf),
    ...pairsOfStays(transactions, receipts.filter(isStay)),
  ].sort((a, b) => b.score - a.score);
}

/**
 * Who stays for weeks gets many bills of one price, and the last day of each is the first one of the
 * next. So all of a price are taken to be paid on the same one of both: the last, unless more of them
 * have a charge on their first.
 */
function pairsOfStays(
  transactions: readonly CardTransaction[],
  stays: readonly MatchedReceipt[],
): Pair[] {
  const days = MOST_DAYS_AFTER + LONGEST_STAY;
  const onFirst = pairsAround(transactions, stays, days, firstDayOf);
  const onLast = pairsAround(transactions, stays, days, lastDayOf);
  const paidOnFirst = billsByPrice(onFirst, firstDayOf);
  const paidOnLast = billsByPrice(onLast, lastDayOf);
  const isPaidOnFirst = ({ transaction: { amountCents } }: Pair) =>
    paidOnFirst(amountCents) > paidOnLast(amountCents);
  return [...onFirst.filter(isPaidOnFirst), ...onLast.filter((pair) => !isPaidOnFirst(pair))];
}

/** How many bills have a charge of a price from the day on which they may have been paid. */
function billsByPrice(pairs: readonly Pair[], paidOn: PaidOn): (price: Cents) => number {
  const bills = new Map<Cents, Set<MatchedReceipt>>();
  for (const { transaction, receipt } of pairs) {
    // A charge that came before the day is likely that of another stay.
    if (transaction.date < paidOn(receipt)) continue;
    // By what was charged: a bill that was cut for private use had the price of the others.
    const { amountCents } = transaction;
    bills.set(amountCents, (bills.get(amountCents) ?? new Set()).add(receipt));
  }
  return (price) => bills.get(price)?.size ?? 0;
}

/** The likely pairs with receipts of so many days around a charge, by the day on which each was paid. */
function pairsAround(
  transactions: readonly CardTransaction[],
  receipts: readonly MatchedReceipt[],
  days: number,
  paidOn: PaidOn,
): Pair[] {
  return transactions
    .flatMap((transaction) =>
      recordsAround(
        receipts,
        transaction.date,
        days,
        // Names take longest to compare, and most pairs are out of the question without.
        (receipt) => pointsWithoutName(transaction, receipt, paidOn) >= LEAST_WITHOUT_NAME,
      ).map((receipt) => ({
        transaction,
        receipt,
        score: transactionMatchScore(transaction, receipt, paidOn),
      })),
    )
    .filter(({ score }) => score >= TRANSACTION_MATCH_THRESHOLD);
}

/** A private part that was taken off the receipt was charged all the same. */
function pointsForCharge(charged: Cents, { amountCents, original }: MatchedReceipt): number {
  const points = pointsForAmounts(charged, amountCents);
  const first = original ? Number(original.values.amountCents) : amountCents;
  if (amountCents <= 0 || first <= amountCents) return points;
  return Math.max(points, pointsForAmounts(charged, first));
}

function pointsForAmounts(charged: Cents, onReceipt: Cents): number {
  const difference = charged - onReceipt;
  if (difference === 0) return 0.5;
  if (Math.abs(difference) <= Math.max(100, onReceipt * 0.01)) return 0.35;
  return isTipped(charged, onReceipt) ? 0.2 : 0;
}

/** Whether a tip that was added on the card may be all that a charge has more than its receipt. */
export function isTipped(charged: Cents, onReceipt: Cents): boolean {
  return charged > onReceipt && charged <= onReceipt * 1.3;
}

/** How much of a merchant's name stands in a bank's description, from 0 to 1. */
export function nameLikeness(merchant: string, description: string): number {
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
