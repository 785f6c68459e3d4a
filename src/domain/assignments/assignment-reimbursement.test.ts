import { expect, test } from 'vitest';
import { allocationOf, receiptOf } from '../receipts/test-records';
import type { Receipt, ReimbursementState } from '../records/receipt';
import { shiftOf } from '../shifts/test-records';
import { assignmentReimbursementChange } from './assignment-reimbursement';

const shift = (id: string, assignmentId: string) =>
  shiftOf(id, '2025-03-05 07:00', '2025-03-05 19:00', { assignmentId });

const receipt = (id: string, fields: Partial<Receipt> = {}) => receiptOf({ id, ...fields });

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
  const first = assignmentReimbursementChange('A', 'reimbursed', { shifts, receipts, allocations });
  expect(first.allocations.map((each) => each.reimbursement)).toEqual([
    'none',
    'reimbursed',
    'reimbursed',
    undefined,
  ]);
  expect(first.receipts).toEqual(
    new Map([
      ['split', 'none'],
      ['whole', 'reimbursed'],
    ]),
  );

  const second = assignmentReimbursementChange('B', 'reimbursed', {
    shifts,
    receipts,
    allocations: first.allocations,
  });
  expect(second.receipts).toEqual(new Map([['split', 'reimbursed']]));
});

test('an assignment without reimbursable receipts changes nothing', () => {
  const allocations = [share('mine', 'here'), share('elsewhere', 'there')];
  const receipts = [receipt('mine', { classification: 'tax_deductible' }), receipt('elsewhere')];
  const change = assignmentReimbursementChange('A', 'submitted', { shifts, receipts, allocations });
  expect(change.allocations).toBe(allocations);
  expect(change.receipts.size).toBe(0);
});
