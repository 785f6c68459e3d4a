import type { ExtractedFields, StoredDraft } from '../records/draft';
import {
  AuditedFieldSchema,
  type AuditValue,
  type AuditValues,
  type AuditedField,
  type EditActor,
  type Receipt,
  type ReceiptEdit,
  type ReceiptOriginal,
} from '../records/receipt';
import type { Timestamp } from '../values/timestamp';
import { READ_FIELDS, type ReadField } from './reading/field-review';

/** The fields whose changes are recorded, in the order in which edits of one moment are listed. */
export const AUDITED_FIELDS = AuditedFieldSchema.options;

/** What texts call each field, and whether a receipt could not be read again without it. */
export const AUDITED_FIELD_INFO: Readonly<
  Record<AuditedField, { readonly name: string; readonly isNeeded: boolean }>
> = {
  merchant: { name: 'merchant', isNeeded: true },
  amountCents: { name: 'amount', isNeeded: true },
  taxCents: { name: 'tax', isNeeded: false },
  currency: { name: 'currency', isNeeded: true },
  date: { name: 'date', isNeeded: true },
  category: { name: 'category', isNeeded: true },
  classification: { name: 'classification', isNeeded: true },
  reimbursement: { name: 'reimbursement', isNeeded: true },
  notes: { name: 'notes', isNeeded: false },
  location: { name: 'location', isNeeded: false },
  vehicle: { name: 'vehicle', isNeeded: false },
  submittedVia: { name: 'submitted via', isNeeded: false },
  submittedOn: { name: 'submitted on', isNeeded: false },
};

/** Nothing clears these. */
export const NEVER_EMPTY = AUDITED_FIELDS.filter((field) => AUDITED_FIELD_INFO[field].isNeeded);

/** The most edits a receipt lists; older ones are only counted. */
export const HISTORY_LIMIT = 200;

export function auditValues(receipt: Receipt): Record<AuditedField, AuditValue> {
  return {
    merchant: receipt.merchant,
    amountCents: receipt.amountCents,
    taxCents: receipt.taxCents ?? null,
    currency: receipt.currency,
    date: receipt.date,
    category: receipt.category,
    classification: receipt.classification,
    reimbursement: receipt.reimbursement,
    notes: receipt.notes ?? null,
    location: receipt.location ?? null,
    vehicle: receipt.vehicle ?? null,
    submittedVia: receipt.submittedVia ?? null,
    submittedOn: receipt.submittedOn ?? null,
  };
}

/** One edit for each field of `from` that `to` holds differently; missing counts as null. */
export function diffValues(
  from: AuditValues,
  to: AuditValues,
  by: EditActor,
  at: Timestamp,
): ReceiptEdit[] {
  return AUDITED_FIELDS.filter((field) => field in from)
    .map((field) => ({ field, from: from[field] ?? null, to: to[field] ?? null, at, by }))
    .filter((edit) => edit.from !== edit.to);
}

export function originalFromDraft(draft: StoredDraft): ReceiptOriginal {
  const { merchant, amountCents, taxCents, date, category } = draft.fields;
  return {
    source: draft.source,
    capturedAt: draft.receivedAt,
    values: {
      merchant: merchant.value,
      amountCents: amountCents.value,
      taxCents: taxCents.value,
      date: date.value,
      category: category.value,
    },
    rawText: draft.rawText,
    imageUri: draft.originalImageUri ?? draft.imageUri,
    sender: draft.sender,
    subject: draft.subject,
  };
}

export function originalFromReceipt(receipt: Receipt): ReceiptOriginal {
  return {
    source: receipt.source,
    capturedAt: receipt.createdAt,
    values: auditValues(receipt),
    rawText: receipt.rawText,
    imageUri: receipt.imageUri,
  };
}

/** Gives the original its untouched photo, unless it already keeps one of its own. */
export function withOriginalPhoto(receipt: Receipt, photoUri: string | undefined): Receipt {
  if (!photoUri) return receipt;
  const original = receipt.original ?? originalFromReceipt(receipt);
  if (original.imageUri && original.imageUri !== receipt.imageUri) return receipt;
  return { ...receipt, original: { ...original, imageUri: photoUri } };
}

/** The edits beyond the limit, oldest first, leave the list and are only counted. */
export function appendHistory(
  receipt: Receipt,
  edits: readonly ReceiptEdit[],
): Pick<Receipt, 'history' | 'collapsedHistory'> {
  const all = [...(receipt.history ?? []), ...edits];
  const folded = all.slice(0, Math.max(0, all.length - HISTORY_LIMIT));
  const first = folded[0];
  const last = folded.at(-1);
  const earlier = receipt.collapsedHistory;
  if (!first || !last) return { history: all, collapsedHistory: earlier };
  return {
    history: all.slice(folded.length),
    collapsedHistory: {
      count: (earlier?.count ?? 0) + folded.length,
      from: earlier?.from ?? first.at,
      to: last.at,
    },
  };
}

/** The history continues from the previous version, whatever the next one carries. */
export function recordEdits(
  next: Receipt,
  previous: Receipt,
  by: EditActor,
  at: Timestamp,
): Receipt {
  const edits = diffValues(auditValues(previous), auditValues(next), by, at);
  if (edits.length === 0) return next;
  return {
    ...next,
    original: previous.original ?? originalFromReceipt(previous),
    ...appendHistory(previous, edits),
  };
}

/** What the field held at first; undefined when that was not kept. */
export function originalValue(receipt: Receipt, field: AuditedField): AuditValue | undefined {
  return receipt.original?.values[field];
}

/** The fields that can go back to what they held at first. Needed ones are never emptied. */
export function revertableFields(receipt: Receipt): AuditedField[] {
  const now = auditValues(receipt);
  return AUDITED_FIELDS.filter((field) => {
    const first = originalValue(receipt, field);
    if (first === undefined || first === now[field]) return false;
    return first !== null || !NEVER_EMPTY.includes(field);
  });
}

/**
 * The fields that a user may put back. While a receipt counts as not sent, its way and day of
 * sending are not among them: with a day of sending, every later claim would leave the receipt out.
 */
export function offeredReverts(receipt: Receipt): AuditedField[] {
  const fields = revertableFields(receipt);
  if (receipt.reimbursement !== 'none') return fields;
  return fields.filter((field) => field !== 'submittedVia' && field !== 'submittedOn');
}

/** A null value removes the field. */
export function withFieldValues(receipt: Receipt, values: AuditValues): Receipt {
  const next = { ...receipt };
  for (const field of AUDITED_FIELDS) {
    if (!(field in values)) continue;
    const value = values[field] ?? null;
    if (value === null) Reflect.deleteProperty(next, field);
    else Object.assign(next, { [field]: value });
  }
  return next;
}

/** A field that a new reading of the photo or text gives another value. */
export type RereadChange = { field: ReadField; value: AuditValue; confidence: number };

export function rereadChanges(receipt: Receipt, fields: ExtractedFields): RereadChange[] {
  const now = auditValues(receipt);
  return READ_FIELDS.map((field) => {
    const { value, confidence } = fields[field];
    return { field, value, confidence };
  }).filter(({ field, value }) => value !== null && value !== now[field]);
}
