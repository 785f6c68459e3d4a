import { z } from 'zod';
import { storedByName, storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import { setAtField } from './setting-stamps';

export const taxHomeQuestionIdSchema = z.enum([
  'works_near_home',
  'duplicate_expenses',
  'kept_home_ties',
  'pays_fair_share',
  'returns_home',
]);
export type TaxHomeQuestionId = z.infer<typeof taxHomeQuestionIdSchema>;

export const taxHomeAnswerSchema = z.enum(['yes', 'no']);
export type TaxHomeAnswer = z.infer<typeof taxHomeAnswerSchema>;

/** The answers so far. */
export const taxHomeAnswersSchema = storedByName(
  taxHomeQuestionIdSchema.options,
  taxHomeAnswerSchema,
);
export type TaxHomeAnswers = z.infer<typeof taxHomeAnswersSchema>;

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
  /** The attachments that the user removed, so that no other phone brings them back. */
  removedIds: z.array(z.string()).optional(),
});
export type TaxHomeEvidenceItem = z.infer<typeof taxHomeEvidenceItemSchema>;

/** What the user can show for having a tax home to be away from. */
export const taxHomeRecordSchema = storedObject({
  answers: taxHomeAnswersSchema,
  evidence: storedByName(taxHomeEvidenceKindSchema.options, taxHomeEvidenceItemSchema),
  ...setAtField,
});
export type TaxHomeRecord = z.infer<typeof taxHomeRecordSchema>;

export const EMPTY_TAX_HOME_RECORD: TaxHomeRecord = { answers: {}, evidence: {} };
