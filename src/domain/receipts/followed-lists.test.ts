/*
 * Checks lists of receipts and shares that are carried over from one call to the next. One test
 * applies a chain of edits and, after each, compares every list with one worked out from scratch.
 * The other checks the opposite risk, that too much is made anew: what an edit leaves alone must
 * be the very same object. Both depend on calls in sequence, since the lists under test go on from
 * the call before.
 */
import { expect, test } from 'vitest';
import type { Allocation } from '../records/allocation';
import type { Receipt } from '../records/receipt';
import { compareText } from '../text/compare-text';
import { allocatedCents, isUnmatchedIn, receiptStatus } from './matching/allocations';
import { sharesByShift } from './matching/shift-shares';
import type { PaidBack } from './matching/shiftless-costs';
import { unmatchedReceipts } from './matching/unmatched-receipts';
import { receiptViews, unmatchedViews } from './receipt-views';
import { allocationOf, receiptOf } from './test-records';

// These lists go on from their last version. Whatever was edited in between, they must hold what
// they would hold if they were made anew.

type Records = { receipts: Receipt[]; allocations: Allocation[]; paidBack: PaidBack };

/**
 * Stays within days 1 to 28, so that every number gives a valid date.
 */
const day = (n: number) => `2025-03-${String((n % 28) + 1).padStart(2, '0')}`;
/**
 * Multiples of 7 fall on just four dates, so many receipts tie. Numbers 28 apart also share their
 * creation time, which leaves the id to decide the order.
 */
const receipt = (n: number, fields: Partial<Receipt> = {}) =>
  receiptOf({ id: `r${n}`, date: day(n * 7), createdAt: `${day(n)}T10:00:00.000Z`, ...fields });
const share = (n: number, shift: number, amountCents = 500) =>
  allocationOf({ id: `a${n}-${shift}`, receiptId: `r${n}`, shiftId: `s${shift}`, amountCents });

/**
 * Returns only the lists that change; the others stay the same objects, as they would between two
 * real calls.
 */
type Edit = (records: Records) => Partial<Records>;

const editing =
  (id: string, fields: Partial<Receipt>): Edit =>
  ({ receipts }) => ({
    receipts: receipts.map((one) => (one.id === id ? { ...one, ...fields } : one)),
  });

/**
 * The order matters, since each edit works on the result of those before. Receipt 300 must exist
 * before its first share, and r241 must be a licensing fee before the rule pays such fees back.
 */
const edits: [string, Edit][] = [
  ['nothing', () => ({})],
  ['an amount', editing('r3', { amountCents: 9 })],
  ['a date', editing('r5', { date: day(0) })],
  [
    'several at once',
    ({ receipts }) => ({
      receipts: receipts.map((one, at) => (at % 9 ? one : { ...one, reimbursement: 'submitted' })),
    }),
  ],
  ['a new one', ({ receipts }) => ({ receipts: [receipt(300), ...receipts] })],
  ['its first share', ({ allocations }) => ({ allocations: [...allocations, share(300, 2)] })],
  [
    'a deleted one with its shares',
    ({ receipts, allocations }) => ({
      receipts: receipts.filter(({ id }) => id !== 'r4'),
      allocations: allocations.filter(({ receiptId }) => receiptId !== 'r4'),
    }),
  ],
  [
    'a deleted one whose shares stay behind',
    ({ receipts }) => ({ receipts: receipts.filter(({ id }) => id !== 'r6') }),
  ],
  ['a dismissal', editing('r240', { dismissedAt: day(1) })],
  ['fees', editing('r241', { category: 'licensing', classification: 'tax_deductible' })],
  ['a rule that pays them back', () => ({ paidBack: new Set(['licensing']) })],
  ['all', ({ receipts }) => ({ receipts: receipts.map((one) => ({ ...one, notes: 'x' })) })],
];

test('after every edit the lists are as if made anew', () => {
  // The shares reach only r0 to r229, so r230 to r249 start without any; the dismissal and the
  // fees fall on two of these. Some shares are of 0 cents.
  let records: Records = {
    receipts: Array.from({ length: 250 }, (_, n) => receipt(n)),
    allocations: Array.from({ length: 400 }, (_, n) => share(n % 230, n % 12, (n % 5) * 100)),
    paidBack: new Set(),
  };
  for (const [name, edit] of edits) {
    records = { ...records, ...edit(records) };
    const { receipts, allocations, paidBack } = records;
    // The expected list asks for each receipt on its own and sorts the whole, newest first, with
    // nothing kept from the last round.
    const views = receipts
      .map((one) => ({
        ...one,
        status: receiptStatus(one, allocations, paidBack),
        allocatedCents: allocatedCents(one.id, allocations),
      }))
      .sort(
        (a, b) =>
          compareText(b.date, a.date) ||
          compareText(b.createdAt, a.createdAt) ||
          compareText(a.id, b.id),
      );
    expect(receiptViews(receipts, allocations, paidBack), name).toEqual(views);
    expect(unmatchedViews(receipts, allocations, paidBack), name).toEqual(
      views.filter(({ status }) => status === 'unmatched'),
    );
    // These stay in the order of the records, not by date.
    expect(unmatchedReceipts(receipts, allocations, paidBack), name).toEqual(
      receipts.filter(isUnmatchedIn(allocations, paidBack)),
    );

    // Shares whose receipt is gone, as those of r6 after its deletion, belong to no shift's list.
    const held = allocations.flatMap((allocation) => {
      const own = receipts.find(({ id }) => id === allocation.receiptId);
      return own ? [[allocation.shiftId, allocation.id, own] as const] : [];
    });
    const shares = [...sharesByShift(records)].flatMap(([shiftId, own]) =>
      own.map((each) => [shiftId, each.allocation.id, each.receipt] as const),
    );
    // The sets below ignore order and would hide a share listed twice, so the length is compared
    // first.
    expect(shares, name).toHaveLength(held.length);
    // As text, every receipt reads alike, so this compares the ids of shift and share. The check
    // after it makes sure that the receipts are the current objects and not those from before an
    // edit.
    expect(new Set(shares.map(String)), name).toEqual(new Set(held.map(String)));
    expect(
      shares.every(([, , own]) => receipts.includes(own)),
      name,
    ).toBe(true);
  }
});

test('what an edit doesn’t touch stays the same', () => {
  const receipts = [1, 2, 3].map((n) => receipt(n));
  const allocations = [share(1, 1), share(2, 2)];
  const paidBack: PaidBack = new Set();
  const before = {
    views: receiptViews(receipts, allocations, paidBack),
    unmatched: unmatchedViews(receipts, allocations, paidBack),
    shares: sharesByShift({ receipts, allocations }),
  };
  // Makes a new list with a new first receipt; the other two remain the same objects.
  const edited = receipts.with(0, receipt(1, { notes: 'Edited' }));
  // The edited receipt has a share and isn't in this list, so the list itself must come back.
  expect(unmatchedViews(edited, allocations, paidBack)).toBe(before.unmatched);
  const views = receiptViews(edited, allocations, paidBack);
  expect(views.filter((view) => before.views.includes(view))).toHaveLength(2);
  const shares = sharesByShift({ receipts: edited, allocations });
  // Only the shift that holds a share of the edited receipt gets a new list.
  expect(shares.get('s2')).toBe(before.shares.get('s2'));
  expect(shares.get('s1')).not.toBe(before.shares.get('s1'));
});
