/*
 * Checks the profit and loss record and its printed page, from the sums of a whole year to the
 * exact wording of the warnings. The statements start from the records of the test year, with some
 * lists replaced where a case needs it. One test also holds the hours against the summary by
 * state, so that two reports on the same shifts can't disagree.
 */
import { expect, test } from 'vitest';
import { allocationOf, receiptOf } from '../receipts/test-records';
import { AFTER_THE_YEAR, YEAR, YEAR_OPTIONS, YEAR_RECORDS } from '../reports/test-year';
import { allDayShiftOf, shiftOf } from '../shifts/test-records';
import { buildStateSummary } from '../tax/state-summary';
import type { EarningsInputs } from './earnings-summary';
import { buildProfitAndLoss } from './profit-and-loss';
import { profitAndLossToHtml } from './profit-and-loss-page';

const YEAR_INPUTS: EarningsInputs = { ...YEAR_RECORDS, rates: YEAR_OPTIONS };

/**
 * A list given in `changes` replaces that of the test year as a whole; the lists not given stay.
 */
const statementOf = (changes: Partial<EarningsInputs> = {}) =>
  buildProfitAndLoss(YEAR, { ...YEAR_INPUTS, ...changes }, AFTER_THE_YEAR);

test('the profit and loss of a year, reckoned by hand', () => {
  const statement = statementOf();
  // The categories run from the largest down and add up to 168,000, which leaves 739,500 of
  // 907,500. The hospital rows carry only 91,000 of these costs, as the rest is not matched to
  // their shifts.
  expect(statement).toMatchObject({
    grossCents: 907_500,
    expenses: [
      { label: 'Lodging', cents: 75_000 },
      // The first flight was refunded.
      { label: 'Airfare', cents: 41_000 },
      { label: 'Licensing', cents: 30_000 },
      // Mercy has paid 200 of the car back.
      { label: 'Rental car', cents: 10_000 },
      { label: 'Meals', cents: 8_000 },
      { label: 'Fuel', cents: 4_000 },
    ],
    expensesCents: 168_000,
    netCents: 739_500,
  });

  const page = profitAndLossToHtml(statement);
  expect(page).toContain('4 worked shifts · 36.5 h</p>');
  expect(page).toContain('Hours leave out 1 all-day shift.');
  expect(page).toContain('<td>Expenses you bear</td><td class="n">-$1,680.00</td>');
  expect(page).toContain('<td class="n">$127.81/h</td><td class="n">24 days</td>');
  // Birch Valley's row: no hourly figure, because its shift lasts whole days, and no paid invoice
  // to average.
  expect(page).toContain('<td class="n">—</td><td class="n">—</td>');
  expect(page).not.toContain('in gross');
});

test('hours are the same here and by state, where each row is rounded', () => {
  // Each shift lasts 10 hours and 3 minutes, or 10.05 hours, and rounds to 10.1. The total is
  // rounded once, from 30.15 to 30.2; the sum of the rounded rows would be 30.3.
  const shifts = ['Austin, TX', 'Ames, IA', 'Reno, NV'].map((location, i) =>
    shiftOf(location, `2026-03-0${i + 1} 07:00`, `2026-03-0${i + 1} 17:03`, { location }),
  );
  const states = buildStateSummary(YEAR, { ...YEAR_INPUTS, shifts }, AFTER_THE_YEAR);
  expect(states.rows.map(({ hours }) => hours)).toEqual([10.1, 10.1, 10.1]);
  expect(states.totals.hours).toBe(30.2);
  expect(statementOf({ shifts }).earnings.totals.hours).toBe(30.2);
});

test('the page says what its sums leave out, each thing once', () => {
  // The same hotel twice, in two years: CAD has a rate for 2026 but none for 2025.
  const hotel = { currency: 'CAD', amountCents: 20_000 };
  const page = profitAndLossToHtml(
    statementOf({
      shifts: [
        shiftOf('january', '2026-01-02 07:00', '2026-01-02 19:00', { hospitalId: 'mercy' }),
        allDayShiftOf('whole', ['2026-03-03', '2026-03-04'], '-06:00', { assignmentId: 'week' }),
      ],
      receipts: [
        receiptOf({ ...hotel, id: 'december', date: '2025-12-31' }),
        receiptOf({ ...hotel, id: 'march', date: '2026-03-03' }),
        receiptOf({ id: 'refund', date: '2026-03-03', category: 'airfare', amountCents: -5_000 }),
      ],
      allocations: [
        allocationOf({ receiptId: 'december', shiftId: 'january', amountCents: 20_000 }),
        allocationOf({ id: 'a2', receiptId: 'march', shiftId: 'whole', amountCents: 20_000 }),
      ],
    }),
  );
  // The last warning is the disclaimer and is cut off. The March receipt counts both in the
  // statement and with its shift, yet its rate is named once. The December one lies outside the
  // year and comes in only through the January shift.
  expect(page.match(/<p class="warn">.*?<\/p>/g)?.slice(0, -1)).toEqual([
    '<p class="warn">1 worked shift without a pay rate not included in gross.</p>',
    '<p class="warn">1 worked shift without hours not included in gross.</p>',
    '<p class="warn">Converted to USD at your rates: CAD 2026 at 0.75.</p>',
    '<p class="warn">Receipts in CAD 2025 are left out of these totals until you enter a USD rate for that year.</p>',
  ]);
  // A refund without its purchase leaves the category below zero: money that came back.
  expect(page).toContain('<td>Airfare</td><td class="n">-$50.00</td>');
});
