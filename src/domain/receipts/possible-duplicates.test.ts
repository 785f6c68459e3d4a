/*
 * Checks when a stored receipt is offered as a possible duplicate of a new one. The ordinary rule
 * wants equal amounts, similar names and dates at most a day apart. Stays, course fees, foreign
 * money and tips each loosen one part of it, mostly through callbacks that tell how a stored
 * receipt came about. Many cases therefore run twice, with and without the callback, to show that
 * the looser rule does not apply by itself.
 */
import { expect, test } from 'vitest';
import type { Receipt } from '../records/receipt';
import { findPossibleDuplicates } from './possible-duplicates';
import { receiptOf } from './test-records';

test('a purchase may be stored already under a longer name and a day apart', () => {
  const stored = { merchant: 'Shell Oil 123', amountCents: 4200, date: '2025-03-05' };
  // Each of the last three breaks one condition: a cent too much, three days apart, or a name that
  // neither contains "shell" nor is contained in it.
  const receipts = [
    receiptOf({ ...stored, id: 'same' }),
    receiptOf({ ...stored, id: 'dearer', amountCents: 4201 }),
    receiptOf({ ...stored, id: 'later', date: '2025-03-07' }),
    receiptOf({ ...stored, id: 'elsewhere', merchant: 'Harbor Hotel' }),
  ];
  const purchase = {
    merchant: 'SHELL',
    amountCents: 4200,
    date: '2025-03-04',
    category: 'fuel',
  } as const;
  expect(findPossibleDuplicates(purchase, receipts).map(({ id }) => id)).toEqual(['same']);
  // An edited receipt must not be reported as its own duplicate.
  expect(findPossibleDuplicates({ ...purchase, id: 'same' }, receipts)).toEqual([]);
});

// Stays of the same category match by amount alone within six days: 4 March to 10 March is six, to
// 11 March seven. With differing categories the name is needed again, and "hotel" is no part of
// "harborsuites".
test.each([
  ['lodging', 'lodging', '2025-03-10', true],
  ['rental_car', 'rental_car', '2025-02-26', true],
  ['lodging', 'lodging', '2025-03-11', false],
  ['lodging', 'rental_car', '2025-03-05', false],
  ['meals', 'meals', '2025-03-05', false],
] as const)('%s may be stored as %s of another name on %s: %s', (category, as, date, expected) => {
  const bill = { merchant: 'Harbor Suites', amountCents: 54_000, date: '2025-03-04', category };
  const stored = receiptOf({ merchant: 'hotel', amountCents: 54_000, date, category: as });
  expect(findPossibleDuplicates(bill, [stored])).toHaveLength(expected ? 1 : 0);
});

test('a week in a hotel that was typed under its first night may be charged at its end', () => {
  const stay = { merchant: 'Residence Inn', amountCents: 65_500, category: 'lodging' } as const;
  const before = receiptOf({ ...stay, date: '2025-03-01' });
  const typed = receiptOf({ ...stay, date: '2025-03-08' });
  // The charge comes eight days after the typed arrival, past the six days for stays, and the
  // names differ. Only a stay that still awaits its charge can match this late.
  const charge = { ...stay, merchant: 'Marriott', date: '2025-03-16' };
  const awaitsCharge = (stored: Receipt) => stored === typed;
  expect(findPossibleDuplicates(charge, [before, typed], { awaitsCharge })).toEqual([typed]);
  expect(findPossibleDuplicates(charge, [before, typed])).toEqual([]);
  // Seven days before the arrival is too far, since the longer wait runs only forward from it.
  const earlier = { ...charge, date: '2025-03-01' };
  expect(findPossibleDuplicates(earlier, [typed], { awaitsCharge })).toEqual([]);
});

test('the fee of a course may have been paid long before it', () => {
  const fee = receiptOf({ merchant: 'ACP', amountCents: 59_500, date: '2025-12-12' });
  const paid = { merchant: 'ACP Online', amountCents: 59_500, category: 'other' } as const;
  const isCourseFee = (stored: Receipt) => stored === fee;
  const found = (date: string, options = {}) =>
    findPossibleDuplicates({ ...paid, date }, [fee], options);
  // 83 days lie between payment and course, well within the 300 allowed for a course fee; a year
  // is too much.
  expect(found('2025-09-20', { isCourseFee })).toEqual([fee]);
  expect(found('2025-09-20')).toEqual([]);
  // The same course a year ago.
  expect(found('2024-12-12', { isCourseFee })).toEqual([]);
});

test('a charge may be that of a receipt in the money of another country', () => {
  const receipts = [
    receiptOf({ id: 'dinner', merchant: 'Café Lumière', amountCents: 4761, currency: 'cad' }),
    receiptOf({ id: 'other dinner', merchant: 'Luna Tacos', amountCents: 4761, currency: 'CAD' }),
    receiptOf({ id: 'at home', merchant: 'Café Lumière', amountCents: 4761 }),
  ];
  // With another currency the amounts are not compared at all, so 3480 may belong to 4761. Name
  // and date have to decide.
  const purchase = { amountCents: 3480, currency: 'USD', category: 'meals' } as const;
  const isOfCharge = () => true;
  const found = (date: string, options?: { isOfCharge: (stored: Receipt) => boolean }) =>
    findPossibleDuplicates(
      { ...purchase, merchant: 'Cafe Lumiere Toronto', date },
      receipts,
      options,
    ).map(({ id }) => id);
  // Six days after the receipt is the last day that passes.
  expect(found('2025-03-11', { isOfCharge })).toEqual(['dinner']);
  expect(found('2025-03-12', { isOfCharge })).toEqual([]);
  // Without the callback the equal amount is required again, and 3480 is not 4761.
  expect(found('2025-03-05')).toEqual([]);

  // Its paper may also turn up when the charge is a receipt already.
  const charged = receiptOf({ ...purchase, id: 'charged', merchant: 'Cafe Lumiere Toronto' });
  // The same pair with the roles swapped: now the stored receipt is the one in dollars.
  const paper = { ...receipts[0]!, id: 'paper' };
  const isCharged = ({ id }: Receipt) => id === 'charged';
  expect(findPossibleDuplicates(paper, [charged], { isOfCharge: isCharged })).toEqual([charged]);
  expect(findPossibleDuplicates(paper, [charged])).toEqual([]);

  // A week in a hotel is charged at its end.
  const week = receiptOf({
    merchant: 'Hotel Lumière',
    currency: 'CAD',
    date: '2025-03-05',
    category: 'lodging',
    rawText: 'Arrival 2025-03-05, departure 2025-03-12',
  });
  // Without a category the rule for stays can't apply, so a match has to come from the currency
  // rule.
  const charge = { ...purchase, merchant: 'Hotel Lumiere', amountCents: 80_000, category: null };
  // The six days run from the departure on 12 March, so the 13th passes although it is eight days
  // after the arrival, and the 19th is one day too late.
  for (const [date, expected] of [
    ['2025-03-13', [week]],
    ['2025-03-19', []],
  ] as const) {
    expect(findPossibleDuplicates({ ...charge, date }, [week], { isOfCharge })).toEqual(expected);
  }
});

// The fields of a row replace those of a matching paper, so a failing row shows which condition is
// needed.
test.each([
  ['as charged', { amountCents: 5052 }, true],
  ['without the tip', {}, true],
  ['without a third of the amount', { amountCents: 3600 }, false],
  ['six days before', { date: '2025-03-08' }, false],
  ['after the charge', { date: '2025-03-16' }, false],
  ['of a hotel', { category: 'lodging' as const }, false],
  ['of another place', { merchant: 'River Grill' }, false],
])('the paper of a dinner that was entered by its charge may turn up: %s', (_what, fields, is) => {
  const dinner = { merchant: 'Harbor Cafe', category: 'meals' as const };
  const charged = receiptOf({ ...dinner, amountCents: 5052, date: '2025-03-14' });
  // 5052 is 4210 plus a tip of 842, or 20%. For 3600 the tip would be 1452, about 40%, which is
  // not accepted.
  const paper = { ...dinner, amountCents: 4210, date: '2025-03-12', currency: 'USD', ...fields };
  const isOfCharge = () => true;
  expect(findPossibleDuplicates(paper, [charged], { isOfCharge })).toHaveLength(is ? 1 : 0);
  // Two charges are two dinners.
  const isByCharge = true;
  // A new receipt that is itself a charge skips the tip rule, and the amounts differ.
  expect(findPossibleDuplicates(paper, [charged], { isByCharge, isOfCharge })).toEqual([]);
});
