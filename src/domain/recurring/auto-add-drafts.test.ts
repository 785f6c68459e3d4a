/*
 * Checks for which due dates dueAutoAddDrafts makes a draft, and with what amount. One monthly
 * series runs through the tests, and the calls lay a day and some stored records over NOTHING.
 * Where just the dates matter, dueOn reduces the drafts to them.
 */
import { expect, test } from 'vitest';
import { receiptOf } from '../receipts/test-records';
import type { RecurringSeries } from '../records/recurring-series';
import { dueAutoAddDrafts } from './auto-add-drafts';

/**
 * autoAddFrom, 20 March, lies past the anchor, so the first due date to count is 10 April.
 */
const SERIES: RecurringSeries = {
  id: 'uptodate',
  merchant: 'UpToDate',
  cadence: 'monthly',
  category: 'other',
  typicalCents: 1000,
  anchorDate: '2025-03-10',
  autoAdd: true,
  autoAddFrom: '2025-03-20',
  createdAt: '2025-03-20T15:00:00.000Z',
  updatedAt: '2025-03-20T15:00:00.000Z',
};

const NOTHING = { series: [SERIES], receipts: [], transactions: [], drafts: [], knownDraftIds: [] };

/** The due dates for which drafts are made, in the afternoon of a day. */
const dueOn = (day: string, stored: Partial<Parameters<typeof dueAutoAddDrafts>[0]> = {}) =>
  dueAutoAddDrafts({ ...NOTHING, now: `${day}T20:00:00.000Z`, ...stored }).map(
    ({ autoAdded }) => autoAdded?.dueDate,
  );

test('a draft is made on the due date, for the user to confirm amount and day', () => {
  expect(dueOn('2025-04-09')).toEqual([]);
  expect(dueAutoAddDrafts({ ...NOTHING, now: '2025-04-10T20:00:00.000Z' })).toEqual([
    {
      id: 'autoadd:uptodate:2025-04',
      source: 'manual',
      fields: {
        merchant: { value: 'UpToDate', confidence: 0.9 },
        amountCents: { value: 1000, confidence: 0.5 },
        taxCents: { value: null, confidence: 1 },
        date: { value: '2025-04-10', confidence: 0.5 },
        category: { value: 'other', confidence: 0.9 },
      },
      rawText: '',
      // Midnight where the user is.
      receivedAt: '2025-04-10T05:00:00.000Z',
      autoAdded: { seriesId: 'uptodate', dueDate: '2025-04-10' },
    },
  ]);
  expect(dueOn('2025-04-10', { series: [{ ...SERIES, autoAdd: false }] })).toEqual([]);
  // What was bought with the card counts already.
  const bill = { ...SERIES, merchant: 'Wf Credit Card Auto Pay' };
  expect(dueOn('2025-04-10', { series: [bill] })).toEqual([]);
});

test('after an absence only the latest three periods count, drafted ones among them', () => {
  const latest = ['2025-07-10', '2025-08-10', '2025-09-10'];
  expect(dueOn('2025-09-15')).toEqual(latest);
  // August is taken out after the cut to three, so June doesn't move up in its place.
  expect(dueOn('2025-09-15', { knownDraftIds: ['autoadd:uptodate:2025-08'] })).toEqual([
    latest[0],
    latest[2],
  ]);
  // The draft's id on the receipt settles July, though the merchant is another one.
  const saved = receiptOf({ draftId: 'autoadd:uptodate:2025-07', merchant: 'Other' });
  expect(dueOn('2025-09-15', { receipts: [saved] })).toEqual(latest.slice(1));
});

test('a charge recorded around the due date stands for it', () => {
  const receipt = (amountCents: number, date: string) =>
    receiptOf({ merchant: 'UPTODATE', amountCents, date });
  // 1250 is still similar to the usual 1000, and 1260 no longer is. On 30 March the amount fits,
  // but 11 days before the due date is too early.
  expect(dueOn('2025-04-10', { receipts: [receipt(1250, '2025-04-07')] })).toEqual([]);
  expect(dueOn('2025-04-10', { receipts: [receipt(1260, '2025-04-07')] })).toHaveLength(1);
  expect(dueOn('2025-04-10', { receipts: [receipt(1000, '2025-03-30')] })).toHaveLength(1);

  // Nine days early is still near enough, and an ignored line counts as a payment, too.
  const line = {
    id: 'txn_1',
    date: '2025-04-01',
    description: 'PAYPAL *UPTODATE 781-392-2000 MA',
    amountCents: 1000,
    importedAt: SERIES.createdAt,
    ignoredAt: SERIES.createdAt,
  };
  expect(dueOn('2025-04-10', { transactions: [line] })).toEqual([]);
});

test('after a rise in price, only the first month asks for its receipt', () => {
  const paid = (date: string, amountCents: number) =>
    receiptOf({ id: date, merchant: 'UpToDate', date, amountCents });
  const receipts = [
    paid('2025-03-10', 1000),
    paid('2025-04-10', 1500),
    paid('2025-05-12', 1500),
    // Something else was bought there.
    paid('2025-05-25', 40_000),
    paid('2025-06-09', 1500),
    // The old price again.
    paid('2025-07-09', 1000),
  ];
  // April's 1500 is compared with March's 1000 and isn't similar, so its draft stays. May is
  // compared with April's 1500. June finds 1500 and 40,000 in the period before it, and one
  // similar price is enough.
  expect(dueOn('2025-06-20', { receipts })).toEqual(['2025-04-10']);
  // April is no longer among the latest three, and July is settled by the usual 1000 without a
  // look at earlier prices.
  expect(dueOn('2025-07-20', { receipts })).toEqual([]);

  // The next one that is missing has the price of the last, here known from a statement.
  const line = {
    id: 'txn_1',
    date: '2025-06-10',
    description: 'PAYPAL *UPTODATE 781-392-2000 MA',
    amountCents: 1600,
    importedAt: SERIES.createdAt,
  };
  const drafts = dueAutoAddDrafts({
    ...NOTHING,
    receipts: receipts.slice(0, 3),
    transactions: [line],
    now: '2025-08-15T20:00:00.000Z',
  });
  // June's 1600 passes as similar to May's 1500. July takes its price from June. August finds
  // nothing paid in the period before it and goes back one more, to the same 1600.
  expect(drafts.map(({ fields }) => [fields.date.value, fields.amountCents.value])).toEqual([
    ['2025-07-10', 1600],
    ['2025-08-10', 1600],
  ]);
});
