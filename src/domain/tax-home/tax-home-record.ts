import { z } from 'zod';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import {
  taxHomeAnswersSchema,
  type TaxHomeAnswer,
  type TaxHomeQuestionId,
} from './tax-home-answers';

export const taxHomeEvidenceKindSchema = z.enum([
  'mortgage_or_lease',
  'utilities',
  'voter_registration',
  'drivers_license',
]);
export type TaxHomeEvidenceKind = z.infer<typeof taxHomeEvidenceKindSchema>;

/** A photo of a document. */
export const evidenceAttachmentSchema = storedObject({
  id: z.string(),
  /** The reference of a sealed photo file. */
  imageUri: z.string(),
  addedAt: TimestampSchema,
});
export type EvidenceAttachment = z.infer<typeof evidenceAttachmentSchema>;

/** What the user has of one kind of evidence. */
export const taxHomeEvidenceItemSchema = storedObject({
  /** The document is kept elsewhere. */
  onFile: z.boolean().optional(),
  /** In the order in which they were added. */
  attachments: z.array(evidenceAttachmentSchema),
});
export type TaxHomeEvidenceItem = z.infer<typeof taxHomeEvidenceItemSchema>;

/** What the user can show for having a tax home to be away from. */
export const taxHomeRecordSchema = storedObject({
  answers: taxHomeAnswersSchema,
  evidence: z.partialRecord(taxHomeEvidenceKindSchema, taxHomeEvidenceItemSchema),
});
export type TaxHomeRecord = z.infer<typeof taxHomeRecordSchema>;

export const EMPTY_TAX_HOME_RECORD: TaxHomeRecord = { answers: {}, evidence: {} };

export function evidenceItem(
  record: TaxHomeRecord,
  kind: TaxHomeEvidenceKind,
): TaxHomeEvidenceItem {
  return record.evidence[kind] ?? { attachments: [] };
}

/** Without an answer, the one given before is taken back. */
export function answerTaxHomeQuestion(
  record: TaxHomeRecord,
  question: TaxHomeQuestionId,
  answer?: TaxHomeAnswer,
): TaxHomeRecord {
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
  return withEvidence(record, kind, { ...item, attachments: [...item.attachments, attachment] });
}

export function removeEvidenceAttachment(
  record: TaxHomeRecord,
  kind: TaxHomeEvidenceKind,
  attachmentId: string,
): TaxHomeRecord {
  const item = evidenceItem(record, kind);
  const attachments = item.attachments.filter(({ id }) => id !== attachmentId);
  return withEvidence(record, kind, { ...item, attachments });
}

function withEvidence(
  record: TaxHomeRecord,
  kind: TaxHomeEvidenceKind,
  item: TaxHomeEvidenceItem,
): TaxHomeRecord {
  return { ...record, evidence: { ...record.evidence, [kind]: item } };
}
