/*
 * Checks how an invoice claims its number, which invoices must be told apart by number, and when a
 * bank's text names one. The table rows pair an input with its full outcome. A claim hands back
 * the payer's profile along with the number, so the moved counter is compared as strictly as the
 * number itself.
 */
import { expect, test } from 'vitest';
import { assignmentOf } from '../shifts/test-records';
import { claimInvoiceNumber, invoicesNumberedTogether, saysInvoiceNumber } from './invoice-numbers';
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
  // Small letters and a trailing space don't free a number: counting from 3, both INV-0003 and
  // INV-0004 are passed over, 5 is claimed and the counter moves on to 6.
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
  // Bay's assignment comes in through its id alone, while " HARBOR" counts as the same payer
  // despite its spelling.
  const together = invoicesNumberedTogether({ assignments, hospitals: [] }, 'harbor', 'b');
  expect(together.map(({ id }) => id)).toEqual(['of a', 'of b', 'of c']);
  const ofPayer = invoicesNumberedTogether({ assignments, hospitals: [] }, 'harbor');
  expect(ofPayer.map(({ id }) => id)).toEqual(['of a', 'of c']);
});

// Spacing and "invoice" for "INV" are forgiven. 10421 runs on past 1042, and 12 has too few digits
// to be looked for.
test.each([
  ['INV-1042', 'WIRE IN INV1042 ATLAS', true],
  ['INV-1042', 'Atlas, invoice # 1042', true],
  ['INV-1042', 'ATLAS INV 10421', false],
  ['INV-1042', 'ATLAS PPD 1042', false],
  ['1042', 'ATLAS 1042/1043', true],
  ['1042', 'ATLAS 10/42', false],
  ['2026-014', 'ATLAS 2026014', true],
  ['12', 'ATLAS 12', false],
  ['March', 'ATLAS MARCH', false],
  [undefined, 'ATLAS', false],
])('the number %s is in the text %s: %s', (reference, description, isSaid) => {
  expect(saysInvoiceNumber(description, reference)).toBe(isSaid);
});
