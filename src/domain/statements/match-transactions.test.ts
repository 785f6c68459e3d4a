/*
 * Checks how card charges find their receipts and which are reported as lacking one. A score
 * weighs amount, day and name of one pair, matching then shares out the receipts over the whole
 * list, and what is left over is offered to the assignment that explains it. The builders make a
 * charge and a receipt that agree in everything, so each test names only what differs.
 */
import { expect, test } from 'vitest';
import { addDays } from '../dates/calendar-days';
import { shiftOn } from '../receipts/test-records';
import type { CardTransaction } from '../records/card-transaction';
import { assignmentOf } from '../shifts/test-records';
import {
  matchTransactions,
  transactionMatchScore,
  unmatchedTransactions,
} from './match-transactions';
import { missingReceiptCandidates } from './missing-receipts';

/**
 * Spread into a context, so that a test fills in only the lists that it is about.
 */
const NO_RECORDS = { shifts: [], assignments: [], hospitals: [], receipts: [], allocations: [] };

/**
 * Pairs are reported by id, so tests with several charges must give each its own.
 */
const charge = (fields: Partial<CardTransaction>): CardTransaction => ({
  id: 'txn_1',
  date: '2026-03-14',
  description: 'SQ *HARBOR CAFE',
  amountCents: 4000,
  importedAt: '2026-03-20T12:00:00.000Z',
  ...fields,
});

const receipt = (fields: object = {}) => ({
  id: 'receipt_1',
  date: '2026-03-14',
  merchant: 'Harbor Cafe',
  amountCents: 4000,
  ...fields,
});

// The scores can be read as losses from 1. An amount slightly off costs 0.15 and a tip 0.3; a
// foreign name costs 0.2 and half a name 0.1; one day costs 0.1, three days 0.2, and four or five
// days later 0.3. Half a name with a tip is thus 1 - 0.3 - 0.1 = 0.6. Beyond the limits of amount
// or day the score is 0, however well the rest fits.
test.each([
  ['the same in all', {}, 1],
  ['a tip of 20% on the card', { amountCents: 4800 }, 0.7],
  ['a tip of 30%', { amountCents: 5200 }, 0.7],
  ['more than any tip', { amountCents: 5300 }, 0],
  ['a little less', { amountCents: 3900 }, 0.85],
  ['much less', { amountCents: 3500 }, 0],
  ['another name, three days later', { date: '2026-03-17', description: 'GREEN GROCER' }, 0.6],
  ['booked after a long weekend', { date: '2026-03-19' }, 0.7],
  ['so late under another name', { date: '2026-03-18', description: 'GREEN GROCER' }, 0.5],
  ['six days later', { date: '2026-03-20' }, 0],
  ['three days before', { date: '2026-03-11' }, 0.8],
  ['four days before', { date: '2026-03-10' }, 0],
  [
    'nearly the amount, a day later',
    { amountCents: 4050, date: '2026-03-15', description: 'X' },
    0.55,
  ],
  ['nearly the amount, the same day', { amountCents: 4050, description: 'X' }, 0.65],
  ['half of the name', { amountCents: 4800, description: 'HARBOR 2231' }, 0.6],
])('%s scores as it should', (_what, fields, score) => {
  // Compared exactly, so a score that carries a floating-point remainder fails.
  expect(transactionMatchScore(charge(fields), receipt())).toBe(score);
});

test('chains are known by any of their names', () => {
  const residence = charge({ amountCents: 4100, description: 'RESIDENCE INN AUSTIN' });
  // The two names share no word, yet only the amount, 2.5% higher, costs anything.
  expect(transactionMatchScore(residence, receipt({ merchant: 'Marriott' }))).toBe(0.85);
});

test('each receipt goes to the likeliest charge, and among equals to the first', () => {
  const charges = [
    charge({ id: 'tipped', amountCents: 4800 }),
    charge({ id: 'first' }),
    charge({ id: 'second' }),
  ];
  expect([...matchTransactions(charges, [receipt()])]).toEqual([['first', 'receipt_1']]);

  // One of the next day stands first in the list.
  const receipts = [
    receipt({ id: 'late', date: '2026-03-15' }),
    receipt({ id: 'a' }),
    receipt({ id: 'b' }),
  ];
  // Spread into an array, the pairs are compared in order too: the likeliest come first, although
  // the tipped charge leads the list.
  expect([...matchTransactions(charges, receipts)]).toEqual([
    ['first', 'a'],
    ['second', 'b'],
    ['tipped', 'late'],
  ]);
});

// By score alone each charge would take the receipt of its own day, which belongs to the next
// charge. That of 8 March would be left with the receipt of 2 March, six days away and out of
// reach. All six are served only if receipts are passed back along the row.
test('where one price is paid each day, a later charge leaves its receipt to the one before', () => {
  const days = ['2026-03-02', '2026-03-03', '2026-03-04', '2026-03-05', '2026-03-06', '2026-03-07'];
  const receipts = days.map((date) => receipt({ id: date, date }));
  const charges = days.map((date) => charge({ id: date, date: addDays(date, 1) }));
  expect(unmatchedTransactions(charges, receipts)).toEqual([]);
});

test('what was taken off a bill was charged all the same', () => {
  const flight = charge({ amountCents: 41_260 });
  // A receipt that now counts 20,630, while its first reading had the given amount.
  const cutFrom = (amountCents: number) => ({
    amountCents: 20_630,
    original: { source: 'camera' as const, capturedAt: '', values: { amountCents } },
  });
  expect(transactionMatchScore(flight, receipt(cutFrom(41_260)))).toBe(1);
  expect(transactionMatchScore(flight, receipt({ amountCents: 20_630 }))).toBe(0);
  // Corrected upwards, the first reading was wrong.
  const misread = charge({ amountCents: 2063 });
  expect(transactionMatchScore(misread, receipt(cutFrom(2063)))).toBe(0);
  // The first reading is higher here too, but a negative amount is no bill that was cut.
  const refund = { ...cutFrom(41_260), amountCents: -41_260 };
  expect(transactionMatchScore(flight, receipt(refund))).toBe(0);
});

/** The bill of some nights, dated on the first one. */
const stay = (date: string, nights: number, fields: object = {}) =>
  receipt({
    id: date,
    date,
    merchant: 'Riverton Suites',
    amountCents: 78_229,
    category: 'lodging',
    rawText: `Arrival ${date}, departure ${addDays(date, nights)}, points expire 2027-12-31`,
    ...fields,
  });

const hotelCharge = (date: string) =>
  charge({ id: date, date, description: 'RIVERTON SUITES 8812', amountCents: 78_229 });

// Seven nights from 9 August end on the 16th, so a charge on the 17th is one day late and scores
// 0.9. A last day is believed up to 31 days after the first, which also keeps out the expiry date
// of the points. Where the text does not count, the charge is eight days from the bill's date and
// scores 0.
test.each([
  ['a week, paid at its end', stay('2026-08-09', 7), '2026-08-17', 0.9],
  ['a month', stay('2026-08-01', 31), '2026-09-01', 1],
  ['more than a month', stay('2026-08-01', 32), '2026-09-02', 0],
  ['a car', stay('2026-08-09', 7, { category: 'rental_car' }), '2026-08-17', 0.9],
  ['a meal', stay('2026-08-09', 7, { category: 'meals' }), '2026-08-17', 0],
  ['a stay typed without its text', stay('2026-08-09', 7, { rawText: undefined }), '2026-08-17', 0],
])('a stay is paid on the last day that its bill names: %s', (_what, bill, date, score) => {
  expect(transactionMatchScore(hotelCharge(date), bill)).toBe(score);
});

/**
 * Seven days apart, so that each stay ends on the day on which the next begins.
 */
const WEEKS = ['2026-08-02', '2026-08-09', '2026-08-16', '2026-08-23', '2026-08-30'];

// The bill of 16 August is left out. Paid on arrival, its charge falls on the last day of the stay
// before; paid at the end, on the first day of the stay after. Either bill could seem to fit and
// push the gap to another week, so the row has to be judged as a whole.
test.each([
  ['at the end', 7, 0],
  ['the day after', 8, 0],
  ['on arrival', 0, 0],
  ['at the end, when the bill was printed', 7, 7],
  ['on arrival, and printed at the end', 0, 7],
])('of weeks at one price, the one without its bill is listed: paid %s', (_when, paid, printed) => {
  // Printing moves only the bill's date; its text still names the true arrival and departure.
  const bills = WEEKS.filter((_, week) => week !== 2).map((date) =>
    stay(date, 7, { date: addDays(date, printed) }),
  );
  const charges = WEEKS.map((date) => hotelCharge(addDays(date, paid)));
  expect(unmatchedTransactions(charges, bills)).toEqual([charges[2]]);
});

test('a bill that was cut for private use was paid on the same day as the others of its price', () => {
  const bills = WEEKS.map((date, week) =>
    stay(date, 7, {
      amountCents: week === 2 ? 39_115 : 78_229,
      original: { source: 'camera', capturedAt: '', values: { amountCents: 78_229 } },
    }),
  );
  // The charges fall on the days of arrival. The cut bill has to count with its first 78,229, or
  // its charge would find no receipt of that price.
  expect(unmatchedTransactions(WEEKS.map(hotelCharge), bills)).toEqual([]);
});

test('a link holds, also on an ignored charge, as long as its receipt exists', () => {
  const ignoredAt = '2026-03-21T12:00:00.000Z';
  // At 1 cent this charge would score 0 against the receipt, so only the link can win it over the
  // better one.
  const linked = charge({ id: 'linked', amountCents: 1, receiptId: 'receipt_1', ignoredAt });
  const charges = [charge({ id: 'better', date: '2026-03-15' }), linked];
  expect([...matchTransactions(charges, [receipt()])]).toEqual([['linked', 'receipt_1']]);
  expect(unmatchedTransactions(charges, [receipt()]).map(({ id }) => id)).toEqual(['better']);

  // A link to a receipt that is gone binds nothing, and the charge is matched like any other.
  const orphan = charge({ id: 'orphan', receiptId: 'deleted' });
  expect([...matchTransactions([orphan], [receipt()])]).toEqual([['orphan', 'receipt_1']]);
  expect(unmatchedTransactions([{ ...orphan, ignoredAt }], [receipt()])).toEqual([]);
});

// Charges of the same day keep the order of the list, so 0 stays before 2.
test('unmatched charges come in the order of their days', () => {
  const dates = ['2026-03-14', '2026-01-02', '2026-03-14'];
  const charges = dates.map((date, n) => charge({ id: `${n}`, date }));
  expect(unmatchedTransactions(charges, []).map(({ id }) => id)).toEqual(['1', '0', '2']);
});

// The flight is three days before the start and still counts, while four days are too many. A ride
// on the day after the end counts as well, but a dinner has to fall within the assignment's own
// days.
test('an assignment explains a flight days before it, but no dinner', () => {
  const charges = [
    charge({ id: 'too early', date: '2026-03-06', description: 'DELTA AIR LINES' }),
    charge({ id: 'flight', date: '2026-03-07', description: 'DELTA AIR LINES' }),
    charge({ id: 'dinner before', date: '2026-03-09', description: 'HARBOR CAFE' }),
    charge({ id: 'dinner', date: '2026-03-10', description: 'HARBOR CAFE' }),
    charge({ id: 'ride home', date: '2026-03-13', description: 'UBER TRIP' }),
    charge({ id: 'dinner after', date: '2026-03-13', description: 'HARBOR CAFE' }),
  ];
  const assignment = assignmentOf('a', { startDate: '2026-03-10', endDate: '2026-03-12' });
  const context = { ...NO_RECORDS, assignments: [assignment] };
  expect(missingReceiptCandidates(charges, assignment, context).map(({ id }) => id)).toEqual([
    'flight',
    'dinner',
    'ride home',
  ]);
});

test.each([
  ['the shift that it fits best', '2026-03-10', 'long'],
  ['the one that began last, without such a shift', '2026-03-14', 'late'],
])('a charge in the days of several assignments is listed once: under %s', (_rule, date, owner) => {
  // Both assignments cover both dates. The one that began last would win each time, were it not
  // for the shift on 10 March.
  const assignments = [
    assignmentOf('late', { startDate: '2026-03-09', endDate: '2026-03-20' }),
    assignmentOf('long', { startDate: '2026-02-01', endDate: '2026-04-30' }),
  ];
  const shifts = [shiftOn('2026-03-10', { id: 's', assignmentId: 'long' })];
  const context = { ...NO_RECORDS, assignments, shifts };
  // Each assignment is asked on its own, so a charge claimed by both would show up here as two
  // owners.
  const listed = assignments.filter(
    (assignment) => missingReceiptCandidates([charge({ date })], assignment, context).length > 0,
  );
  expect(listed.map(({ id }) => id)).toEqual([owner]);
});
