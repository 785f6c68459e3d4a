/*
 * Feeds small hand-made lists of receipts and statement lines to the detector and compares the
 * costs it returns. `charge` and `line` build the two kinds of payment for one merchant, and
 * `found` runs receipts alone and keeps four fields of each cost. The later tests mix both kinds,
 * or use lines alone, to show what is left out as personal, ignored, a card payment or a health
 * premium.
 */
import { expect, test } from 'vitest';
import { receiptOf } from '../receipts/test-records';
import type { CardTransaction } from '../records/card-transaction';
import { unmatchedTransactions } from '../statements/match-transactions';
import { detectRecurringCosts, trackableRecurringCosts } from './detect-recurring-costs';
import { statementCharge } from './recurring-charge';

const charge = (date: string, amountCents = 1999) =>
  receiptOf({ id: date, merchant: 'UpToDate', category: 'other', date, amountCents });

const line = (date: string, amountCents = 1999): CardTransaction => ({
  id: `txn_${date}`,
  date,
  description: 'PAYPAL *UPTODATE 781-392-2000 MA',
  amountCents,
  importedAt: '2025-04-01T12:00:00.000Z',
});

const found = (...dates: (string | [string, number])[]) =>
  detectRecurringCosts(
    dates.map((each) => (typeof each === 'string' ? charge(each) : charge(...each))),
    [],
  ).map(({ cadence, count, typicalCents, nextDueDate }) => [
    cadence,
    count,
    typicalCents,
    nextDueDate,
  ]);

test('a cost that comes back is found, and when it is due again', () => {
  expect(found('2025-01-05', '2025-02-04', '2025-03-06')).toEqual([
    ['monthly', 3, 1999, '2025-04-05'],
  ]);
  expect(found('2025-01-05', '2025-02-04')).toEqual([]);
  // The two lie 362 days apart, and the due date repeats that gap rather than a round 365 days.
  expect(found('2023-06-01', '2024-05-28')).toEqual([['yearly', 2, 1999, '2025-05-25']]);
});

test('the run is the one that keeps closest to its rhythm', () => {
  // Before 2 March both 28 January (33 days) and 1 February (29 days) would fit. The latter is
  // nearer to 30, so the gaps are 31 and 29, with a median of 30.
  expect(found('2025-01-01', '2025-01-28', '2025-02-01', '2025-03-02')).toEqual([
    ['monthly', 3, 1999, '2025-04-01'],
  ]);
});

test('one odd charge does not hide a cost, charges all the time do', () => {
  // One other charge beside a run of three is just allowed: (4 - 3) * 3 is not above 3.
  expect(found('2025-01-05', ['2025-01-20', 9000], '2025-02-04', '2025-03-06')).toEqual([
    ['monthly', 3, 1999, '2025-04-05'],
  ]);
  const weekly = Array.from({ length: 48 }, (_, n) => {
    const month = String(Math.floor(n / 4) + 1).padStart(2, '0');
    return `2025-${month}-${String((n % 4) * 7 + 1).padStart(2, '0')}`;
  });
  // The charges of the 22nd do form a run of 12, but 45 charges fall in its time, and (45 - 12) *
  // 3 is far above 12.
  expect(found(...weekly)).toEqual([]);
});

test('a payment counts once, whether by receipt or statement, and only if it is no private one', () => {
  const receipts = [charge('2025-01-05'), charge('2025-02-04')];
  // The first two lines repeat the receipts, one of them two days late and 101 cents dearer, so
  // just the third adds a charge.
  const lines = [line('2025-01-07', 2100), line('2025-02-04'), line('2025-03-06')];
  expect(detectRecurringCosts(receipts, lines)).toEqual([
    {
      merchantKey: 'uptodate',
      merchant: 'UpToDate',
      cadence: 'monthly',
      category: 'other',
      typicalCents: 1999,
      count: 3,
      lastDate: '2025-03-06',
      nextDueDate: '2025-04-05',
      latestTransactionId: 'txn_2025-03-06',
    },
  ]);
  const personal = receipts.map((each) => ({ ...each, classification: 'personal' as const }));
  expect(detectRecurringCosts(personal, lines.slice(2))).toEqual([]);
  const ignored = { ...line('2025-03-06'), ignoredAt: '2025-04-01T12:00:00.000Z' };
  // Without the ignored line two charges remain, one too few for a monthly cost.
  expect(detectRecurringCosts(receipts, [ignored])).toEqual([]);
});

test('paying a card’s bill is no cost, for that was counted when the card was used', () => {
  const monthly = (description: string) =>
    ['2025-01-05', '2025-02-04', '2025-03-06'].map((date) => ({
      ...line(date, 190_000),
      id: date + description,
      description,
    }));
  const lines = [
    'WF CREDIT CARD AUTO PAY',
    'CHASE CREDIT CRD EPAY',
    'COMCAST AUTOPAY',
    'CREDIT CARD READER RENTAL',
  ].flatMap(monthly);
  const costs = ['Comcast Autopay', 'Credit Card Reader Rental'];
  expect(detectRecurringCosts([], lines).map(({ merchant }) => merchant)).toEqual(costs);
  // The list of unmatched lines must leave out the same card payments.
  const unmatched = unmatchedTransactions(lines, []).map(statementCharge);
  expect(new Set(unmatched.map(({ merchant }) => merchant))).toEqual(new Set(costs));
});

test('health premiums are no cost to record, for the tax summary deducts what is entered there', () => {
  const monthly = (description: string) =>
    ['2025-01-05', '2025-02-04', '2025-03-06'].map((date) => ({
      ...line(date, 64_000),
      id: date + description,
      description,
    }));
  const premiums = ['AETNA INTERNET PMT', 'BCBSMN WEB PMT', 'KAISER DUES', 'UHC PREMIUM'];
  // One of these shares its first word with a premium above, so that word alone must not decide.
  const others = ['COX ANTHEM AZ', 'KAISER CME', 'MEDPRO GROUP'];
  const costs = trackableRecurringCosts([], [...premiums, ...others].flatMap(monthly));
  expect(costs.map(({ merchant }) => merchant)).toEqual([
    'Cox Anthem',
    'Kaiser Cme',
    'Medpro Group',
  ]);
});
