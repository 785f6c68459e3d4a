/*
 * Pins down how a receipt is divided among shifts: the even spread, the checks before saving, and
 * what becomes of the state of the money when the receipt is divided anew. The spreading and
 * checking cases pass plain ids and shares and compare the result. The replacing cases hand over
 * earlier allocations and shifts, with a fixed time and a stub that makes ids, so that the new
 * allocations can be foretold.
 */
import { expect, test } from 'vitest';
import type { ReimbursementState } from '../../records/receipt';
import { allocationOf, NOW, receiptOf, shiftOn } from '../test-records';
import {
  fullAllocation,
  replaceAllocations,
  splitOf,
  toggleSplitShift,
  validateSplit,
} from './splits';

const RECEIPT = receiptOf({ amountCents: 1000 });

/**
 * Ids follow the position within one call, so two calls spread into one list both begin at `s0`
 * and make a duplicate.
 */
const shares = (...amounts: number[]) =>
  amounts.map((amountCents, i) => ({ shiftId: `s${i}`, amountCents }));

test('a receipt is spread evenly over the shifts picked', () => {
  expect(fullAllocation(RECEIPT, ['s0', 's1', 's2'])).toEqual(shares(334, 333, 333));
  const refund = receiptOf({ amountCents: -1000 });
  expect(fullAllocation(refund, ['s0', 's1', 's2'])).toEqual(shares(-334, -333, -333));
  // `toEqual` tells 0 from -0, so the empty share of a refund must come back as a plain zero after
  // its sign was turned twice.
  expect(fullAllocation(receiptOf({ amountCents: -1 }), ['s0', 's1'])).toEqual(shares(-1, 0));
  expect(toggleSplitShift(RECEIPT, ['s0'], 's1')).toEqual(shares(500, 500));
  expect(toggleSplitShift(RECEIPT, ['s0', 's1'], 's1')).toEqual(shares(1000));
  expect(toggleSplitShift(RECEIPT, ['s0'], 's0')).toEqual([]);
});

// An undefined error stands for a valid split: 900 of 1000 cents may be saved. Two rows break two
// rules at once and fix the order of the checks: 600 and 900 exceed the receipt, yet the duplicate
// is named, and a zero share is named before a duplicate.
test.each([
  ['nothing picked', [], 'Pick at least one shift to save.'],
  ['less than the receipt', shares(600, 300), undefined],
  ['more than the receipt', shares(600, 550), 'Shares are $1.50 over the receipt total.'],
  ['the same shift twice', [...shares(600), ...shares(900)], 'A shift appears twice.'],
  [
    'an empty share of a shift that appears twice',
    [...shares(600), ...shares(0)],
    'Each share must be more than $0 to save.',
  ],
  ['a part of a cent', shares(0.5), 'Each share must be more than $0 to save.'],
])('a split with %s', (_what, split, error) => {
  expect(validateSplit(RECEIPT, split)).toEqual(
    error === undefined ? { ok: true, value: undefined } : { ok: false, error },
  );
});

test('a shift that two phones have linked counts once', () => {
  const linked = [
    allocationOf({ id: 'phone', shiftId: 's0' }),
    allocationOf({ id: 'tablet', shiftId: 's0' }),
    allocationOf({ id: 'other', receiptId: 'r2' }),
  ];
  expect(splitOf('r1', linked)).toEqual(shares(1000));
});

test('money that was paid stays paid when its share moves within the assignment', () => {
  // `s0` and `s1` belong to assignment a, `s2` to b, and `s3` and `s4` to none.
  const shifts = ['a', 'a', 'b', undefined, undefined].map((assignmentId, i) =>
    shiftOn('2025-03-05', { id: `s${i}`, assignmentId }),
  );
  const paid = { reimbursement: 'reimbursed' } as const;
  const statesAfter = (before: string, ...after: string[]) =>
    replaceAllocations(
      RECEIPT,
      after.map((shiftId) => ({ shiftId, amountCents: 100 })),
      { shifts, allocations: [allocationOf({ shiftId: before, ...paid })] },
      { now: NOW, createId: (prefix) => prefix },
    ).map(({ reimbursement }) => reimbursement);
  expect(statesAfter('s0', 's1')).toEqual(['reimbursed']);
  expect(statesAfter('s0', 's2')).toEqual([undefined]);
  // The paid share is still where it was: this one is another.
  expect(statesAfter('s0', 's0', 's1')).toEqual(['reimbursed', undefined]);
  // Two missing assignments are not the same assignment, so the paid state is not handed on.
  expect(statesAfter('s3', 's4')).toEqual([undefined]);
});

test('a new share beside those that were sent or paid is neither', () => {
  // Of the three shares, `s0` may have a state of its own, `s1` had a share without one, and `s2`
  // is new.
  const statesAfter = (reimbursement: ReimbursementState, paid: ReimbursementState | undefined) =>
    replaceAllocations(
      { ...RECEIPT, reimbursement },
      shares(300, 300, 400),
      {
        shifts: [],
        allocations: [
          allocationOf({ id: 'a', shiftId: 's0', reimbursement: paid }),
          allocationOf({ id: 'b', shiftId: 's1' }),
        ],
      },
      { now: NOW, createId: (prefix) => prefix },
    ).map((share) => share.reimbursement);
  // The one that followed its receipt stays where that was.
  expect(statesAfter('submitted', 'reimbursed')).toEqual(['reimbursed', 'submitted', 'none']);
  // The user has said of the whole receipt that it was sent.
  expect(statesAfter('submitted', undefined)).toEqual([undefined, undefined, undefined]);
});

test('a shift that had a share keeps the state of its money, a new one follows the receipt', () => {
  let made = 0;
  const elsewhere = allocationOf({ id: 'other', receiptId: 'r2' });
  const before = [
    allocationOf({ id: 'paid', shiftId: 's0', reimbursement: 'reimbursed' }),
    allocationOf({ id: 'open', shiftId: 's9' }),
    elsewhere,
  ];
  const after = replaceAllocations(
    RECEIPT,
    shares(600, 400),
    { allocations: before, shifts: [] },
    { now: NOW, createId: (prefix) => `${prefix}_${(made += 1)}` },
  );
  const added = { receiptId: 'r1', createdAt: NOW };
  // Strict equality also fails on a key that holds undefined, so the share of `s1` must have no
  // `reimbursement` key. The dropped share of `s9` leaves nothing behind.
  expect(after).toStrictEqual([
    elsewhere,
    { ...added, id: 'alloc_1', shiftId: 's0', amountCents: 600, reimbursement: 'reimbursed' },
    { ...added, id: 'alloc_2', shiftId: 's1', amountCents: 400 },
  ]);
});
