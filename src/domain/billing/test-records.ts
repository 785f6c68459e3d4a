/*
 * Builds an invoice and a deposit with fixed defaults that a test overrides field by field;
 * unchanged, both have the same amount, and the deposit falls on the invoice's due date.
 */
import type { Invoice } from '../records/assignment';
import type { Deposit } from '../records/deposit';

// Invoices and deposits for tests.

export function invoiceOf(id: string, fields: Partial<Invoice> = {}): Invoice {
  return { id, amountCents: 100_000, sentOn: '2026-03-02', dueOn: '2026-04-01', ...fields };
}

export function depositOf(id: string, fields: Partial<Deposit> = {}): Deposit {
  return {
    id,
    date: '2026-04-01',
    description: 'ACH CREDIT HARBORSTAFFING LLC PPD 4711',
    amountCents: 100_000,
    importedAt: '2026-04-02T12:00:00.000Z',
    ...fields,
  };
}
