/*
 * Checks that sending a receipt and taking that back change its state, method and date together,
 * and that shares held at 'none' give up their own state once their receipt is sent. Both tests
 * work on copies and leave `SENT` as it is.
 */
import { expect, test } from 'vitest';
import type { ReimbursementState } from '../records/receipt';
import { allocationsAfterSubmission, withoutSubmission, withSubmission } from './submission';
import { allocationOf, receiptOf } from './test-records';

const SENT = receiptOf({
  reimbursement: 'submitted',
  submittedVia: 'mail',
  submittedOn: '2025-03-06',
});

test('submitting records how and when, taking it back leaves neither', () => {
  const unsent = withoutSubmission(SENT);
  const { submittedVia: _via, submittedOn: _on, ...rest } = SENT;
  // The strict comparison tells a missing key from one that holds undefined, so both fields must
  // be gone.
  expect(unsent).toStrictEqual({ ...rest, reimbursement: 'none' });

  const again = withSubmission(SENT, { on: '2025-04-02' });
  expect(again).toStrictEqual({ ...rest, submittedOn: '2025-04-02' });
  const paid = withSubmission(
    { ...SENT, reimbursement: 'reimbursed' },
    { via: 'email', on: '2025-04-02' },
  );
  expect(paid).toMatchObject({ reimbursement: 'reimbursed', submittedVia: 'email' });
});

test('shares held at "none" follow their receipt once it is submitted', () => {
  const share = (id: string, receiptId: string, reimbursement: ReimbursementState) =>
    allocationOf({ id, receiptId, reimbursement });
  const paid = share('2', 'r1', 'reimbursed');
  const elsewhere = share('3', 'r2', 'none');
  const after = allocationsAfterSubmission(new Set(['r1']), [
    share('1', 'r1', 'none'),
    paid,
    elsewhere,
  ]);
  // A share without this key takes the state of its receipt.
  expect(after[0]).not.toHaveProperty('reimbursement');
  expect(after.slice(1)).toEqual([paid, elsewhere]);
});
