/*
 * Builds complete records from a few fields, with fixed ids and times so that tests give the same
 * result on any day. The defaults fit together: the share belongs to receipt 'r1' and holds 500 of
 * its 1000.
 */
import type { Allocation } from '../records/allocation';
import type { Receipt } from '../records/receipt';
import type { Shift } from '../records/shift';
import { shiftOf } from '../shifts/test-records';

// Records for tests that deal with receipts.
export const NOW = '2025-03-05T10:00:00.000Z';

export function receiptOf(fields: Partial<Receipt> = {}): Receipt {
  // The given fields come last and win, even one passed as undefined.
  return {
    id: 'r1',
    createdAt: NOW,
    updatedAt: NOW,
    merchant: 'Harbor Hotel',
    amountCents: 1000,
    currency: 'USD',
    date: '2025-03-05',
    category: 'lodging',
    classification: 'reimbursable',
    source: 'manual',
    reimbursement: 'none',
    ...fields,
  };
}

export function allocationOf(fields: Partial<Allocation> = {}): Allocation {
  return { id: 'a1', receiptId: 'r1', shiftId: 's1', amountCents: 500, createdAt: NOW, ...fields };
}

/** A day shift on that date. */
export function shiftOn(date: string, fields: Partial<Shift> = {}): Shift {
  return shiftOf(`s${date}`, `${date} 09:00`, `${date} 19:00`, fields);
}
