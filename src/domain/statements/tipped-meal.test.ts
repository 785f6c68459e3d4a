import { expect, test } from 'vitest';
import { addDays } from '../dates/calendar-days';
import { sumCents } from '../money/sums';
import { receiptOf } from '../receipts/test-records';
import type { CardTransaction } from '../records/card-transaction';
import type { Receipt } from '../records/receipt';
import { unmatchedTransactions } from './match-transactions';
import { findTippedMeals } from './tipped-meal';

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

const found = (receipts: Receipt[], others: CardTransaction[] = []) =>
  findTippedMeals(charge(), {
    transactions: [charge(), ...others],
    receipts,
    homeCurrency: 'USD',
  }).map(({ id }) => id);

test.each([
  ['tipped by 20%', {}, ['meal']],
  ['tipped by 30%', { amountCents: 3887 }, ['meal']],
  ['more than any tip', { amountCents: 3886 }, []],
  ['charged as printed', { amountCents: 5052 }, []],
  ['five days before', { date: '2026-01-10' }, ['meal']],
  ['six days before', { date: '2026-01-09' }, []],
  ['after the charge', { date: '2026-01-16' }, []],
  ['half of the name', { merchant: 'Harbor Grill' }, ['meal']],
  ['another name', { merchant: 'River Grill' }, []],
  ['another currency', { currency: 'CAD' }, []],
  ['a hotel', { category: 'lodging' as const }, []],
])('a charge is asked about when a meal may only lack its tip: %s', (_what, fields, ids) => {
  expect(found([meal(fields)])).toEqual(ids);
});

test('of the meals without a charge, that with the likeliest tip is asked about first', () => {
  const usual = meal({ id: 'usual' });
  const little = meal({ id: 'little', amountCents: 4800 });
  expect(found([little, usual])).toEqual(['usual', 'little']);
  expect(found([usual, meal({ id: 'first', date: '2026-01-12' })])).toEqual(['first', 'usual']);
  const ofUsual = charge({ id: 'txn_2', amountCents: 4210 });
  expect(found([little, usual], [ofUsual])).toEqual(['little']);
  const linked = charge({ id: 'txn_2', amountCents: 900, receiptId: 'little' });
  expect(found([little], [linked])).toEqual([]);
});

test('each tipped dinner of a season is asked about once, and no other charge', () => {
  const places = ['Harbor Cafe', 'River Grill', 'Thai Orchid'];
  const dinners = Array.from({ length: 19 }, (_, i) =>
    meal({
      id: `dinner_${i}`,
      merchant: places[i % 3] ?? '',
      date: addDays('2026-01-05', 2 * i),
      amountCents: 3150 + ((i * 613) % 2000),
    }),
  );
  const paid = dinners.map(({ id, merchant, date, amountCents }, i) =>
    charge({
      id,
      date: addDays(date, 2 + (i % 3)),
      description: `${merchant.toUpperCase()} DULUTH MN`,
      amountCents: Math.round(amountCents * (1.16 + (i % 4) * 0.03)),
    }),
  );
  const others = [
    charge({ id: 'coffee', date: '2026-01-20', amountCents: 575 }),
    charge({ id: 'hotel', date: '2026-01-21', description: 'HILTON DULUTH', amountCents: 5_000 }),
    charge({ id: 'lunch', date: '2026-01-22', description: 'PHO TAM', amountCents: 4_300 }),
    charge({ id: 'party', date: '2026-01-27', amountCents: 18_400 }),
  ];
  const transactions = [...others, ...paid];
  let receipts = dinners;
  const asked: string[] = [];
  for (const { id, amountCents } of unmatchedTransactions(transactions, receipts)) {
    const each = transactions.find((one) => one.id === id)!;
    const [found] = findTippedMeals(each, { transactions, receipts, homeCurrency: 'USD' });
    if (!found) continue;
    asked.push(id);
    receipts = receipts.map((one) => (one === found ? { ...one, amountCents } : one));
  }
  expect(asked.toSorted()).toEqual(dinners.map(({ id }) => id).toSorted());
  expect(unmatchedTransactions(transactions, receipts)).toEqual(others);
  expect(sumCents(receipts.map((one) => one.amountCents))).toBe(
    sumCents(paid.map((one) => one.amountCents)),
  );
});
