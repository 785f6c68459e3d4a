/*
 * Runs steps of an assignment's status over small sets of shifts, receipts and shares, and checks
 * both halves of the change that comes back: the new states of the shares, and those of the
 * receipts they add up to. A share belongs to an assignment through its shift, so the fixtures
 * link receipt to shift and shift to assignment. The result of one step can be fed into the next.
 */
import { expect, test } from 'vitest';
import { allocationOf, receiptOf } from '../receipts/test-records';
import type { AssignmentStatus } from '../records/assignment';
import type { Receipt, ReimbursementState } from '../records/receipt';
import { shiftOf } from '../shifts/test-records';
import { assignmentReimbursementChange } from './assignment-reimbursement';

const shift = (id: string, assignmentId: string) =>
  shiftOf(id, '2025-03-05 07:00', '2025-03-05 19:00', { assignmentId });

const receipt = (id: string, fields: Partial<Receipt> = {}) => receiptOf({ id, ...fields });

/**
 * The id joins both ends, so one receipt can have a share at each of two shifts without a clash.
 */
const share = (receiptId: string, shiftId: string, reimbursement?: ReimbursementState) =>
  allocationOf({ id: `${receiptId}-${shiftId}`, receiptId, shiftId, reimbursement });

const shifts = [shift('here', 'A'), shift('there', 'B')];

test('a receipt shared with another assignment advances only when both are paid', () => {
  const receipts = [
    receipt('split'),
    receipt('whole'),
    receipt('mine', { classification: 'personal' }),
  ];
  const allocations = [
    share('split', 'there'),
    share('split', 'here'),
    share('whole', 'here', 'submitted'),
    share('mine', 'here'),
  ];
  const paid = { from: 'active', to: 'closed' } as const;
  const first = assignmentReimbursementChange('A', paid, { shifts, receipts, allocations });
  // The order of the shares is kept. The first is B's and stays as it was; the last is of a
  // personal receipt, so it never gets a state.
  expect(first.allocations.map((each) => each.reimbursement)).toEqual([
    'none',
    'reimbursed',
    'reimbursed',
    undefined,
  ]);
  // A receipt is as far as its least share: "split" has none and reimbursed, which makes none.
  // "mine" gets no entry.
  expect(first.receipts).toEqual(
    new Map([
      ['split', 'none'],
      ['whole', 'reimbursed'],
    ]),
  );

  // The shares come from the first step; with the old ones, A's half of "split" would count as
  // unpaid again.
  const second = assignmentReimbursementChange('B', paid, {
    shifts,
    receipts,
    allocations: first.allocations,
  });
  expect(second.receipts).toEqual(new Map([['split', 'reimbursed']]));
});

// Forward, what was never sent moves only when the step leaves "active". Back, a share drops
// unless it was further than the old status: from submitted to active, a paid one stays paid, but
// from closed to active it falls to none.
test.each<[AssignmentStatus, AssignmentStatus, ReimbursementState[]]>([
  ['active', 'submitted', ['submitted', 'submitted', 'reimbursed']],
  ['active', 'closed', ['reimbursed', 'reimbursed', 'reimbursed']],
  ['submitted', 'approved', ['none', 'submitted', 'reimbursed']],
  ['approved', 'closed', ['none', 'reimbursed', 'reimbursed']],
  ['closed', 'closed', ['none', 'reimbursed', 'reimbursed']],
  ['closed', 'approved', ['none', 'submitted', 'submitted']],
  ['submitted', 'active', ['none', 'none', 'reimbursed']],
  ['closed', 'active', ['none', 'none', 'none']],
])('from %s to %s, what was not sent, sent and paid is then %j', (from, to, states) => {
  const before = (['none', 'submitted', 'reimbursed'] as const).map((state) =>
    share(state, 'here', state),
  );
  const receipts = before.map(({ receiptId }) => receipt(receiptId));
  const records = { shifts, receipts, allocations: before };
  const { allocations } = assignmentReimbursementChange('A', { from, to }, records);
  expect(allocations.map(({ reimbursement }) => reimbursement)).toEqual(states);
});

test('an assignment without reimbursable receipts changes nothing', () => {
  const allocations = [share('mine', 'here'), share('elsewhere', 'there')];
  const receipts = [receipt('mine', { classification: 'tax_deductible' }), receipt('elsewhere')];
  const step = { from: 'active', to: 'submitted' } as const;
  const change = assignmentReimbursementChange('A', step, { shifts, receipts, allocations });
  // Checks identity, not equality: a mere copy of the shares would fail. "mine" is A's but not
  // reimbursable, "elsewhere" is B's.
  expect(change.allocations).toBe(allocations);
  expect(change.receipts.size).toBe(0);
});
