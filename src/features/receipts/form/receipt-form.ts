import { z } from 'zod';
import { CurrencyCodeSchema } from '@/domain/money/currencies';
import { READ_FIELDS, REVIEW_CONFIDENCE_THRESHOLD } from '@/domain/receipts/reading/field-review';
import type { ExtractedFields } from '@/domain/records/draft';
import {
  ExpenseClassSchema,
  ReceiptCategorySchema,
  type ExpenseClass,
} from '@/domain/records/receipt-category';
import { joinAnd, plural } from '@/domain/text/phrases';
import { CentsSchema } from '@/domain/values/cents';
import { DateKeySchema } from '@/domain/values/date-key';
import type { PhotoPair } from '@/services/photos/store-photo';
import type { FormIssue } from '@/ui/forms/form-issues';
import { UNREADABLE_AMOUNT } from '@/ui/forms/money-text';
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
    // Null, since the form library shows an undefined value as the one it began with.
    classification: ExpenseClassSchema.nullable().transform((chosen) => chosen ?? undefined),
    notes: optionalText,
    /** The photo as it is now, and as first taken where the user has changed it. */
    photo: z.object({ imageUri: z.string(), originalImageUri: z.string().optional() }).nullable(),
  })
  .transform(({ photo, ...receipt }) => ({
    ...receipt,
    imageUri: photo?.imageUri,
    originalImageUri: photo?.originalImageUri,
  }));
export type ReceiptFormValues = z.input<typeof receiptFormSchema>;
export type ReceiptFormOutput = z.output<typeof receiptFormSchema>;

/** What keeps the form from being saved, in one line; nothing when it can be. */
export function saveBlocker(issues: readonly FormIssue[], unconfirmed: number): string | undefined {
  const missing = issues.flatMap(({ message }) => (message === UNREADABLE_AMOUNT ? [] : message));
  if (missing.length > 0) return `Add ${joinAnd(missing)} to save.`;
  if (issues.length > 0) return UNREADABLE_AMOUNT;
  if (unconfirmed > 0) return `Confirm ${plural(unconfirmed, 'highlighted field')} to save.`;
  return undefined;
}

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

/** What a receipt holds beyond that; null where there is nothing, so that no form forgets a field. */
export type ReceiptFormExtras = {
  classification: ExpenseClass | null;
  currency: string;
  notes: string | null;
  photo: PhotoPair | null;
};

export function receiptFormDefaults(
  fields: ExtractedFields,
  extras: ReceiptFormExtras,
): ReceiptFormValues {
  return { ...receiptFormExtracted(fields), ...extras, notes: extras.notes ?? '' };
}

/**
 * Marks every value that a machine read. Those read with doubt stand out, and must be confirmed.
 */
export function reviewFromExtracted(fields: ExtractedFields): ReviewEntries {
  const read = READ_FIELDS.filter(
    (name) => fields[name].value !== null && fields[name].confidence < 1,
  );
  return Object.fromEntries(
    read.map((name) => {
      const isDoubtful = fields[name].confidence < REVIEW_CONFIDENCE_THRESHOLD;
      return [name, isDoubtful ? { mustConfirm: true } : { quiet: true }];
    }),
  );
}

/** For a type that a merchant rule proposes. */
export const SUGGESTED_CLASSIFICATION_REVIEW: ReviewEntry = {
  mustConfirm: true,
  editConfirms: true,
};
