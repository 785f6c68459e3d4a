import type { Allocation } from '../records/allocation';
import type { Receipt } from '../records/receipt';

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
