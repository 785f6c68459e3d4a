import { z } from 'zod';
import { SubmissionMethodSchema, type SubmissionMethod } from '../records/hospital';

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
