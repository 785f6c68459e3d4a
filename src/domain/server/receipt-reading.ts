import { z } from 'zod';
import { ExtractedFieldsSchema, ReceiptDraftSchema } from '../records/draft';

export const MIME_TYPE_MAX_LENGTH = 100;
export const DRAFT_REJECTION_REASON_MAX_LENGTH = 500;

/** Asks the server to read a photo. */
export const OcrRequestSchema = z.object({
  imageBase64: z.string().min(1),
  mimeType: z.string().max(MIME_TYPE_MAX_LENGTH).optional(),
});

// Anybody can send an e-mail, and a draft of megabytes would leave no room in backups.
const MAX_TEXT_LENGTH = 50_000;
const MAX_HEADER_LENGTH = 1_000;
/** Of all that is in a draft, as it is stored. */
const MAX_DRAFT_LENGTH = 200_000;

export const OcrResponseSchema = z.object({
  text: z.string().transform((text) => text.slice(0, MAX_TEXT_LENGTH)),
  fields: ExtractedFieldsSchema,
});
export type OcrResponse = z.infer<typeof OcrResponseSchema>;

/**
 * A draft that the server made from a forwarded e-mail. It has no photo on this phone: one that it
 * names would be some other, and be sent to be read.
 */
export const ApiReceiptDraftSchema = ReceiptDraftSchema.transform(
  ({ imageUri: _imageUri, originalImageUri: _original, pendingOcr: _pending, ...draft }) => ({
    ...draft,
    rawText: draft.rawText.slice(0, MAX_TEXT_LENGTH),
    ...(draft.sender !== undefined && { sender: draft.sender.slice(0, MAX_HEADER_LENGTH) }),
    ...(draft.subject !== undefined && { subject: draft.subject.slice(0, MAX_HEADER_LENGTH) }),
  }),
).refine((draft) => JSON.stringify(draft).length <= MAX_DRAFT_LENGTH, 'is too long');

/** The app reads the list's items one by one, so that a bad one doesn't hold up the others. */
export const DraftListResponseSchema = z.array(ApiReceiptDraftSchema);

export const DraftParamsSchema = z.object({ id: z.string() });

/** The app has taken the draft. */
export const DraftAckResponseSchema = z.object({ status: z.literal('acknowledged') });

/** Why the app can't take a draft. */
export const DraftRejectRequestSchema = z.object({
  reason: z.string().trim().min(1).max(DRAFT_REJECTION_REASON_MAX_LENGTH),
});
export const DraftRejectResponseSchema = z.object({ status: z.literal('rejected') });

export const DraftReprocessResponseSchema = ApiReceiptDraftSchema;
