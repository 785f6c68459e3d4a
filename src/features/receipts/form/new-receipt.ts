import { z } from 'zod';
import { hospitalIdForShift } from '@/domain/assignments/shift-hospital';
import type { RuleContext } from '@/domain/receipts/merchant-rules';
import { userFields } from '@/domain/receipts/reading/field-review';
import type { ExtractedFields } from '@/domain/records/draft';
import { ReceiptCategorySchema, type ExpenseClass } from '@/domain/records/receipt-category';
import { fieldsFromTransaction } from '@/domain/statements/missing-receipts';
import { DateKeySchema, type DateKey } from '@/domain/values/date-key';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { isOwnPhoto } from '@/services/photos/photo-files';
import { photoAt, type PhotoPair } from '@/services/photos/store-photo';
import type { StoreState } from '@/store/state';

const text = z.string().optional().catch(undefined);
const photo = z.string().refine(isOwnPhoto).optional().catch(undefined);

const DeductSchema = z.enum(['yes', 'confirm']);
export type Deduct = z.infer<typeof DeductSchema>;

/**
 * What the path of the screen says. Links can say anything: what doesn't hold counts as not said.
 */
const ParamsSchema = z.object({
  /** The saved receipt to edit. */
  id: text,
  /** The shift that a new receipt belongs to. */
  shiftId: text,
  /** The charge of a statement that a new receipt is for. */
  transactionId: text,
  /** The claimed meal that the charge paid for: the new receipt is only of the tip. */
  tipOf: text,
  merchant: text,
  amountCents: z
    .string()
    .regex(/^0*[1-9]\d{0,14}$/)
    .transform(Number)
    .optional()
    .catch(undefined),
  category: ReceiptCategorySchema.catch('meals'),
  date: DateKeySchema.optional().catch(undefined),
  /** The cost may be deducted. "confirm" leaves it to the user to say so. */
  deduct: DeductSchema.optional().catch(undefined),
  imageUri: photo,
  originalImageUri: photo,
});

type Start = {
  fields: ExtractedFields;
  /** The type that the user has chosen, if any. */
  classification?: ExpenseClass | null;
  notes?: string;
  deduct?: Deduct;
  merchantRules?: 'suggest' | 'default';
  ruleContext?: RuleContext;
  photo?: PhotoPair;
  editingId?: Id;
  linkShiftId?: Id;
  transactionId?: Id;
  tipOf?: Id;
  rawText?: string;
};

/** What the form of a new or edited receipt starts with. */
export function startOfReceipt(
  params: unknown,
  { receipts, transactions, shifts, assignments }: StoreState,
  today: DateKey,
): Start {
  const said = ParamsSchema.parse(params);
  const edited = findById(receipts, said.id);
  if (edited) return { fields: userFields(edited), editingId: edited.id };

  const shift = findById(shifts, said.shiftId);
  const ruleContext = {
    assignmentId: shift?.assignmentId,
    hospitalId: hospitalIdForShift(shift, assignments) ?? undefined,
  };
  const transaction = findById(transactions, said.transactionId);
  const meal = findById(receipts, said.tipOf);
  if (transaction && meal) {
    const { merchant, amountCents, category, classification, classificationSetByUser, date } = meal;
    const tipCents = transaction.amountCents - amountCents;
    return {
      fields: userFields({ merchant, amountCents: tipCents, category, date }),
      classification: classificationSetByUser ? classification : null,
      notes: 'Tip',
      ruleContext,
      linkShiftId: shift?.id,
      transactionId: transaction.id,
      tipOf: meal.id,
    };
  }
  if (transaction) {
    return {
      fields: fieldsFromTransaction(transaction),
      deduct: said.deduct,
      merchantRules: 'suggest',
      ruleContext,
      linkShiftId: shift?.id,
      transactionId: transaction.id,
      rawText: transaction.description,
    };
  }
  return {
    fields: userFields({
      merchant: said.merchant?.trim() || null,
      amountCents: said.amountCents,
      category: said.category,
      date: said.date ?? today,
    }),
    deduct: said.deduct,
    merchantRules: 'default',
    ruleContext,
    linkShiftId: shift?.id,
    photo: photoAt(said.imageUri, said.originalImageUri),
  };
}
