/*
 * Checks the sentences that a receipt's change history is told in, together with the functions
 * that choose what is told. The first tests turn single values and edits into text. The later ones
 * start from a receipt with changed fields and compare what may be put back, what is listed as the
 * first values, and what a new reading would change.
 */
import { expect, test } from 'vitest';
import type { AuditedField, AuditValue } from '../records/receipt';
import { originalFromReceipt, rereadChanges, revertableFields } from './history';
import { auditValueText, collapsedHistoryText, editText, originalValuesText } from './history-text';
import { receiptOf } from './test-records';

// Zero is an amount and not an empty field. Values outside the known lists come back unchanged,
// even 'constructor', which a bare lookup in a plain object would find as an inherited function.
test.each<[AuditedField, AuditValue, string]>([
  ['amountCents', 1250, '12.50'],
  ['taxCents', 0, '0.00'],
  ['notes', '', '(empty)'],
  ['taxCents', null, '(empty)'],
  ['vehicle', 'rental', 'Rental car'],
  ['vehicle', 'truck', 'truck'],
  ['submittedVia', 'in_person', 'In person'],
  ['submittedVia', 'constructor', 'constructor'],
  ['category', 'rental_car', 'rental_car'],
])('the %s %j reads %s', (field, value, text) => {
  expect(auditValueText(field, value)).toBe(text);
});

test('the history tells each change in a line', () => {
  // Three in the morning UTC still belongs to the 5th only in a zone more than three hours behind,
  // so the expected texts depend on the zone in use.
  const at = '2024-03-06T03:00:00.000Z';
  const edit = { field: 'submittedVia', from: null, to: 'mail', at, by: 'user' } as const;
  expect(editText(edit)).toBe('2024-03-05 user: submitted via (empty) → Mail');
  expect(collapsedHistoryText({ count: 1, from: at, to: at })).toBe(
    '1 earlier change (2024-03-05 – 2024-03-05) collapsed',
  );
});

test('a changed field can go back to its first value, but a needed one never to none', () => {
  const first = receiptOf({ amountCents: 1200, taxCents: 0 });
  const original = originalFromReceipt(first);
  // A needed field whose first value is null differs from today's date, yet is not offered, since
  // going back would empty it.
  original.values.date = null;
  // A missing key means that the first value was not kept, so the changed notes are neither
  // offered nor listed.
  delete original.values.notes;
  const receipt = { ...first, original, amountCents: 1250, taxCents: undefined, notes: 'Late' };
  expect(revertableFields({ ...receipt, location: 'Riverton' })).toEqual([
    'amountCents',
    'taxCents',
    'location',
  ]);
  // The text also lists the date that can't be put back: it asks only whether the kept first value
  // differs.
  expect(originalValuesText(receipt)).toBe('amount: 12.00; tax: 0.00; date: (empty)');
  expect(revertableFields(first)).toEqual([]);
  expect(originalValuesText(first)).toBe('');
});

test('a new reading changes only what it read otherwise', () => {
  // The missing tax counts as null, so a reading of 0 is a change. The unread date is left out,
  // and a confidence as low as 0.2 holds nothing back.
  const changes = rereadChanges(receiptOf({ taxCents: undefined }), {
    merchant: { value: 'Harbor Hotel', confidence: 0.5 },
    amountCents: { value: 1100, confidence: 0.88 },
    taxCents: { value: 0, confidence: 0.85 },
    date: { value: null, confidence: 0 },
    category: { value: 'other', confidence: 0.2 },
  });
  expect(changes).toEqual([
    { field: 'amountCents', value: 1100, confidence: 0.88 },
    { field: 'taxCents', value: 0, confidence: 0.85 },
    { field: 'category', value: 'other', confidence: 0.2 },
  ]);
});
