/*
 * Defines what the CME form accepts and how it starts. cmeFormDefaults turns an activity into
 * editable input, and cmeFormSchema checks that input and turns it back into the fields of a
 * record.
 */
import { z } from 'zod';
import { AttachmentSchema } from '@/domain/records/attachment';
import { CmeCategorySchema, CmeTopicSchema, type CmeActivity } from '@/domain/records/cme-activity';
import { CentsSchema } from '@/domain/values/cents';
import { DateKeySchema, type DateKey } from '@/domain/values/date-key';
import { numberText } from '@/ui/forms/number-text';
import { optionalText, requiredValue } from '@/ui/forms/schema-fields';

/**
 * The title is trimmed before its length is checked, so spaces alone are refused. A fee of 0 or
 * null leaves as undefined.
 */
export const cmeFormSchema = z.object({
  title: z.string().trim().min(1, 'Add the course or activity title to save.'),
  provider: optionalText,
  completedOn: requiredValue(DateKeySchema, 'Add the completion date to save.'),
  credits: numberText({ min: 0.25, max: 500 }, 'Enter the credits earned to save.'),
  category: CmeCategorySchema,
  topics: z.array(CmeTopicSchema),
  feeCents: CentsSchema.nonnegative('Enter the fee as a positive amount to save.')
    .nullable()
    .transform((cents) => cents || undefined),
  /** Make a receipt for the fee. */
  addFeeReceipt: z.boolean(),
  certificate: AttachmentSchema.nullable().transform((certificate) => certificate ?? undefined),
  notes: optionalText,
});
/**
 * What the fields hold while someone types: credits are text, and an empty date or fee is null.
 */
export type CmeForm = z.input<typeof cmeFormSchema>;
export type CmeFormOutput = z.output<typeof cmeFormSchema>;

/**
 * Without an activity, credits start as empty text and not 0; a stored 1.5 becomes "1.5".
 */
export function cmeFormDefaults(activity: CmeActivity | undefined, today: DateKey): CmeForm {
  return {
    title: activity?.title ?? '',
    provider: activity?.provider ?? '',
    completedOn: activity?.completedOn ?? today,
    credits: String(activity?.credits ?? ''),
    category: activity?.category ?? 'ama_pra_1',
    topics: activity?.topics ?? [],
    feeCents: activity?.feeCents ?? null,
    // A fee that was stored without a receipt was paid by somebody else, or is entered already.
    addFeeReceipt: !activity?.feeCents,
    certificate: activity?.certificate ?? null,
    notes: activity?.notes ?? '',
  };
}
