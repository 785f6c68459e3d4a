import { z } from 'zod';
import { DrawnSignatureSchema, type DrawnSignature } from '@/domain/records/drawn-signature';
import { TIMESHEET_SIGN_OFF_METHODS, type TimesheetSignOff } from '@/domain/records/timesheet';
import type { Timestamp } from '@/domain/values/timestamp';
import { optionalText } from '@/ui/forms/schema-fields';

/** What the approver fills in on the physician's phone. */
export const timesheetSignOffFormSchema = z
  .object({
    method: z.enum(TIMESHEET_SIGN_OFF_METHODS),
    name: z.string().trim().min(1, 'The approver types their name to sign.'),
    title: optionalText,
    attested: z.boolean().refine(Boolean, 'The approver confirms the times to sign.'),
    /** Looked at only when it signs: a slip of the pen must not hold up who types instead. */
    signature: z.custom<DrawnSignature>().optional(),
  })
  .transform(({ method, name, title, signature }, context) => {
    if (method === 'typed') return { method, name, title };
    const drawn = DrawnSignatureSchema.safeParse(signature);
    if (drawn.success) return { method, name, title, signature: drawn.data };
    const message = signature
      ? drawn.error.issues[0]!.message
      : 'The approver draws their signature to sign.';
    context.addIssue({ code: 'custom', path: ['signature'], message });
    return z.NEVER;
  });
export type TimesheetSignOffForm = z.input<typeof timesheetSignOffFormSchema>;

export function timesheetSignOffFormDefaults(approverName?: string): TimesheetSignOffForm {
  return {
    method: 'typed',
    name: approverName ?? '',
    title: '',
    attested: false,
    signature: undefined,
  };
}

/** The sign-off to store, with the sentence that the approver confirmed. */
export function timesheetSignOff(
  signed: z.output<typeof timesheetSignOffFormSchema>,
  statement: string,
  signedAt: Timestamp,
): TimesheetSignOff {
  return { ...signed, statement, signedAt };
}
