import { formatDateKey } from '@/domain/dates/format-dates';
import { formatCents } from '@/domain/money/format-cents';
import { fuelVehicleLabel } from '@/domain/receipts/fuel-vehicle';
import { AUDIT_FIELD_NAME } from '@/domain/receipts/history-text';
import { submissionMethodLabel } from '@/domain/receipts/reimbursement/submission-methods';
import type { AuditedField, AuditValue } from '@/domain/records/receipt';
import { capitalized } from '@/domain/text/phrases';
import { mapValues } from '@/domain/values/map-values';
import { CLASS_META } from '@/ui/format/badges';
import { CATEGORY_META } from '@/ui/format/receipt-categories';

// How the history of a receipt writes its fields.

export const FIELD_LABEL = mapValues(AUDIT_FIELD_NAME, capitalized);

const REIMBURSEMENT_LABELS = {
  none: { label: 'Not submitted' },
  submitted: { label: 'Submitted' },
  reimbursed: { label: 'Reimbursed' },
};

/** The label of a code; one that a newer app has stored shows as it is. */
const labelIn = (labels: Readonly<Record<string, { label: string }>>) => (code: AuditValue) =>
  Object.hasOwn(labels, String(code)) ? (labels[String(code)]?.label ?? '') : String(code);

const FORMATS: Partial<Record<AuditedField, (value: AuditValue, currency: string) => string>> = {
  amountCents: (value, currency) => formatCents(Number(value), currency),
  taxCents: (value, currency) => formatCents(Number(value), currency),
  // With the year: it can be what was changed.
  date: (value) => formatDateKey(String(value)),
  submittedOn: (value) => formatDateKey(String(value)),
  category: labelIn(CATEGORY_META),
  classification: labelIn(CLASS_META),
  reimbursement: labelIn(REIMBURSEMENT_LABELS),
  vehicle: fuelVehicleLabel,
  submittedVia: submissionMethodLabel,
};

/** What a field of a receipt holds, in words. */
export function formatValue(
  field: AuditedField,
  value: AuditValue | undefined,
  currency: string,
): string {
  if (value === null || value === undefined || value === '') return 'Empty';
  return FORMATS[field]?.(value, currency) ?? String(value);
}
