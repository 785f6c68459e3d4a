/*
 * Checks the rules of the receipt form without drawing a screen: what the schema refuses and under
 * which message, what a parsed form becomes, which read values need confirming, and the one line
 * that tells why saving is blocked. The schema cases begin with receiptFormDefaults, so defaults
 * and schema are tested together. No case changes the shared constants, so their order is free.
 */
import { describe, expect, it, test } from 'vitest';
import { userFields } from '@/domain/receipts/reading/field-review';
import { formIssues } from '@/ui/forms/form-issues';
import { UNREADABLE_AMOUNT } from '@/ui/forms/money-text';
import {
  receiptFormDefaults,
  receiptFormSchema,
  reviewFromExtracted,
  saveBlocker,
  type ReceiptFormValues,
} from './receipt-form';

const NOTHING_ELSE = { classification: null, notes: null, photo: null };

/**
 * Must be valid as a whole, since each refused case changes one field and expects exactly one
 * issue. The blanks and small letters let the parse show its trimming and upper-casing.
 */
const FILLED = receiptFormDefaults(
  userFields({ merchant: ' Café ', amountCents: 1250, date: '2025-03-05', category: 'meals' }),
  { ...NOTHING_ELSE, currency: ' eur ' },
);

describe('saving a receipt', () => {
  it('names what is missing, in the order of the form', () => {
    const empty = receiptFormDefaults(userFields(), { ...NOTHING_ELSE, currency: '' });
    expect(formIssues(receiptFormSchema, empty).map(({ message }) => message)).toEqual([
      'merchant',
      'amount',
      'date',
      'category',
      'a currency',
    ]);
  });

  it.each<[Partial<ReceiptFormValues>, string]>([
    [{ merchant: '  ' }, 'merchant'],
    [{ currency: 'XYZ' }, 'a currency'],
    [{ date: '2025-02-30' }, 'Invalid date key'],
  ])('refuses %j', (fields, message) => {
    expect(formIssues(receiptFormSchema, { ...FILLED, ...fields })).toEqual([
      { field: Object.keys(fields)[0], message },
    ]);
  });

  it('gives the record its own fields, absent where nothing was entered', () => {
    const photo = { imageUri: 'now.jpg', originalImageUri: 'first.jpg' };
    // Blank notes, the null tax and the null classification become undefined, which toEqual treats
    // as absent.
    const saved = receiptFormSchema.parse({ ...FILLED, notes: ' ', photo });
    expect(saved).toEqual({
      merchant: 'Café',
      amountCents: 1250,
      date: '2025-03-05',
      category: 'meals',
      currency: 'EUR',
      ...photo,
    });
  });
});

test('values read with doubt must be confirmed, others read are only marked', () => {
  // The threshold itself counts as sure: 0.8 is only marked, 0.79 must be confirmed. A null value
  // gets no entry, nor does a confidence of 1.
  const fields = {
    merchant: { value: 'Café', confidence: 0.8 },
    amountCents: { value: 1250, confidence: 0.79 },
    taxCents: { value: null, confidence: 0 },
    date: { value: null, confidence: 0 },
    category: { value: 'meals' as const, confidence: 1 },
  };
  expect(reviewFromExtracted(fields)).toEqual({
    merchant: { quiet: true },
    amountCents: { mustConfirm: true },
  });
});

test.each([
  [['merchant', 'amount', 'date'], 1, 'Add merchant, amount and date to save.'],
  [['a currency', UNREADABLE_AMOUNT], 0, 'Add a currency to save.'],
  [[UNREADABLE_AMOUNT], 2, UNREADABLE_AMOUNT],
  [[], 2, 'Confirm 2 highlighted fields to save.'],
  [[], 0, undefined],
])('with %j missing and %i to confirm, the save line reads "%s"', (messages, pending, line) => {
  // The field can stay empty, since saveBlocker reads only the messages.
  const issues = messages.map((message) => ({ field: '', message }));
  expect(saveBlocker(issues, pending)).toBe(line);
});
