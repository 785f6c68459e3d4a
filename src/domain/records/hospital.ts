import { z } from 'zod';
import { UsStateSchema } from '../places/us-states';
import { DefaultPayTermsSchema } from './pay-terms';
import { ReimbursementRulesSchema } from './receipt-category';
import { TrackedSchema } from './tracked';

/** How receipts are handed in for reimbursement. */
export const SubmissionMethodSchema = z.enum([
  'agency_app',
  'portal',
  'email',
  'mail',
  'in_person',
  'other',
]);
export type SubmissionMethod = z.infer<typeof SubmissionMethodSchema>;

/** A place where the user works. */
export const HospitalSchema = TrackedSchema.extend({
  name: z.string(),
  /** The staffing agency, which pays where an assignment names no payer. */
  agency: z.string().optional(),
  /** The city, as the user wrote it; it tells the state and the zone where those are absent. */
  location: z.string().optional(),
  state: UsStateSchema.optional(),
  /** Any text: a zone that this phone doesn't know must not cost the user the hospital. */
  timeZone: z.string().optional(),
  rules: ReimbursementRulesSchema.optional(),
  pay: DefaultPayTermsSchema.optional(),
  submissionMethod: SubmissionMethodSchema.optional(),
});
export type Hospital = z.infer<typeof HospitalSchema>;
