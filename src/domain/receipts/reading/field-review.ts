import { ExtractedFieldsSchema, type ExtractedFields } from '../../records/draft';

/** A value read by a machine with less confidence than this must be confirmed by the user. */
export const REVIEW_CONFIDENCE_THRESHOLD = 0.8;

/** What is read of a receipt, in the order in which it is listed. */
export const READ_FIELDS = ExtractedFieldsSchema.keyof().options;
export type ReadField = keyof ExtractedFields;

/** Without these a receipt can't be saved. */
export const REQUIRED_FIELDS: readonly ReadField[] = [
  'merchant',
  'amountCents',
  'date',
  'category',
];

/** The fields that the user must look at: read with doubt, or needed and not read at all. */
export function fieldsNeedingReview(fields: ExtractedFields): ReadField[] {
  return READ_FIELDS.filter(
    (name) =>
      fields[name].confidence < REVIEW_CONFIDENCE_THRESHOLD &&
      (fields[name].value !== null || REQUIRED_FIELDS.includes(name)),
  );
}

export function evaluateReview(
  fields: ExtractedFields,
  confirmed: ReadonlySet<ReadField>,
): { missing: ReadField[]; unconfirmed: ReadField[]; canSave: boolean } {
  const missing = REQUIRED_FIELDS.filter((name) => (fields[name].value ?? '') === '');
  const unconfirmed = fieldsNeedingReview(fields).filter((name) => !confirmed.has(name));
  return { missing, unconfirmed, canSave: missing.length + unconfirmed.length === 0 };
}

type UserValues = { [Name in ReadField]?: ExtractedFields[Name]['value'] };

/** What the user typed or chose is certain. */
export function applyUserEdit<Name extends ReadField>(
  fields: ExtractedFields,
  name: Name,
  value: ExtractedFields[Name]['value'],
): ExtractedFields {
  return { ...fields, [name]: { value, confidence: 1 } };
}

export function userFields(values: UserValues = {}): ExtractedFields {
  return {
    merchant: { value: values.merchant ?? null, confidence: 1 },
    amountCents: { value: values.amountCents ?? null, confidence: 1 },
    taxCents: { value: values.taxCents ?? null, confidence: 1 },
    date: { value: values.date ?? null, confidence: 1 },
    category: { value: values.category ?? null, confidence: 1 },
  };
}
