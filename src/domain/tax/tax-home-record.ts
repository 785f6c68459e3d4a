/*
 * Edits a tax home record without changing the one passed in. Answers are replaced or removed by
 * key; changes to evidence read the item through evidenceItem and write it back through
 * withEvidence. Ids of removed photos are kept, and addEvidenceAttachment steers clear of them.
 */
import type {
  EvidenceAttachment,
  TaxHomeAnswer,
  TaxHomeEvidenceItem,
  TaxHomeEvidenceKind,
  TaxHomeQuestionId,
  TaxHomeRecord,
} from '../records/tax-home-record';

export function evidenceItem(
  record: TaxHomeRecord,
  kind: TaxHomeEvidenceKind,
): TaxHomeEvidenceItem {
  // A kind never touched reads as an item without photos, so callers need no check.
  return record.evidence[kind] ?? { attachments: [] };
}

const BACK_AGAIN = '~again';

/** Without an answer, the one given before is taken back. */
export function answerTaxHomeQuestion(
  record: TaxHomeRecord,
  question: TaxHomeQuestionId,
  answer?: TaxHomeAnswer,
): TaxHomeRecord {
  // Takes the earlier answer out first, so taking it back leaves no key with undefined behind.
  const { [question]: _earlier, ...answers } = record.answers;
  return { ...record, answers: answer ? { ...answers, [question]: answer } : answers };
}

export function setEvidenceOnFile(
  record: TaxHomeRecord,
  kind: TaxHomeEvidenceKind,
  onFile: boolean,
): TaxHomeRecord {
  return withEvidence(record, kind, { ...evidenceItem(record, kind), onFile });
}

export function addEvidenceAttachment(
  record: TaxHomeRecord,
  kind: TaxHomeEvidenceKind,
  attachment: EvidenceAttachment,
): TaxHomeRecord {
  const item = evidenceItem(record, kind);
  // Other phones may know by now that it was removed. One that is back needs an id of its own.
  let { id } = attachment;
  // Repeats until the id is free: "a" becomes "a~again", and if that was removed too,
  // "a~again~again".
  while (item.removedIds?.includes(id)) id += BACK_AGAIN;
  return withEvidence(record, kind, {
    ...item,
    attachments: [...item.attachments, { ...attachment, id }],
  });
}

export function removeEvidenceAttachment(
  record: TaxHomeRecord,
  kind: TaxHomeEvidenceKind,
  attachmentId: string,
): TaxHomeRecord {
  const item = evidenceItem(record, kind);
  const attachments = item.attachments.filter(({ id }) => id !== attachmentId);
  // The set keeps an id from being listed twice. An id is noted even when no photo had it.
  const removedIds = [...new Set([...(item.removedIds ?? []), attachmentId])];
  return withEvidence(record, kind, { ...item, attachments, removedIds });
}

function withEvidence(
  record: TaxHomeRecord,
  kind: TaxHomeEvidenceKind,
  item: TaxHomeEvidenceItem,
): TaxHomeRecord {
  return { ...record, evidence: { ...record.evidence, [kind]: item } };
}
