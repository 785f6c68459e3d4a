import { z } from 'zod';
import { CurrencyCodeSchema } from '@/domain/money/currencies';
import { READ_FIELDS, REVIEW_CONFIDENCE_THRESHOLD } from '@/domain/receipts/field-review';
import type { ExtractedFields } from '@/domain/records/draft';
import { ExpenseClassSchema, ReceiptCategorySchema } from '@/domain/records/receipt-category';
import { CentsSchema } from '@/domain/values/cents';
import { DateKeySchema } from '@/domain/values/date-key';
import type { ReviewEntries, ReviewEntry } from '@/ui/forms/review-flags';
import { optionalText, requiredValue } from '@/ui/forms/schema-fields';

/** The messages are nouns: the screen joins them to "Add merchant, amount and date to save." */
export const receiptFormSchema = z
  .object({
    merchant: z.string().trim().min(1, 'merchant'),
    amountCents: requiredValue(CentsSchema, 'amount'),
    taxCents: CentsSchema.nullable().transform((cents) => cents ?? undefined),
    date: requiredValue(DateKeySchema, 'date'),
    category: requiredValue(ReceiptCategorySchema, 'category'),
    currency: z
      .string()
      .trim()
      .toUpperCase()
      .pipe(z.enum(CurrencyCodeSchema.options, 'a currency')),
    classification: ExpenseClassSchema.optional(),
    notes: optionalText,
    /** The photo as it is now, and as first taken where the user has changed it. */
    photo: z
      .object({ imageUri: z.string(), originalImageUri: z.string().optional() })
      .optional(),
  })
  .transform(({ photo, ...receipt }) => ({
    ...receipt,
    imageUri: photo?.imageUri,
    originalImageUri: photo?.originalImageUri,
  }));
export type ReceiptForm = z.input<typeof receiptFormSchema>;

/** What was read, as the form holds it. */
export function receiptFormExtracted(fields: ExtractedFields) {
  return {
    merchant: fields.merchant.value ?? '',
    amountCents: fields.amountCents.value,
    taxCents: fields.taxCents.value,
    date: fields.date.value,
    category: fields.category.value,
  };
}

export function receiptFormDefaults(
  fields: ExtractedFields,
  { notes = '', ...extras }: Pick<ReceiptForm, 'currency' | 'classification' | 'photo'> & {
    notes?: string;
  },
): ReceiptForm {
  return { ...receiptFormExtracted(fields), ...extras, notes };
}

/** Marks every value that a machine read. Those read with doubt must be confirmed. */
export function reviewFromExtracted(fields: ExtractedFields): ReviewEntries {
  const read = READ_FIELDS.filter(
    (name) => fields[name].value !== null && fields[name].confidence < 1,
  );
  return Object.fromEntries(
    read.map((name) => [
      name,
      { mustConfirm: fields[name].confidence < REVIEW_CONFIDENCE_THRESHOLD },
    ]),
  );
}

/** For a type that a merchant rule proposes. */
export const SUGGESTED_CLASSIFICATION_REVIEW: ReviewEntry = {
  mustConfirm: true,
  editConfirms: true,
};
