/*
 * Checks the invoice form without rendering it: `invoiceFormDefaults` fills the form from a stored
 * invoice or from suggestions, and `invoiceFormSchema` reports issues or turns the form into what
 * is stored. Most cases follow the received amount on that round trip, where null means the whole
 * amount, 0 means written off, and matched deposits set a lower limit.
 */
import { expect, test } from 'vitest';
import type { Invoice } from '@/domain/records/assignment';
import { formIssues } from '@/ui/forms/form-issues';
import { invoiceFormDefaults, invoiceFormSchema, type InvoiceForm } from './invoice-form';

/**
 * Without `netDays` the due date falls 30 days after sending: from March 5 to April 4.
 */
const fresh = invoiceFormDefaults(undefined, { today: '2025-03-05', suggestedCents: 60_000 });

/**
 * Paid, but without `paidCents`, so what came in depends on the deposits that each test passes.
 */
const stored: Invoice = {
  id: 'i',
  amountCents: 100_000,
  sentOn: '2025-03-05',
  dueOn: '2025-04-04',
  paidOn: '2025-04-01',
};

test('a new invoice is due after the days to pay, and needs an amount', () => {
  expect(fresh).toMatchObject({ sentOn: '2025-03-05', dueOn: '2025-04-04', paid: false });
  expect(formIssues(invoiceFormSchema, fresh)).toEqual([]);
  // No suggestion leaves the amount null, and 0 days to pay make it due on the day it is sent.
  const empty = invoiceFormDefaults(undefined, { today: '2025-03-05', netDays: 0 });
  expect(empty.dueOn).toBe('2025-03-05');
  const missing = [{ field: 'amountCents', message: 'Enter the invoice amount to save.' }];
  expect(formIssues(invoiceFormSchema, empty)).toEqual(missing);
  // A typed 0 fails the check for more than zero, while null fails as a missing value; both have
  // to read the same to the user.
  expect(formIssues(invoiceFormSchema, { ...fresh, amountCents: 0 })).toEqual(missing);
});

test('an invoice is not due before it is sent, and nobody pays less than nothing', () => {
  // One day too early and one cent too few. The deposit rule skips negative amounts, so
  // `receivedCents` gets one issue and not two.
  const form = { ...fresh, paid: true, receivedCents: -1, dueOn: '2025-03-04' };
  expect(formIssues(invoiceFormSchema, form)).toEqual([
    { field: 'dueOn', message: 'Due date must be on or after the sent date.' },
    { field: 'receivedCents', message: 'Enter the amount received to save.' },
  ]);
});

// The columns are the changed fields, then the expected `paidOn` and `paidCents`. An amount is
// stored where it differs from the invoice's 60_000, so 0 is kept but 60_000 isn't; an unpaid form
// drops both, whatever was typed.
test.each<[Partial<InvoiceForm>, string | undefined, number | undefined]>([
  [{ paid: true }, '2025-03-05', undefined],
  [{ paid: true, receivedCents: 60_000 }, '2025-03-05', undefined],
  [{ paid: true, receivedCents: 50_000 }, '2025-03-05', 50_000],
  [{ paid: true, receivedCents: 0 }, '2025-03-05', 0],
  [{ paid: false, receivedCents: 50_000 }, undefined, undefined],
])('the payment %o is stored as %s, %s', (form, paidOn, paidCents) => {
  const saved = invoiceFormSchema.parse({ ...fresh, reference: ' A-1 ', ...form });
  expect(saved).toEqual({
    amountCents: 60_000,
    reference: 'A-1',
    sentOn: '2025-03-05',
    dueOn: '2025-04-04',
    paidOn,
    paidCents,
    ticked: null,
  });
});

test('a corrected amount of an invoice that deposits paid makes no income', () => {
  // The deposits cover all of the 100_000, so the form starts with that sum as received, not with
  // null.
  const paid = invoiceFormDefaults(stored, { today: '2025-05-01', depositedCents: 100_000 });
  const save = (form: Partial<InvoiceForm>) => invoiceFormSchema.parse({ ...paid, ...form });
  expect(save({})).toMatchObject({ paidCents: undefined });
  // Now 100_000 differs from the amount of 120_000 and is stored. With null, the missing 20_000
  // would count as received.
  expect(save({ amountCents: 120_000 })).toMatchObject({ paidCents: 100_000 });
  // Marked by hand, it was paid as it says, and so was one that a deposit paid a part of.
  const byHand = invoiceFormDefaults(stored, { today: '2025-05-01', depositedCents: 40_000 });
  expect(byHand.receivedCents).toBeNull();
});

test('no less has come in than matched deposits paid', () => {
  const paid = invoiceFormDefaults(stored, { today: '2025-05-01', depositedCents: 100_000 });
  const issuesOf = (form: Partial<InvoiceForm>) =>
    formIssues(invoiceFormSchema, { ...paid, ...form });
  // 85_000 is below the 100_000 that deposits paid. More than that passes, and so does less while
  // the invoice is open, since the rule applies to paid ones.
  expect(issuesOf({ receivedCents: 85_000 })).toEqual([
    {
      field: 'receivedCents',
      message:
        'Matched deposits paid more. To enter less, undo the match and mark the deposit “Not income”.',
    },
  ]);
  expect(issuesOf({ receivedCents: 110_000 })).toEqual([]);
  expect(issuesOf({ receivedCents: 85_000, paid: false })).toEqual([]);
  // Earlier versions took less: other fields of such an invoice can still be saved.
  const lower = { ...stored, paidCents: 85_000 };
  // The defaults raise the stored 85_000 to the deposits' 100_000, which is why the form opens
  // without an issue.
  const again = invoiceFormDefaults(lower, { today: '2025-05-01', depositedCents: 100_000 });
  expect(formIssues(invoiceFormSchema, again)).toEqual([]);
});

test('what was written off stays written off when the invoice is saved again', () => {
  const savedAgain = (invoice: Invoice) =>
    invoiceFormSchema.parse(invoiceFormDefaults(invoice, { today: '2025-05-01' }));
  // 0 must survive as a number: read as "nothing entered", it would become null and count as paid
  // in full.
  expect(savedAgain({ ...stored, paidCents: 0 })).toMatchObject({ paidCents: 0 });
  expect(savedAgain(stored)).toMatchObject({ paidOn: '2025-04-01', paidCents: undefined });
});
