/*
 * Checks which meal a charge without a receipt is asked about when the receipt may lack only the
 * tip. Most tests go through `found`, which puts one standard charge beside the given receipts and
 * other charges and returns the id of the meal. The first cases try the limits of tip, days, name,
 * currency and category, the next ones how charges compete for the same meal. The last test plays
 * a whole season, feeding each answer back into the receipts before the next question.
 */
import { expect, test } from 'vitest';
import { addDays } from '../dates/calendar-days';
import { sumCents } from '../money/sums';
import { receiptOf } from '../receipts/test-records';
import type { CardTransaction } from '../records/card-transaction';
import type { Receipt } from '../records/receipt';
import { matchTransactions, unmatchedTransactions } from './match-transactions';
import { findTippedMeal } from './tipped-meal';

/**
 * Fits the standard meal exactly: 4210 plus 20% is 5052, booked two days later at a place of the
 * same name.
 */
const charge = (fields: Partial<CardTransaction> = {}): CardTransaction => ({
  id: 'txn_1',
  date: '2026-01-15',
  description: 'HARBOR CAFE DULUTH MN',
  amountCents: 5052,
  importedAt: '2026-02-01T12:00:00.000Z',
  ...fields,
});

const meal = (fields: Partial<Receipt> = {}) =>
  receiptOf({
    id: 'meal',
    merchant: 'Harbor Cafe',
    date: '2026-01-13',
    amountCents: 4210,
    category: 'meals',
    ...fields,
  });

/**
 * The asking charge is itself among the transactions, as it would be in the app's records. Without
 * `refused` the default of findTippedMeal applies.
 */
const found = (receipts: Receipt[], others: CardTransaction[] = [], refused?: string[]) => {
  const transactions = [charge(), ...others];
  return findTippedMeal(charge(), { transactions, receipts, homeCurrency: 'USD' }, refused)?.id;
};

// The rows come in pairs around a limit. 5052 / 3887 is just under 1.30 and 5052 / 3886 just over
// it; 10 January is the fifth day before the charge and still counts, the 9th does not. Half of
// the name is enough, because a likeness of 0.5 passes.
test.each([
  ['tipped by 20%', {}, 'meal'],
  ['tipped by 30%', { amountCents: 3887 }, 'meal'],
  ['more than any tip', { amountCents: 3886 }, undefined],
  ['charged as printed', { amountCents: 5052 }, undefined],
  ['five days before', { date: '2026-01-10' }, 'meal'],
  ['six days before', { date: '2026-01-09' }, undefined],
  ['after the charge', { date: '2026-01-16' }, undefined],
  ['half of the name', { merchant: 'Harbor Grill' }, 'meal'],
  ['another name', { merchant: 'River Grill' }, undefined],
  ['another currency', { currency: 'CAD' }, undefined],
  ['a hotel', { category: 'lodging' as const }, undefined],
])('a charge is asked about when a meal may only lack its tip: %s', (_what, fields, id) => {
  expect(found([meal(fields)])).toBe(id);
});

test('of several meals the one is meant that has no charge yet and the likeliest tip', () => {
  const usual = meal({ id: 'usual' });
  const little = meal({ id: 'little', amountCents: 4800 });
  // `usual` would mean a tip of exactly 20%, `little` one of about 5%. The likelier one is listed
  // last, so its place in the list cannot be what wins.
  expect(found([little, usual])).toBe('usual');
  expect(found([little, usual], [], ['usual'])).toBe('little');
  expect(found([little, usual], [], ['usual', 'little'])).toBeUndefined();
  // At equal prices the earlier dinner is taken, which leaves the later one for a later charge.
  expect(found([usual, meal({ id: 'first', date: '2026-01-12' })])).toBe('first');
  const ofUsual = charge({ id: 'txn_2', amountCents: 4210 });
  // The other charge equals the usual meal to the cent, so that match is no guess and is not given
  // up.
  expect(found([little, usual], [ofUsual])).toBe('little');
  // A link through `receiptId` holds even though 900 and 4800 are far apart.
  const linked = charge({ id: 'txn_2', amountCents: 900, receiptId: 'little' });
  expect(found([little], [linked])).toBeUndefined();
});

test('a dinner that was matched with the charge of the one before it is asked about', () => {
  const first = meal({ id: 'first', date: '2026-01-11', amountCents: 3800 });
  // Booked on the day of the second dinner.
  const ofFirst = charge({ id: 'txn_2', date: '2026-01-13', amountCents: 4560 });
  // Makes sure that the situation exists: the charge for the first dinner, 3800 plus 20%, is
  // matched with the second one.
  expect(matchTransactions([ofFirst], [first, meal()])).toEqual(new Map([['txn_2', 'meal']]));
  expect(found([first, meal()], [ofFirst])).toBe('meal');
  // Without the first receipt, that charge has no other meal.
  expect(found([meal()], [ofFirst])).toBeUndefined();
  // Once linked by `receiptId`, the charge keeps the second dinner although the first would fit it
  // better.
  expect(found([first, meal()], [{ ...ofFirst, receiptId: 'meal' }])).toBeUndefined();
});

test('a dinner is asked about although a taxi of its day cost about as much', () => {
  const taxi = charge({ id: 'txn_2', date: '2026-01-13', description: 'UBER', amountCents: 4260 });
  expect(matchTransactions([taxi], [meal()])).toEqual(new Map([['txn_2', 'meal']]));
  // The taxi's text does not name the restaurant, so its match is dropped and the meal is free.
  expect(found([meal()], [taxi])).toBe('meal');
  // With the restaurant's name the same charge keeps the meal, for it has no other to move to.
  expect(found([meal()], [{ ...taxi, description: 'HARBOR CAFE' }])).toBeUndefined();
});

test('each tipped dinner of a season is asked about once, and no other charge', () => {
  const places = ['Harbor Cafe', 'River Grill', 'Thai Orchid'];
  // A dinner every second day, so each of the three places comes up again after six days.
  const dinners = Array.from({ length: 19 }, (_, i) =>
    meal({
      id: `dinner_${i}`,
      merchant: places[i % 3] ?? '',
      date: addDays('2026-01-05', 2 * i),
      amountCents: 3150 + ((i * 613) % 2000),
    }),
  );
  // Tips run from 16% to 25% and bookings from two to four days later, all within the limits. Each
  // charge has the id of its dinner, so that the two lists can be compared below.
  const paid = dinners.map(({ id, merchant, date, amountCents }, i) =>
    charge({
      id,
      date: addDays(date, 2 + (i % 3)),
      description: `${merchant.toUpperCase()} DULUTH MN`,
      amountCents: Math.round(amountCents * (1.16 + (i % 4) * 0.03)),
    }),
  );
  // Each of these must stay without a question: the coffee costs less than any dinner, the party
  // more than any dinner with 30% on top, and the hotel and lunch name other places.
  const others = [
    charge({ id: 'coffee', date: '2026-01-20', amountCents: 575 }),
    charge({ id: 'hotel', date: '2026-01-21', description: 'HILTON DULUTH', amountCents: 5_000 }),
    charge({ id: 'lunch', date: '2026-01-22', description: 'PHO TAM', amountCents: 4_300 }),
    charge({ id: 'party', date: '2026-01-27', amountCents: 18_400 }),
  ];
  const transactions = [...others, ...paid];
  let receipts = dinners;
  const asked: string[] = [];
  // The list is made once, before any answer, while `receipts` changes on the way.
  for (const { id, amountCents } of unmatchedTransactions(transactions, receipts)) {
    const each = transactions.find((one) => one.id === id)!;
    const found = findTippedMeal(each, { transactions, receipts, homeCurrency: 'USD' });
    if (!found) continue;
    asked.push(id);
    // Stands for the user's yes: the receipt takes the charged amount, so later rounds find the
    // two matched exactly and that meal taken.
    receipts = receipts.map((one) => (one === found ? { ...one, amountCents } : one));
  }
  expect(asked.toSorted()).toEqual(dinners.map(({ id }) => id).toSorted());
  expect(unmatchedTransactions(transactions, receipts)).toEqual(others);
  // A receipt that was given two charges, or none, would make the sums differ.
  expect(sumCents(receipts.map((one) => one.amountCents))).toBe(
    sumCents(paid.map((one) => one.amountCents)),
  );
});
