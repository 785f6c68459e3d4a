/*
 * Checks how a receipt's amount is split among shifts and which status follows from the split. The
 * first test follows charges, refunds and receipts worth nothing through the shares. The table
 * then runs the status and the question of a missing shift on the same input, since the two can
 * disagree.
 */
import { expect, test } from 'vitest';
import type { Receipt } from '../../records/receipt';
import { GLOBAL_DEFAULT_RULES } from '../classification';
import { allocationOf, NOW, receiptOf } from '../test-records';
import { isUnmatchedIn, receiptShares, receiptStatus } from './allocations';
import { paidBackCategories } from './shiftless-costs';

/**
 * The id comes from the amount, so two shares of the same amount also have the same id.
 */
const share = (amountCents: number) => allocationOf({ id: `a${amountCents}`, amountCents });

test('a receipt falls into the shares of its shifts and what is left', () => {
  const receipt = receiptOf({ amountCents: 1000, reimbursement: 'submitted' });
  const paid = { ...share(600), reimbursement: 'reimbursed' as const };
  const paidShare = { shiftId: 's1', amountCents: 600, reimbursement: 'reimbursed' };
  // Nobody was asked for the rest.
  expect(receiptShares(receipt, [paid])).toEqual([
    paidShare,
    { amountCents: 400, reimbursement: 'none' },
  ]);
  // No share has a state of its own here, so the remaining 400 follows the receipt.
  expect(receiptShares(receipt, [share(600)])[1]).toMatchObject({ reimbursement: 'submitted' });
  // 600 and 400 use up the 1000, so no part is left over.
  expect(receiptShares(receipt, [paid, share(400)])).toEqual([
    paidShare,
    { shiftId: 's1', amountCents: 400, reimbursement: 'submitted' },
  ]);
  const refund = receiptOf({ amountCents: -1000 });
  // The rest is -1000 + 600 = -400. It is turned to 400 before the test for being above zero,
  // otherwise a refund's rest would be dropped.
  expect(receiptShares(refund, [share(-600)]).map(({ amountCents }) => amountCents)).toEqual([
    -600, -400,
  ]);
  expect(receiptShares(refund, [share(-1000)])).toHaveLength(1);
  // A receipt without shifts is one share, also when it is worth nothing or a refund.
  for (const amountCents of [0, -500]) {
    // The slice leaves an empty list. A rest of 0 is not above zero, so the part is added only
    // because there is no other.
    expect(receiptShares(receiptOf({ amountCents }), [paid].slice(1))).toEqual([
      { amountCents, reimbursement: 'none' },
    ]);
  }
});

const FEE = { category: 'licensing', classification: 'tax_deductible' } as const;
const supplies = { reimbursableCategories: ['supplies' as const], taxDeductibleCategories: [] };
const paidBack = paidBackCategories({
  assignments: [],
  hospitals: [{}, { rules: supplies }],
  globalRules: GLOBAL_DEFAULT_RULES,
});

// Two shares of 0 sum to nothing and leave a receipt unmatched. An allocated amount outranks a
// dismissal, and a submitted receipt without shares keeps that status although it still wants a
// shift.
test.each<[Partial<Receipt>, number[], string, boolean]>([
  [{}, [], 'unmatched', true],
  [{}, [0, 0], 'unmatched', true],
  [{ dismissedAt: NOW }, [], 'dismissed', false],
  [{ dismissedAt: NOW }, [100], 'matched', false],
  [{ amountCents: -100 }, [-100], 'matched', false],
  [{ reimbursement: 'submitted' }, [], 'submitted', true],
  [{ reimbursement: 'reimbursed', dismissedAt: NOW }, [100], 'reimbursed', false],
  [{ ...FEE }, [], 'needs_no_shift', false],
  [{ ...FEE }, [100], 'matched', false],
  [{ ...FEE, classification: 'reimbursable' }, [], 'unmatched', true],
  // Some hospital pays for supplies. Whoever counts them as their own isn't asked for it.
  [{ ...FEE, category: 'supplies' }, [], 'unmatched', true],
  [{ ...FEE, category: 'supplies', classificationSetByUser: true }, [], 'needs_no_shift', false],
  [{ ...FEE, category: 'meals' }, [], 'unmatched', true],
])('a receipt with %j and shares of %j is %s', (fields, amounts, status, unmatched) => {
  const allocations = amounts.map(share);
  expect(receiptStatus(receiptOf(fields), allocations, paidBack)).toBe(status);
  expect(isUnmatchedIn(allocations, paidBack)(receiptOf(fields))).toBe(unmatched);
});
