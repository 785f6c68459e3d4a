import { z } from 'zod';
import { parseUsState } from '@/domain/places/locations';
import {
  submissionMethodFromChoice,
  SubmissionMethodChoiceSchema,
} from '@/domain/receipts/reimbursement/submission-methods';
import type { Hospital } from '@/domain/records/hospital';
import { hasTerms, payTermsFormSchema, payTermsFormValues, payTermsFromForm } from './pay-form';

/** A hospital as it is typed into the form of an assignment. */
export const hospitalFormSchema = z.object({
  name: z.string(),
  agency: z.string(),
  location: z.string(),
  state: z.string(),
  /** Perhaps one that only another phone knows: that must not keep the rest from being saved. */
  timeZone: z.string(),
  pay: payTermsFormSchema,
  submissionMethod: SubmissionMethodChoiceSchema,
});
export type HospitalForm = z.infer<typeof hospitalFormSchema>;

export function hospitalFormValues(hospital?: Hospital): HospitalForm {
  return {
    name: hospital?.name ?? '',
    agency: hospital?.agency ?? '',
    location: hospital?.location ?? '',
    state: hospital?.state ?? '',
    timeZone: hospital?.timeZone ?? '',
    pay: payTermsFormValues(hospital?.pay, 'hour'),
    submissionMethod: hospital?.submissionMethod ?? '',
  };
}

/** The fields to store; those left empty are there, so that they clear what was stored. */
export function hospitalFormFields(
  form: HospitalForm,
): Pick<Hospital, 'name' | keyof HospitalForm> {
  const pay = payTermsFromForm(form.pay);
  return {
    name: form.name.trim(),
    agency: form.agency.trim() || undefined,
    location: form.location.trim() || undefined,
    state: parseUsState(form.state),
    timeZone: form.timeZone || undefined,
    pay: hasTerms(pay) ? pay : undefined,
    submissionMethod: submissionMethodFromChoice(form.submissionMethod),
  };
}
