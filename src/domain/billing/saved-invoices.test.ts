/*
 * Follows one invoice through saving, changing, deleting and restoring. Each step builds on the
 * result before it, and its stamp must be later than the last, whatever the clock says.
 */
import { expect, test } from 'vitest';
import type { Invoice } from '../records/assignment';
import { assignmentOf } from '../shifts/test-records';
import { withInvoice, withoutInvoice } from './saved-invoices';

const invoice: Invoice = {
  id: 'i',
  amountCents: 100_000,
  sentOn: '2026-01-15',
  dueOn: '2026-02-14',
};

test('an invoice that is saved, deleted and brought back tells what came last', () => {
  const saved = withInvoice(assignmentOf('block'), invoice, '2026-03-01T12:00:00.000Z');
  const createdAt = '2026-03-01T12:00:00.000Z';
  expect(saved.invoices).toEqual([{ ...invoice, createdAt, savedAt: createdAt }]);

  const paid = { ...invoice, paidOn: '2026-03-01' };
  // Saved again at the very same instant, so the stamp moves on by 1 ms to stay later, while
  // createdAt is kept.
  const changed = withInvoice(saved, paid, '2026-03-01T12:00:00.000Z');
  expect(changed.invoices).toEqual([{ ...paid, createdAt, savedAt: '2026-03-01T12:00:00.001Z' }]);

  // This phone's clock is behind that of the phone where the invoice was saved.
  const deleted = withoutInvoice(changed, 'i', '2026-03-01T09:00:00.000Z');
  expect(deleted).toMatchObject({
    invoices: [],
    removedInvoiceIds: { i: '2026-03-01T12:00:00.002Z' },
  });

  // The stamp follows that of the removal, .002, and becomes .003, although this clock is three
  // hours behind.
  const back = withInvoice(deleted, changed.invoices![0]!, '2026-03-01T09:00:01.000Z');
  expect(back.invoices).toEqual([{ ...paid, createdAt, savedAt: '2026-03-01T12:00:00.003Z' }]);
});
