import type { Allocation } from '../records/allocation';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Receipt } from '../records/receipt';
import type { Shift } from '../records/shift';

// Records for tests that deal with receipts.
export const NOW = '2025-03-05T10:00:00.000Z';

export function receiptOf(fields: Partial<Receipt> = {}): Receipt {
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

/** A shift of ten hours on that day. */
export function shiftOf(date: string, fields: Partial<Shift> = {}): Shift {
  return {
    id: `s${date}`,
    createdAt: NOW,
    updatedAt: NOW,
    title: 'ED',
    start: `${date}T14:00:00.000Z`,
    end: `${date}T23:59:00.000Z`,
    source: 'manual',
    ...fields,
  };
}

export function hospitalOf(id: string, fields: Partial<Hospital> = {}): Hospital {
  return { id, createdAt: NOW, updatedAt: NOW, name: `Hospital ${id}`, ...fields };
}

export function assignmentOf(id: string, fields: Partial<Assignment> = {}): Assignment {
  return {
    id,
    createdAt: NOW,
    updatedAt: NOW,
    hospitalId: 'H',
    title: `Block ${id}`,
    startDate: '2025-03-01',
    endDate: '2025-03-31',
    status: 'active',
    ...fields,
  };
}
