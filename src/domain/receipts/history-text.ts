/*
 * Turns audited values, single edits and folded history into short plain texts. One function words
 * a value according to its field, and the texts for edits and first values are built on it, so an
 * empty field or an amount reads the same in both. Timestamps are cut down to days before they are
 * shown.
 */
import { timestampToDateKey } from '../dates/local-dates';
import { dollars } from '../money/format-cents';
import type {
  AuditValue,
  AuditedField,
  CollapsedHistory,
  EditActor,
  Receipt,
  ReceiptEdit,
} from '../records/receipt';
import { plural } from '../text/phrases';
import { mapValues } from '../values/map-values';
import { fuelVehicleLabel } from './fuel-vehicle';
import { AUDITED_FIELD_INFO, AUDITED_FIELDS, auditValues, originalValue } from './history';
import { submissionMethodLabel } from './reimbursement/submission-methods';

export const AUDIT_FIELD_NAME = mapValues(AUDITED_FIELD_INFO, ({ name }) => name);

/**
 * The edit lines below print the bare actor key, such as "ai", and not these labels.
 */
export const EDIT_ACTOR_LABEL: Readonly<Record<EditActor, string>> = {
  user: 'User',
  rule: 'Rule',
  ai: 'AI',
  sync: 'Sync',
};

export function auditValueText(field: AuditedField, value: AuditValue | undefined): string {
  // Compared one by one because 0 must get past this line: a tax of 0 reads "0.00", not "(empty)".
  if (value === null || value === undefined || value === '') return '(empty)';
  if (typeof value === 'number') {
    // Only these two fields hold cents; a number in another field is printed undivided.
    return field === 'amountCents' || field === 'taxCents' ? dollars(value) : String(value);
  }
  if (field === 'vehicle') return fuelVehicleLabel(value);
  return field === 'submittedVia' ? submissionMethodLabel(value) : value;
}

/** What the receipt held at first where it holds something else now: "amount: 12.00; tax: 0.90". */
export function originalValuesText(receipt: Receipt): string {
  const now = auditValues(receipt);
  return AUDITED_FIELDS.flatMap((field) => {
    const first = originalValue(receipt, field);
    // Undefined means no first value was kept, while null is a kept empty one and is listed as
    // "(empty)". Missing fields are null in `now` too, so a field empty then and now is skipped.
    return first === undefined || first === now[field]
      ? []
      : [`${AUDIT_FIELD_NAME[field]}: ${auditValueText(field, first)}`];
  }).join('; ');
}

/** "2024-03-05 user: amount 12.00 → 12.50" */
export function editText({ field, from, to, at, by }: ReceiptEdit): string {
  const change = `${auditValueText(field, from)} → ${auditValueText(field, to)}`;
  return `${timestampToDateKey(at)} ${by}: ${AUDIT_FIELD_NAME[field]} ${change}`;
}

/** "3 earlier changes (2024-01-02 – 2024-02-10) collapsed" */
export function collapsedHistoryText({ count, from, to }: CollapsedHistory): string {
  const span = `${timestampToDateKey(from)} – ${timestampToDateKey(to)}`;
  return `${plural(count, 'earlier change')} (${span}) collapsed`;
}
