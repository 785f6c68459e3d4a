import { z } from 'zod';
import { SubmissionMethodSchema, type SubmissionMethod } from '../../records/hospital';
import type { Receipt } from '../../records/receipt';
import { DateKeySchema, type DateKey } from '../../values/date-key';

export const SUBMISSION_METHOD_LABELS: Readonly<Record<SubmissionMethod, string>> = {
  agency_app: 'Agency app',
  portal: 'Portal',
  email: 'Email',
  mail: 'Mail',
  in_person: 'In person',
  other: 'Other',
};

/** A method as a picker holds it: an empty text while none is chosen. */
export const SubmissionMethodChoiceSchema = z.union([SubmissionMethodSchema, z.literal('')]);
export type SubmissionMethodChoice = z.infer<typeof SubmissionMethodChoiceSchema>;

export const SUBMISSION_METHOD_OPTIONS = SubmissionMethodSchema.options.map((value) => ({
  value,
  label: SUBMISSION_METHOD_LABELS[value],
}));

/** For a hospital, whose method need not be known. */
export const SUBMISSION_METHOD_CHOICES: readonly {
  value: SubmissionMethodChoice;
  label: string;
}[] = [{ value: '', label: 'Not set' }, ...SUBMISSION_METHOD_OPTIONS];

export function submissionMethodFromChoice(
  choice: SubmissionMethodChoice,
): SubmissionMethod | undefined {
  return choice === '' ? undefined : choice;
}

/** Any other value, as a newer app may store it, is shown as it is. */
export function submissionMethodLabel(value: unknown): string {
  const method = SubmissionMethodSchema.safeParse(value);
  return method.success ? SUBMISSION_METHOD_LABELS[method.data] : String(value);
}

/** How and when the user sent receipts to the payer. */
export const submissionFormSchema = z.object({
  via: SubmissionMethodChoiceSchema.pipe(
    z.enum(SubmissionMethodSchema.options, 'Choose how you sent it to save.'),
  ),
  on: DateKeySchema,
});

export function submissionFormDefaults(
  receipt: Pick<Receipt, 'submittedVia' | 'submittedOn'> | undefined,
  preferred: SubmissionMethod | undefined,
  today: DateKey,
): z.input<typeof submissionFormSchema> {
  return {
    via: receipt?.submittedVia ?? preferred ?? '',
    on: receipt?.submittedOn ?? today,
  };
}
