import { z } from 'zod';
import { hasRate, type Rates } from '@/domain/billing/pay';
import {
  PayUnitSchema,
  type DefaultPayTerms,
  type PayTerms,
  type PayUnit,
} from '@/domain/records/pay-terms';
import { CentsSchema } from '@/domain/values/cents';
import { presentFields } from '@/domain/values/present-fields';
import { followRecord } from '@/ui/forms/record-changes';

/** The terms that a hospital and an assignment both have. */
export const payTermsFormSchema = z.object({
  /** Null while the field is empty. */
  rateCents: CentsSchema.nullable(),
  unit: PayUnitSchema,
  callRateCents: CentsSchema.nullable(),
  netDays: z.string(),
});
export type PayTermsForm = z.infer<typeof payTermsFormSchema>;

export const assignmentPayFormSchema = payTermsFormSchema.extend({
  payer: z.string(),
  issues1099: z.boolean(),
});
export type AssignmentPayForm = z.infer<typeof assignmentPayFormSchema>;

export function payTermsFormValues(
  terms: DefaultPayTerms | undefined,
  defaultUnit: PayUnit,
): PayTermsForm {
  return {
    rateCents: terms?.rateCents || null,
    unit: terms?.unit ?? defaultUnit,
    callRateCents: terms?.callRateCents || null,
    netDays: countText(terms?.netDays),
  };
}

export function assignmentPayFormValues(
  pay: PayTerms | undefined,
  defaultUnit: PayUnit,
): AssignmentPayForm {
  return {
    ...payTermsFormValues(pay, defaultUnit),
    payer: pay?.payer ?? '',
    issues1099: pay?.issues1099 === true,
  };
}

/**
 * The fields of a new assignment once another pay is likely: those that the user has typed stay. So does
 * a typed rate with its unit, since neither means anything without the other.
 */
export function withLikelyPay(
  shown: AssignmentPayForm,
  before: AssignmentPayForm,
  likely: AssignmentPayForm,
): AssignmentPayForm {
  const { rateCents, unit } = shown.rateCents === before.rateCents ? likely : shown;
  const isUnitChosen = rateCents === null && shown.unit !== before.unit;
  const followed = Object.fromEntries(followRecord(before, likely, shown));
  return { ...shown, ...followed, rateCents, unit: isUnitChosen ? shown.unit : unit };
}

export function payTermsFromForm(form: PayTermsForm): DefaultPayTerms {
  const rates: Rates = {
    rateCents: form.rateCents ?? 0,
    unit: form.unit,
    callRateCents: form.callRateCents || undefined,
  };
  return presentFields({ ...rates, netDays: countFromText(form.netDays) });
}

/** Nothing when no term is set: the hospital's then hold. */
export function assignmentPayFromForm(form: AssignmentPayForm): PayTerms | undefined {
  const terms = payTermsFromForm(form);
  if (!hasTerms(terms) && form.payer === '' && !form.issues1099) return undefined;
  return {
    ...terms,
    ...(form.payer !== '' && { payer: form.payer }),
    ...(form.issues1099 && { issues1099: true }),
  };
}

/** Whether the terms say more than a unit. */
export function hasTerms(terms: DefaultPayTerms): boolean {
  return hasRate(terms) || Boolean(terms.netDays);
}

/** The first whole number in a text: 45 in "net 45", 30 in "30.5". */
export function countFromText(text: string): number | undefined {
  const digits = /\d{1,3}/.exec(text)?.[0];
  return digits === undefined ? undefined : Number(digits);
}

export function countText(count: number | undefined): string {
  return count === undefined ? '' : String(count);
}
