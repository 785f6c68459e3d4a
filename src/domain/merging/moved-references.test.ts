/*
 * Follows two shares of one receipt through a cut, the uniting of their shifts and the receipt's
 * correction, to show that the amounts from before the cut survive.
 */
import { expect, test } from 'vitest';
import { rescaleAllocations } from '../receipts/matching/rescale-allocations';
import { allocationOf, receiptOf } from '../receipts/test-records';
import type { Allocation } from '../records/allocation';
import { movedToShifts } from './moved-references';

test('two shares that became one get back what both held before their receipt was mistyped', () => {
  const bill = receiptOf({ amountCents: 25_000 });
  const mistyped = { ...bill, amountCents: 2500 };
  const shares = [10_000, 5000].map((amountCents, at) =>
    allocationOf({ id: `a${at}`, receiptId: bill.id, shiftId: `s${at}`, amountCents }),
  );
  // The shares come to 15,000, more than the 2,500 that the receipt now has.
  const cut = rescaleAllocations(bill, mistyped, shares);
  const { allocations } = movedToShifts({ allocations: cut }, new Map([['s1', 's0']]), [
    'allocations',
  ]);
  expect(allocations).toMatchObject([{ shiftId: 's0', amountCents: 2500 }]);
  // Uniting also summed `uncutCents`, 10,000 + 5,000; `a0` stays as the lower id.
  expect(rescaleAllocations(mistyped, bill, allocations as Allocation[])).toEqual([
    { ...shares[0], amountCents: 15_000 },
  ]);
});
