import { expect, test } from 'vitest';
import type { Receipt } from '../records/receipt';
import { allocationOf, receiptOf } from '../receipts/test-records';
import { assignmentOf, shiftOf } from '../shifts/test-records';
import { buildExpenseHistory, type ExpenseHistoryRecords } from './expense-history';

const TODAY = '2025-06-01';

/** Three blocks of 14 days that are over, and one that isn't. */
const BLOCKS = ['2025-02', '2025-03', '2025-04', '2025-05'].map((month, i) =>
  assignmentOf(`block${i}`, {
    startDate: `${month}-02`,
    endDate: i === 3 ? TODAY : `${month}-15`,
  }),
);

const SHIFTS = BLOCKS.map(({ id, startDate }, i) =>
  shiftOf(`shift${i}`, `${startDate} 07:00`, `${startDate} 19:00`, { assignmentId: id }),
);

type Entry = Partial<Receipt> & { shares?: readonly [shift: number, cents: number][] };

function historyOf(entries: readonly Entry[], more: Partial<ExpenseHistoryRecords> = {}) {
  const receipts = entries.map(({ shares: _shares, ...fields }, i) =>
    receiptOf({ id: `r${i}`, date: '2025-03-02', ...fields }),
  );
  const allocations = entries.flatMap(({ shares = [] }, i) =>
    shares.map(([shift, amountCents]) =>
      allocationOf({
        id: `a${i}-${shift}`,
        receiptId: `r${i}`,
        shiftId: `shift${shift}`,
        amountCents,
      }),
    ),
  );
  const records = { receipts, allocations, shifts: SHIFTS, assignments: BLOCKS, ...more };
  return buildExpenseHistory(records, TODAY);
}

test('a night costs what it did where no agency booked the hotel', () => {
  expect(historyOf([{ amountCents: 210_000 }])).toEqual({
    assignments: 3,
    days: 42,
    dailyCents: { lodging: 15_000 },
  });
});

test('a receipt belongs to the assignments whose shifts hold it, else to that of its date', () => {
  const { airfarePerTripCents } = historyOf([
    // Booked weeks before, for two trips. The bag was paid for on the first day.
    {
      category: 'airfare',
      date: '2025-01-10',
      amountCents: 80_000,
      shares: [
        [0, 30_000],
        [1, 50_000],
      ],
    },
    { category: 'airfare', date: '2025-03-02', amountCents: 3_500 },
    // Of the trip that isn't over, of no trip, and of no concern.
    { category: 'airfare', date: '2025-03-03', amountCents: 99_900, shares: [[3, 99_900]] },
    { category: 'airfare', date: '2025-03-20', amountCents: 99_900 },
    { category: 'airfare', amountCents: 99_900, classification: 'personal' },
  ]);
  expect(airfarePerTripCents).toBe((30_000 + 53_500) / 2);
});

test('meals are averaged over the days with one, and taxis together with the rental car', () => {
  const entries: Entry[] = [
    { category: 'meals', amountCents: 1_500, date: '2025-02-02' },
    { category: 'meals', amountCents: 3_001, date: '2025-02-02' },
    { category: 'meals', amountCents: 4_000, date: '2025-03-04' },
    { category: 'ground', amountCents: 1_400, date: '2025-02-02' },
    { category: 'ground', amountCents: 2_800, date: '2025-03-04' },
  ];
  expect(historyOf(entries).dailyCents).toEqual({ meals: 4_251, ground: 150 });
  const rental: Entry = { category: 'rental_car', amountCents: 42_000, date: '2025-03-04' };
  expect(historyOf([...entries, rental]).dailyCents).toEqual({ meals: 4_251, rental_car: 3_200 });
});

test('counts in dollars, without what has no rate and what was refunded', () => {
  const yen: Entry = { currency: 'JPY', amountCents: 1_800_000, date: '2025-02-03' };
  const refunded: Entry[] = [
    { amountCents: 70_000, shares: [[1, 70_000]] },
    { amountCents: -70_000, date: '2025-05-20', shares: [[1, -70_000]] },
  ];
  expect(historyOf([yen, ...refunded]).dailyCents).toEqual({});
  const rates = { usdRatesByYear: { 2025: { JPY: 0.007 } } };
  expect(historyOf([yen, ...refunded], { rates }).dailyCents).toEqual({ lodging: 900 });
});
