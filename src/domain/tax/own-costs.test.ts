import { expect, test } from 'vitest';
import { allocationOf, receiptOf } from '../receipts/test-records';
import { shiftOf } from '../shifts/test-records';
import { costsOfShifts, totalOf, unreimbursedCents } from './own-costs';

test('the user carries what nobody has paid back', () => {
  const receipt = receiptOf({ amountCents: 10_000 });
  const paid = allocationOf({ id: 'a', amountCents: 6000, reimbursement: 'reimbursed' });
  const sent = allocationOf({ id: 'b', amountCents: 4000, reimbursement: 'submitted' });
  const classified = (classification: 'tax_deductible' | 'personal') =>
    unreimbursedCents({ ...receipt, classification, reimbursement: 'reimbursed' }, [paid, sent]);

  expect(unreimbursedCents(receipt, [paid, sent])).toBe(4000);
  expect(unreimbursedCents({ ...receipt, reimbursement: 'reimbursed' })).toBe(0);
  expect(classified('tax_deductible')).toBe(10_000);
  expect(classified('personal')).toBe(0);
});

test('a refund lowers what the user carries until it is passed on', () => {
  const refund = receiptOf({ amountCents: -64_000 });
  expect(unreimbursedCents(refund)).toBe(-64_000);
  const passedOn = { ...refund, reimbursement: 'reimbursed' } as const;
  expect(unreimbursedCents(passedOn)).toBe(0);
  const share = allocationOf({ amountCents: -40_000, reimbursement: 'reimbursed' });
  expect(unreimbursedCents(refund, [share])).toBe(-24_000);
});

test('a refund lowers the costs of the shifts that it was entered for', () => {
  const shifts = ['s1', 's2'].map((id) => shiftOf(id, '2026-03-02 07:00', '2026-03-02 19:00'));
  const records = {
    receipts: [
      receiptOf({ amountCents: 64_001 }),
      receiptOf({ id: 'refund', amountCents: -64_001 }),
    ],
    allocations: [
      allocationOf({ amountCents: 64_001 }),
      allocationOf({ id: 'a2', receiptId: 'refund', amountCents: -32_001 }),
      allocationOf({ id: 'a3', receiptId: 'refund', shiftId: 's2', amountCents: -32_000 }),
    ],
  };
  const costOf = (counted: typeof shifts) => totalOf(costsOfShifts(counted, records).costs);
  expect([costOf(shifts), ...shifts.map((shift) => costOf([shift]))]).toEqual([0, 32_000, -32_000]);
});
