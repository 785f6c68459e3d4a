import { z } from 'zod';
import { CentsSchema } from '../values/cents';
import { DateKeySchema } from '../values/date-key';
import { IdSchema } from '../values/id';
import { storedByName, storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import { SubmissionMethodSchema } from './hospital';
import { ExpenseClassSchema, ReceiptCategorySchema } from './receipt-category';
import { TrackedSchema } from './tracked';

/** How a receipt came in. */
export const ReceiptSourceSchema = z.enum(['camera', 'email', 'manual']);
export type ReceiptSource = z.infer<typeof ReceiptSourceSchema>;

/** How far the money of a receipt is on its way back, least advanced first. */
export const ReimbursementStateSchema = z.enum(['none', 'submitted', 'reimbursed']);
export type ReimbursementState = z.infer<typeof ReimbursementStateSchema>;

/** How lists and filters show a receipt; always derived, never stored. */
export const ReceiptStatusSchema = z.enum([
  'unmatched',
  'needs_no_shift',
  'dismissed',
  'matched',
  'submitted',
  'reimbursed',
]);
export type ReceiptStatus = z.infer<typeof ReceiptStatusSchema>;

/** Whose car a fuel receipt filled: the user's own or a rental. */
export const FuelVehicleSchema = z.enum(['personal', 'rental']);
export type FuelVehicle = z.infer<typeof FuelVehicleSchema>;

/** The fields of a receipt whose changes are kept. */
export const AuditedFieldSchema = z.enum([
  'merchant',
  'amountCents',
  'taxCents',
  'currency',
  'date',
  'category',
  'classification',
  'reimbursement',
  'notes',
  'location',
  'vehicle',
  'submittedVia',
  'submittedOn',
]);
export type AuditedField = z.infer<typeof AuditedFieldSchema>;

/** What an audited field held; null when it was empty. */
export const AuditValueSchema = z.union([z.string(), z.number(), z.null()]);
export type AuditValue = z.infer<typeof AuditValueSchema>;

/** What several audited fields held. */
export const AuditValuesSchema = storedByName(AuditedFieldSchema.options, AuditValueSchema);
export type AuditValues = z.infer<typeof AuditValuesSchema>;

/**
 * Who changed a field: the user, the reimbursement rules, or a new machine reading that the user
 * accepted. "sync" is shown where it occurs; nothing in the app writes it.
 */
export const EditActorSchema = z.enum(['user', 'rule', 'ai', 'sync']);
export type EditActor = z.infer<typeof EditActorSchema>;

/** A receipt as first captured, to compare with and to go back to. */
export const ReceiptOriginalSchema = storedObject({
  source: ReceiptSourceSchema,
  capturedAt: TimestampSchema,
  values: AuditValuesSchema,
  rawText: z.string().optional(),
  imageUri: z.string().optional(),
  sender: z.string().optional(),
  subject: z.string().optional(),
});
export type ReceiptOriginal = z.infer<typeof ReceiptOriginalSchema>;

/** One change of one audited field. */
export const ReceiptEditSchema = storedObject({
  field: AuditedFieldSchema,
  from: AuditValueSchema,
  to: AuditValueSchema,
  at: TimestampSchema,
  by: EditActorSchema,
});
export type ReceiptEdit = z.infer<typeof ReceiptEditSchema>;

/** What remains of the oldest changes once a receipt has too many to keep. */
export const CollapsedHistorySchema = storedObject({
  count: z.int(),
  from: TimestampSchema,
  to: TimestampSchema,
});
export type CollapsedHistory = z.infer<typeof CollapsedHistorySchema>;

/** One expense. */
export const ReceiptSchema = TrackedSchema.extend({
  merchant: z.string(),
  /** The total, tax included, in `currency`. */
  amountCents: CentsSchema,
  taxCents: CentsSchema.optional(),
  /** Any text: a code the app doesn't know must not cost the user the receipt. */
  currency: z.string(),
  date: DateKeySchema,
  category: ReceiptCategorySchema,
  classification: ExpenseClassSchema,
  /** The rules never change a class that the user chose. */
  classificationSetByUser: z.boolean().optional(),
  source: ReceiptSourceSchema,
  reimbursement: ReimbursementStateSchema,
  submittedVia: SubmissionMethodSchema.optional(),
  submittedOn: DateKeySchema.optional(),
  /** When the user took it off the list of unmatched receipts. */
  dismissedAt: TimestampSchema.optional(),
  notes: z.string().optional(),
  /** The reference of a sealed photo file. */
  imageUri: z.string().optional(),
  location: z.string().optional(),
  /** For fuel only; absent counts as the user's own car. */
  vehicle: FuelVehicleSchema.optional(),
  rawText: z.string().optional(),
  draftId: IdSchema.optional(),
  original: ReceiptOriginalSchema.optional(),
  /** Oldest first. */
  history: z.array(ReceiptEditSchema).optional(),
  collapsedHistory: CollapsedHistorySchema.optional(),
});
export type Receipt = z.infer<typeof ReceiptSchema>;
