import { isSnapshotRecord, type SnapshotRecord } from '../storage/snapshot';

/** Tells by which text two records of a collection are the same record, if by any. */
export type RecordIdentity = (record: SnapshotRecord) => string | undefined;

/** How the records of a collection are matched, and what happens when two were edited at once. */
export type MergeRule = {
  readonly identity: RecordIdentity;
  /** Both are the user's own work, so neither may go. */
  readonly keepBothOnTie: boolean;
  /** Fields that the app sets without a stamp: they alone make no other version of a record. */
  readonly derived?: readonly string[];
  /** Every phone may import the same records anew, which is no edit of what the user did there. */
  readonly imported?: true;
  /** Takes into the version that stays what must not be lost of the other one. */
  readonly combine?: (staying: SnapshotRecord, other: SnapshotRecord) => SnapshotRecord;
};

export const idIdentity: RecordIdentity = ({ id }) => nonEmptyText(id);
export const payerIdentity: RecordIdentity = ({ payer }) => nonEmptyText(payer);

export const merchantRuleIdentity: RecordIdentity = (rule) => {
  const { merchantKey, hospitalId, assignmentId } = rule;
  if (typeof merchantKey !== 'string') return undefined;
  const key = `${merchantKey}|${typeof hospitalId === 'string' ? hospitalId : ''}`;
  return nonEmptyText(assignmentId) === undefined ? key : `${key}|${assignmentId}`;
};

export const extractionRuleIdentity: RecordIdentity = ({ match }) => {
  if (!isSnapshotRecord(match) || typeof match.kind !== 'string') return undefined;
  const value = nonEmptyText(match.value);
  return value === undefined ? undefined : `${match.kind}:${value}`;
};

export const bothStay: MergeRule = { identity: idIdentity, keepBothOnTie: true };
export const currentStays: MergeRule = { identity: idIdentity, keepBothOnTie: false };

// Saving an assignment takes its shifts to its hospital, and new reimbursement rules file receipts
// anew. Neither is an edit of the shift or the receipt.
export const mergeShifts: MergeRule = { ...bothStay, derived: ['hospitalId'] };
export const mergeReceipts: MergeRule = {
  ...bothStay,
  derived: ['classification', 'history', 'collapsedHistory', 'original'],
};

export const mergeStatementLines: MergeRule = { ...currentStays, imported: true };

export const mergePayerProfiles: MergeRule = {
  ...currentStays,
  identity: payerIdentity,
  combine: withHigherInvoiceNumber,
};

export const mergeMerchantRules: MergeRule = { ...currentStays, identity: merchantRuleIdentity };
export const mergeExtractionRules: MergeRule = {
  ...currentStays,
  identity: extractionRuleIdentity,
};

/**
 * An invoice number must never be given out twice. Numbering an invoice is no edit of the payer, so
 * the version edited last may well have the older counter.
 */
function withHigherInvoiceNumber(staying: SnapshotRecord, other: SnapshotRecord): SnapshotRecord {
  const next = invoiceNumber(other);
  return invoiceNumber(staying) >= next ? staying : { ...staying, nextInvoiceNumber: next };
}

function invoiceNumber({ nextInvoiceNumber }: SnapshotRecord): number {
  return typeof nextInvoiceNumber === 'number' && Number.isInteger(nextInvoiceNumber)
    ? nextInvoiceNumber
    : 1;
}

function nonEmptyText(value: unknown): string | undefined {
  return typeof value === 'string' && value !== '' ? value : undefined;
}
