import { expect, test } from 'vitest';
import { assignmentOf } from '../shifts/test-records';
import { claimInvoiceNumber, invoicesNumberedTogether } from './invoice-numbers';
import { invoiceOf } from './test-records';

test.each([
  [undefined, 'INV-', 41, 'INV-0041', 42],
  ['  ', '', 7, '0007', 8],
  [undefined, 'INV-', 12345, 'INV-12345', 12346],
  [' A-17 ', 'INV-', 41, 'A-17', 41],
  [undefined, 'INV-', Number.MAX_SAFE_INTEGER, 'INV-0001', 2],
  // Others have these two.
  [undefined, 'INV-', 3, 'INV-0005', 6],
  [' INV-0003 ', 'INV-', 3, 'INV-0003', 3],
])('the number %j claims from %j and %i is %s', (reference, prefix, counter, number, next) => {
  const profile = { payer: 'Harbor', invoicePrefix: prefix, nextInvoiceNumber: counter };
  const invoice = invoiceOf('i', { reference });
  const others = [
    invoice,
    ...['inv-0004 ', 'INV-0003'].map((taken) => invoiceOf(taken, { reference: taken })),
  ];
  expect(claimInvoiceNumber(invoice, profile, others)).toEqual({
    reference: number,
    profile: { ...profile, nextInvoiceNumber: next },
  });
});

test('no number comes twice to a payer, nor in an assignment that another pays for now', () => {
  const paidBy = (id: string, payer: string) =>
    assignmentOf(id, {
      pay: { rateCents: 0, unit: 'hour', payer },
      invoices: [invoiceOf(`of ${id}`)],
    });
  const assignments = [paidBy('a', 'Harbor'), paidBy('b', 'Bay'), paidBy('c', ' HARBOR')];
  const together = invoicesNumberedTogether({ assignments, hospitals: [] }, 'harbor', 'b');
  expect(together.map(({ id }) => id)).toEqual(['of a', 'of b', 'of c']);
  const ofPayer = invoicesNumberedTogether({ assignments, hospitals: [] }, 'harbor');
  expect(ofPayer.map(({ id }) => id)).toEqual(['of a', 'of c']);
});
