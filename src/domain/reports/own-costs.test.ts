/*
 * Checks how much of a receipt stays with the user, for charges and refunds, by classification and
 * by what was paid back.
 */
import { expect, test } from 'vitest';
import { allocationOf, receiptOf } from '../receipts/test-records';
import { unreimbursedCents } from './own-costs';

test('the user carries what nobody has paid back', () => {
  const receipt = receiptOf({ amountCents: 10_000 });
  const paid = allocationOf({ id: 'a', amountCents: 6000, reimbursement: 'reimbursed' });
  const sent = allocationOf({ id: 'b', amountCents: 4000, reimbursement: 'submitted' });
  const classified = (classification: 'tax_deductible' | 'personal') =>
    unreimbursedCents({ ...receipt, classification, reimbursement: 'reimbursed' }, [paid, sent]);

  // Submitted money has not come back yet, so just the 6000 share is taken off: 10,000 - 6000 =
  // 4000.
  expect(unreimbursedCents(receipt, [paid, sent])).toBe(4000);
  expect(unreimbursedCents({ ...receipt, reimbursement: 'reimbursed' })).toBe(0);
  // A deductible receipt counts in full, even though one share and the receipt itself are marked
  // reimbursed.
  expect(classified('tax_deductible')).toBe(10_000);
  expect(classified('personal')).toBe(0);
});

test('a refund lowers what the user carries until it is passed on', () => {
  const refund = receiptOf({ amountCents: -64_000 });
  expect(unreimbursedCents(refund)).toBe(-64_000);
  const passedOn = { ...refund, reimbursement: 'reimbursed' } as const;
  // Taking the paid-back -64,000 off the amount of -64,000 leaves 0.
  expect(unreimbursedCents(passedOn)).toBe(0);
  // A charge that was linked to a shift, and then corrected to a refund.
  expect(unreimbursedCents(passedOn, [allocationOf({ amountCents: 0 })])).toBe(0);
});
