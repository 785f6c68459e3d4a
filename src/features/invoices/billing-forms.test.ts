/*
 * Checks how the billing forms turn typed text into stored values, and which message the user sees
 * when they refuse it. The cases for payers vary one field of a valid form at a time, so that a
 * result can be traced to that field. The tests for the identity and the e-mail start from blank
 * fields and show which of them are required.
 */
import { expect, test } from 'vitest';
import { BillingIdentitySchema } from '@/domain/records/billing-identity';
import { formIssues } from '@/ui/forms/form-issues';
import {
  BillingIdentityFormSchema,
  billingIdentityFormValues,
  InvoiceEmailFormSchema,
  PayerBillingFormSchema,
  payerBillingFormValues,
} from './billing-forms';

/**
 * Has only the required fields, so the optional ones enter the form as blank text and have to pass
 * as such.
 */
const profile = { payer: 'Harbor', invoicePrefix: 'INV-', nextInvoiceNumber: 42 };
const form = payerBillingFormValues(profile);

// An object is what the parsed form must contain; a string is the message it must be refused with.
// The pairs sit on both sides of a limit: 9999999 passes as a number, and 10000000 has one digit
// too many.
test.each([
  [{ netDays: '' }, { netDays: undefined }],
  [{ netDays: '000' }, { netDays: 0 }],
  [{ netDays: ' 45 ' }, { netDays: 45 }],
  [{ netDays: '1000' }, 'Use a whole number of days.'],
  [{ nextInvoiceNumber: '9999999' }, { nextInvoiceNumber: 9_999_999 }],
  [{ nextInvoiceNumber: '10000000' }, 'Use a whole number from 1.'],
  [{ nextInvoiceNumber: '0' }, 'Use a whole number from 1.'],
  [{ nextInvoiceNumber: '007' }, 'Use a whole number from 1.'],
  [{ invoicePrefix: ' ' }, { invoicePrefix: '' }],
  [{ invoicePrefix: 'ABCDEFGHIJKLM' }, 'Keep the prefix to 12 characters.'],
  [{ billingEmail: 'ap@harbor.example ' }, { billingEmail: 'ap@harbor.example' }],
  [{ billingEmail: ' ' }, { billingEmail: '' }],
  [{ billingEmail: 'ap@harbor' }, 'Enter a valid email address.'],
])('the payer’s %o is read as %o', (typed, expected) => {
  const values = { ...form, ...typed };
  if (typeof expected === 'string') {
    // Matching against an array of one also checks its length, so a second issue would fail the
    // test.
    expect(formIssues(PayerBillingFormSchema, values)).toMatchObject([{ message: expected }]);
  } else {
    expect(PayerBillingFormSchema.parse(values)).toMatchObject(expected);
  }
});

test('a billing identity needs no more than a name', () => {
  const empty = billingIdentityFormValues(null);
  expect(formIssues(BillingIdentityFormSchema, empty)).toEqual([
    { field: 'name', message: 'Add your name as it should appear on invoices.' },
  ]);
  const identity = BillingIdentityFormSchema.parse({ ...empty, name: ' Ada Quist ' });
  expect(identity).toEqual({ ...empty, name: 'Ada Quist' });
  // Passes the form's result through the schema of the stored record, which has to accept the
  // blank fields and leave them unchanged.
  expect(BillingIdentitySchema.parse(identity)).toEqual(identity);
});

test('an e-mail needs a subject and a message, and may leave its recipient to the mail app', () => {
  const issues = formIssues(InvoiceEmailFormSchema, { to: '', subject: ' ', body: '' });
  expect(issues.map(({ message }) => message)).toEqual(['Add a subject.', 'Add a message.']);
});
