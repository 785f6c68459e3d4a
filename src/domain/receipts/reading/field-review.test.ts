/*
 * Checks which extracted values hold a receipt back, and how confirming or editing one releases
 * it.
 */
import { expect, test } from 'vitest';
import { applyUserEdit, evaluateReview, fieldsNeedingReview } from './field-review';

const FIELDS = {
  merchant: { value: 'Shell', confidence: 0.95 },
  amountCents: { value: 4200, confidence: 0.7 },
  taxCents: { value: null, confidence: 0 },
  date: { value: '2025-03-05', confidence: 0.9 },
  category: { value: 'fuel' as const, confidence: 0.9 },
};

test('a receipt can be saved once every doubt is settled and nothing is missing', () => {
  // 0.7 is under the threshold of 0.8. The tax, at 0, isn't listed, because it is null and not
  // required.
  expect(fieldsNeedingReview(FIELDS)).toEqual(['amountCents']);
  expect(evaluateReview(FIELDS, new Set(['amountCents'])).canSave).toBe(true);
  // An edit sets the confidence to 1, and 0 counts as a value: just null and '' are missing.
  expect(evaluateReview(applyUserEdit(FIELDS, 'amountCents', 0), new Set()).canSave).toBe(true);

  const undated = { ...FIELDS, date: { value: null, confidence: 0 } };
  expect(evaluateReview(undated, new Set(['amountCents']))).toEqual({
    missing: ['date'],
    unconfirmed: ['date'],
    canSave: false,
  });
});
