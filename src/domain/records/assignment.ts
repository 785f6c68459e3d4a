import { z } from 'zod';
import { CentsSchema } from '../values/cents';
import { DateKeySchema } from '../values/date-key';
import { IdSchema } from '../values/id';
import { storedByName, storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import { PayTermsSchema } from './pay-terms';
import { ReceiptCategorySchema, ReimbursementRulesSchema } from './receipt-category';
import { partTimesField, TrackedSchema } from './tracked';

/** What an assignment lets the user spend in a category on one day. */
export const SpendingCapsSchema = storedByName(ReceiptCategorySchema.options, CentsSchema);
export type SpendingCaps = z.infer<typeof SpendingCapsSchema>;

/** A meal that an agency or hospital may provide. */
export const MealSchema = z.enum(['breakfast', 'lunch', 'dinner']);
export type Meal = z.infer<typeof MealSchema>;

/** The daily allowance for meals and incidental expenses (M&IE) of an assignment. */
export const PerDiemSettingsSchema = storedObject({
  enabled: z.boolean(),
  /** Absent or 0, the federal rate of the hospital's place applies. */
  dailyMieCents: CentsSchema.optional(),
  /** How many of each were provided over the whole assignment. */
  providedMeals: storedByName(MealSchema.options, z.number()).optional(),
});
export type PerDiemSettings = z.infer<typeof PerDiemSettingsSchema>;

/** How far an assignment's expenses are on their way back to the user. */
export const AssignmentStatusSchema = z.enum(['active', 'submitted', 'approved', 'closed']);
export type AssignmentStatus = z.infer<typeof AssignmentStatusSchema>;

/** A shift that an invoice asks for. Its times tell of it once it is deleted and entered anew. */
export const BilledShiftSchema = storedObject({
  /** Of a line that was signed without a shift, the line's. */
  id: IdSchema,
  start: TimestampSchema,
  end: TimestampSchema,
  /** What of the invoice's amount is asked for it; absent where it had no price. */
  cents: CentsSchema.optional(),
});
export type BilledShift = z.infer<typeof BilledShiftSchema>;

/** One line of an invoice, as its payer reads it. */
export const InvoiceDocumentLineSchema = storedObject({
  date: DateKeySchema,
  description: z.string(),
  /** How the amount comes about: "12 h × $150.00/hr". */
  basis: z.string(),
  /** Absent for work without a price. */
  amountCents: CentsSchema.optional(),
  note: z.string().optional(),
});
export type InvoiceDocumentLine = z.infer<typeof InvoiceDocumentLineSchema>;

/** An invoice that the user sent to the payer of an assignment. */
export const InvoiceSchema = storedObject({
  id: IdSchema,
  /** The invoice number. */
  reference: z.string().optional(),
  amountCents: CentsSchema,
  sentOn: DateKeySchema,
  dueOn: DateKeySchema,
  paidOn: DateKeySchema.optional(),
  /** Absent on a paid invoice, it was paid in full. */
  paidCents: CentsSchema.optional(),
  /**
   * The shifts whose lines it prints. Empty, it is for something else. Absent, it was imported, or
   * written before any shift was known.
   */
  billedShifts: z.array(BilledShiftSchema).optional(),
  /** Shifts on other invoices, with the rest that it asks for. */
  addedTo: z.array(BilledShiftSchema).optional(),
  /** As they were sent: the payer gets them again when the shifts come to something else by now. */
  lines: z.array(InvoiceDocumentLineSchema).optional(),
  /** Where two phones made the same invoice, the one made first stays. */
  createdAt: TimestampSchema.optional(),
  /** Of two phones' versions, the one saved last holds. */
  savedAt: TimestampSchema.optional(),
  ...partTimesField,
});
export type Invoice = z.infer<typeof InvoiceSchema>;

/** A contract for a block of days at one hospital. */
export const AssignmentSchema = TrackedSchema.extend({
  hospitalId: IdSchema,
  title: z.string(),
  startDate: DateKeySchema,
  /** The last day worked, not the day after. */
  endDate: DateKeySchema,
  notes: z.string().optional(),
  /** Come before the hospital's. */
  rules: ReimbursementRulesSchema.optional(),
  perDiem: PerDiemSettingsSchema.optional(),
  spendingCaps: SpendingCapsSchema.optional(),
  pay: PayTermsSchema.optional(),
  invoices: z.array(InvoiceSchema).optional(),
  /**
   * When the user deleted which invoice, so that no other phone brings it back. Of this time and
   * the invoice's `savedAt`, the later one holds.
   */
  removedInvoiceIds: z.record(IdSchema, TimestampSchema).optional(),
  /** The user's own answer; absent, the states of hospital and tax home decide. */
  awayFromTaxHome: z.boolean().optional(),
  status: AssignmentStatusSchema,
  /** When it last moved on or back: its claim was sent, whatever else another phone has changed. */
  statusSetAt: TimestampSchema.optional(),
});
export type Assignment = z.infer<typeof AssignmentSchema>;
