import { z } from 'zod';
import { CentsSchema } from '../values/cents';
import { DateKeySchema } from '../values/date-key';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import { EmailIntakeSchema } from './email-intake';
import { ReceiptSourceSchema } from './receipt';
import { ReceiptCategorySchema } from './receipt-category';
import { tombstoneField } from './tracked';

/** The schema of a value that a machine read: null when it found none. */
export const extractedFieldSchema = <Value extends z.ZodType>(value: Value) =>
  storedObject({
    value: value.nullable(),
    /** From 0 to 1, which is certain. */
    confidence: z.number(),
  });

/** A value that a machine read. */
export type ExtractedField<Value> = { value: Value | null; confidence: number };

/** What was read of a receipt. */
export const ExtractedFieldsSchema = storedObject({
  merchant: extractedFieldSchema(z.string()),
  amountCents: extractedFieldSchema(CentsSchema),
  taxCents: extractedFieldSchema(CentsSchema),
  date: extractedFieldSchema(DateKeySchema),
  category: extractedFieldSchema(ReceiptCategorySchema),
});
export type ExtractedFields = z.infer<typeof ExtractedFieldsSchema>;

/** Names the charge of a recurring cost that a draft stands for. */
export const AutoAddedDraftSchema = storedObject({
  seriesId: IdSchema,
  dueDate: DateKeySchema,
});
export type AutoAddedDraft = z.infer<typeof AutoAddedDraftSchema>;

/** A receipt that was read from a photo or an e-mail and that the user has yet to confirm. */
export const ReceiptDraftSchema = storedObject({
  id: IdSchema,
  source: ReceiptSourceSchema.extract(['camera', 'email']),
  fields: ExtractedFieldsSchema,
  rawText: z.string(),
  sender: z.string().optional(),
  subject: z.string().optional(),
  imageUri: z.string().optional(),
  /** The photo as first taken, once the user has changed it. */
  originalImageUri: z.string().optional(),
  receivedAt: TimestampSchema,
  /** False for an e-mail whose sender could not be verified. */
  verified: z.boolean().optional(),
  /** The photo still waits to be read, for instance without a network. */
  pendingOcr: z.boolean().optional(),
  emailIntake: EmailIntakeSchema.optional(),
  ...tombstoneField,
});
export type ReceiptDraft = z.infer<typeof ReceiptDraftSchema>;

/** A draft as the app keeps it; those of recurring costs have the source "manual". */
export const StoredDraftSchema = ReceiptDraftSchema.extend({
  source: ReceiptSourceSchema,
  autoAdded: AutoAddedDraftSchema.optional(),
  /** Readings of the photo that began and have not ended: the app may have, in the middle of one. */
  unfinishedReadings: z.int().optional(),
  /** When the user brought it back after it was discarded. */
  userEditedAt: TimestampSchema.optional(),
});
export type StoredDraft = z.infer<typeof StoredDraftSchema>;
