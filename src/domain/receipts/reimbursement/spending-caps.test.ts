/*
 * Checks when spending in a category goes over the daily cap of an assignment. Some tests hand
 * prepared lines straight to the grouping, others start from one receipt, which first has to find
 * its assignment, the other receipts that count with it and its rate. Ordinary categories are
 * added up by day, stays over the whole assignment.
 */
import { expect, test } from 'vitest';
import { assignmentOf } from '../../shifts/test-records';
import { receiptOf } from '../test-records';
import { capWarnings, capWarningText, receiptCapWarning } from './spending-caps';

/**
 * The fields come last, so an amount among them replaces the one passed before.
 */
const meal = (id: string, amountCents: number, fields = {}) =>
  receiptOf({ id, amountCents, category: 'meals', classification: 'reimbursable', ...fields });

const line = (receiptId: string, amountCents: number, fields = {}) => ({
  ...meal(receiptId, amountCents, fields),
  receiptId,
});

const WEEK = { startDate: '2025-03-03', endDate: '2025-03-09' };

test('a day is over the cap of a category by all that its receipts spent', () => {
  // A cap of 0 counts as no cap, so the garage gives no warning, and neither does the taxi, whose
  // category has none.
  const caps = { meals: 6000, lodging: 10_000, parking: 0 };
  const warnings = capWarnings(
    [
      line('late', 6001, { date: '2025-03-06' }),
      // One receipt in two shares.
      line('a', 4000),
      line('a', 1200),
      line('b', 2000),
      line('own', 9000, { classification: 'personal' }),
      line('hotel', 10_000, { category: 'lodging' }),
      line('garage', 100, { category: 'parking' }),
      line('taxi', 100, { category: 'ground' }),
    ],
    caps,
    WEEK,
  );
  // Both shares of 'a' count: 4000 + 1200 + 2000 is 7200, 1200 over the cap. The hotel is a stay
  // and has the cap of eight days to fill.
  expect(warnings).toMatchObject([
    { date: '2025-03-05', capCents: 6000, spentCents: 7200, overCents: 1200 },
    { date: '2025-03-06', overCents: 1 },
  ]);
  expect(warnings[0]?.receiptIds).toEqual(['a', 'b']);
  expect(warnings.map(capWarningText)[0]).toBe('$12.00 over the $60.00 daily cap ($72.00 spent)');
});

test('a stay is over the cap by all nights of its assignment, and the one before', () => {
  const bill = (id: string, amountCents: number, date: string) =>
    line(id, amountCents, { date, category: 'lodging' });
  const warningsOf = (...lines: ReturnType<typeof bill>[]) =>
    capWarnings(lines, { lodging: 13_000 }, WEEK);
  expect(warningsOf(bill('week', 87_500, '2025-03-09'))).toEqual([]);
  // The week has seven days and the night before makes eight: 8 × 13,000 is 104,000. Spending just
  // that is not over.
  expect(warningsOf(bill('week', 104_000, '2025-03-02'))).toEqual([]);

  const [warning, ...others] = warningsOf(
    bill('rest', 32_500, '2025-03-07'),
    bill('week', 87_500, '2025-03-02'),
  );
  expect(others).toEqual([]);
  expect(warning).toMatchObject({ date: '2025-03-02', receiptIds: ['rest', 'week'] });
  expect(warning && capWarningText(warning)).toBe(
    '$160.00 over the $130.00 daily cap ($1,200.00 spent in 8 days)',
  );

  // The start then serves as the last day too, which leaves that day and the night before it.
  const endsTooEarly = { startDate: '2025-03-03', endDate: '2025-02-03' };
  expect(
    capWarnings([bill('week', 87_500, '2025-03-02')], { lodging: 13_000 }, endsTooEarly),
  ).toMatchObject([{ days: 2 }]);

  // Each of the bills says so on its own screen, also that of the night before.
  const assignments = [assignmentOf('a', { ...WEEK, spendingCaps: { lodging: 13_000 } })];
  const receipts = [
    bill('week', 87_500, '2025-03-02'),
    bill('rest', 32_500, '2025-03-07'),
    bill('earlier', 90_000, '2025-03-01'),
  ].map((each) => ({ ...each, id: each.receiptId }));
  // The first two make 120,000, which is 16,000 over. The day after 'earlier' is still before the
  // start, so that bill finds no assignment and adds nothing to the others.
  expect(
    receipts.map((each) => receiptCapWarning(each, { receipts, assignments })?.overCents),
  ).toEqual([16_000, 16_000, undefined]);
});

test('a receipt is measured by the assignment under way on its day', () => {
  const march = { startDate: '2025-03-01', endDate: '2025-03-31' };
  const caps = (cents: number) => ({ ...march, spendingCaps: { meals: cents } });
  const assignments = [
    assignmentOf('before', { ...caps(1), endDate: '2025-03-04' }),
    assignmentOf('closed', { ...caps(5000), status: 'closed' }),
    assignmentOf('active', caps(6000)),
  ];
  const receipts = [meal('a', 4000), meal('b', 2500), meal('yesterday', 1, { date: '2025-03-04' })];
  const warning = (id: string, fields = {}) =>
    receiptCapWarning(meal(id, 2500, fields), { receipts, assignments });
  // The saved 'b' gives way to the one passed in, or its 2500 would count twice: 4000 + 2500 is
  // 500 over.
  expect(warning('b')).toMatchObject({ capCents: 6000, overCents: 500, receiptIds: ['a', 'b'] });
  expect(warning('b', { classification: 'personal' })).toBeNull();
  expect(receiptCapWarning(meal('b', 2500), { receipts, assignments: [] })).toBeNull();

  const dinner = { amountCents: 900_000, currency: 'JPY' };
  expect(warning('b', dinner)).toBeNull();
  const rates = { usdRates: { JPY: 0.0067 } };
  // 900,000 × 0.0067 is 6030, and with the 4000 of 'a' 10,030.
  expect(receiptCapWarning(meal('b', 0, dinner), { receipts, assignments, rates })).toMatchObject({
    spentCents: 10_030,
  });
  // The others of its day are over the cap without it.
  const spent = [...receipts, meal('c', 2500)];
  // Without a rate 'd' drops out of the lines. The other three come to 9000, but a warning that
  // doesn't name the receipt itself is not shown for it.
  expect(receiptCapWarning(meal('d', 0, dinner), { receipts: spent, assignments })).toBeNull();
  expect(
    receiptCapWarning(meal('b', 2500), { receipts, assignments: assignments.slice(0, 2) }),
  ).toMatchObject({ capCents: 5000 });
});
