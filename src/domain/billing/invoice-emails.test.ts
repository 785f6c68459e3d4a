import { describe, expect, test } from 'vitest';
import type { InvoiceContact } from '../records/invoice-contact';
import { local } from '../shifts/test-records';
import {
  copyToReplace,
  correctionText,
  fillTemplate,
  mailtoUrl,
  type TemplateValues,
} from './invoice-emails';

const values: TemplateValues = {
  payer: 'Harbor',
  number: 'INV-0001',
  amount: '$1,800.00',
  balance: '$800.00',
  sentDate: 'Mar 2, 2026',
  dueDate: 'Apr 1, 2026',
  overdue: '3 days',
  assignment: 'March at {number} $& Alder',
  doctor: '',
};

test('a template is filled once, and keeps what is no placeholder', () => {
  expect(fillTemplate('{number}, {number}: {assignment} {Number} {rate} {doctor}.', values)).toBe(
    'INV-0001, INV-0001: March at {number} $& Alder {Number} {rate} .',
  );
  expect(fillTemplate('{toString} {__proto__}', values)).toBe('{toString} {__proto__}');
});

test('a mail address keeps signs and line feeds of the e-mail', () => {
  const email = { subject: 'Invoice 7 & 8', body: 'Hello,\n100% due' };
  expect(mailtoUrl(' ap@harbor.example ', email)).toBe(
    'mailto:ap%40harbor.example?subject=Invoice%207%20%26%208&body=Hello%2C%0A100%25%20due',
  );
  expect(mailtoUrl(undefined, email)).toMatch(/^mailto:\?subject=/);
});

describe('the copy that the next one replaces', () => {
  /** What went out in January, a copy a day; without an amount, no PDF went out. */
  const sent = (...copies: [number: string, amountCents?: number][]) =>
    copies.map(([number, amountCents], i): InvoiceContact => ({
      id: String(i),
      invoiceId: 'i',
      kind: 'invoice',
      at: local(`2027-01-${10 + i} 09:00`),
      subject: '',
      ...(amountCents !== undefined && { number, amountCents, issuedOn: `2027-01-${10 + i}` }),
    }));
  test.each<[string, InvoiceContact[], string | undefined]>([
    ['was never sent', [], undefined],
    ['was sent as it is', sent(['A', 200]), undefined],
    ['was corrected', sent(['A', 100]), 'A of Jan 10, 2027 for $1.00'],
    [
      'was sent twice since',
      sent(['A', 100], ['A', 200], ['A', 200]),
      'A of Jan 10, 2027 for $1.00',
    ],
    ['was corrected back', sent(['A', 200], ['A', 100]), 'A of Jan 11, 2027 for $1.00'],
    [
      'says another day than that on which it went out',
      sent(['A', 100]).map((copy) => ({ ...copy, issuedOn: '2027-01-03' })),
      'A of Jan 3, 2027 for $1.00',
    ],
    ['got another number', sent(['B', 200]), 'B of Jan 10, 2027 for $2.00'],
    ['was only asked for in an e-mail', sent(['A'], ['A', 200]), undefined],
    [
      'is another one',
      sent(['A', 100]).map((copy) => ({ ...copy, invoiceId: 'other' })),
      undefined,
    ],
  ])('of an invoice that %s', (_case, contacts, expected) => {
    const replaced = copyToReplace(contacts, { id: 'i', number: 'A', amountCents: 200 });
    expect(replaced && correctionText(replaced)).toBe(
      expected && `Corrected invoice: replaces ${expected}.`,
    );
  });
});
