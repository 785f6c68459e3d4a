import { z } from 'zod';
import { ratesOf } from '@/domain/billing/pay';
import type { DescribedHospital } from '@/domain/calendar/detection/told-place';
import { addDays, laterDay } from '@/domain/dates/calendar-days';
import { parseUsState } from '@/domain/places/locations';
import type { Assignment } from '@/domain/records/assignment';
import type { Hospital } from '@/domain/records/hospital';
import type { PayTerms, PayUnit } from '@/domain/records/pay-terms';
import { ReceiptCategorySchema, type ReceiptCategory } from '@/domain/records/receipt-category';
import type { Cents } from '@/domain/values/cents';
import { DateKeySchema, type DateKey } from '@/domain/values/date-key';
import { IdSchema, type Id } from '@/domain/values/id';
import { UNREADABLE_AMOUNT } from '@/ui/forms/money-text';
import { optionalText } from '@/ui/forms/schema-fields';
import {
  perDiemFormSchema,
  perDiemFormValues,
  perDiemFromForm,
  spendingCapFormRows,
  spendingCapsFormSchema,
  spendingCapsFromForm,
} from './allowance-form';
import { hospitalFormFields, hospitalFormSchema, hospitalFormValues } from './hospital-form';
import {
  assignmentPayFormSchema,
  assignmentPayFormValues,
  assignmentPayFromForm,
  type PayTermsForm,
} from './pay-form';

/** How the form names its hospital: a stored one, a new one, or a stored one that it changes. */
export const HospitalModeSchema = z.enum(['pick', 'add', 'edit']);
export type HospitalMode = z.infer<typeof HospitalModeSchema>;

/** Whether the assignment is away from the tax home: as the app finds, or as the user says. */
export const AwayChoiceSchema = z.enum(['auto', 'away', 'home']);
export type AwayChoice = z.infer<typeof AwayChoiceSchema>;

export const AWAY_FROM_TAX_HOME = { auto: undefined, away: true, home: false } as const;

const fieldsSchema = z.object({
  hospitalMode: HospitalModeSchema,
  hospitalId: IdSchema.optional(),
  hospital: hospitalFormSchema,
  startDate: DateKeySchema,
  endDate: DateKeySchema,
  title: z.string().trim(),
  notes: optionalText,
  away: AwayChoiceSchema,
  pay: assignmentPayFormSchema,
  rateSince: DateKeySchema.or(z.literal('')).nullable(),
  perDiem: perDiemFormSchema,
  spendingCaps: spendingCapsFormSchema,
  reimbursable: z.array(ReceiptCategorySchema),
});
export type AssignmentForm = z.input<typeof fieldsSchema>;

/** Gives every field that the form shows, so that one left empty clears what was stored. */
export const assignmentFormSchema = fieldsSchema
  .superRefine((form, context) => {
    const add = (path: string[], message: string) =>
      context.addIssue({ code: 'custom', path, message });
    const { hospitalMode, hospitalId, hospital } = form;
    if (hospitalMode === 'pick') {
      if (!hospitalId) add(['hospitalId'], 'Choose a hospital to save.');
    } else {
      if (!hospital.name.trim()) add(['hospital', 'name'], 'Add a hospital name to save.');
      if (hospital.state.trim() && !parseUsState(hospital.state)) {
        add(['hospital', 'state'], 'Fix the hospital state to save.');
      }
    }
    if (form.endDate < form.startDate) {
      add(['endDate'], 'End date must be on or after the start date.');
    }
    for (const { path, cents } of shownAmounts(form)) {
      if (cents !== null && cents < 0) add(path, UNREADABLE_AMOUNT);
    }
  })
  .transform(({ away, hospital, pay, perDiem, spendingCaps, ...form }) => ({
    ...form,
    hospital: form.hospitalMode === 'pick' ? undefined : hospitalFormFields(hospital),
    awayFromTaxHome: AWAY_FROM_TAX_HOME[away],
    pay: assignmentPayFromForm(pay),
    perDiem: perDiemFromForm(perDiem),
    spendingCaps: spendingCapsFromForm(spendingCaps),
  }));

/**
 * The amounts that the form shows. One typed before a choice hid it must not keep it from saving.
 */
function shownAmounts(
  form: z.output<typeof fieldsSchema>,
): { path: string[]; cents: Cents | null }[] {
  const { hospitalMode, hospital, pay, perDiem, spendingCaps } = form;
  const amountsOf = (terms: PayTermsForm, ...path: string[]) => {
    const { unit: _unit, ...amounts } = ratesOf(terms);
    return Object.entries(amounts).map(([field, cents]) => ({ path: [...path, field], cents }));
  };
  return [
    ...(hospitalMode === 'pick' ? [] : amountsOf(hospital.pay, 'hospital', 'pay')),
    ...amountsOf(pay, 'pay'),
    ...(perDiem.enabled && perDiem.rate === 'custom'
      ? [{ path: ['perDiem', 'dailyMieCents'], cents: perDiem.dailyMieCents }]
      : []),
    ...spendingCaps.map(({ cents }, row) => ({
      path: ['spendingCaps', String(row), 'cents'],
      cents,
    })),
  ];
}

/** What a new assignment starts from. */
export type AssignmentFormContext = {
  hasHospitals: boolean;
  hospitalId?: Id;
  /** Opens the fields of a new hospital, filled with what is known of it. */
  newHospital?: DescribedHospital;
  /** Opens the fields of the stored hospital, with what its record lacks. */
  changedHospital?: Hospital;
  startDate: DateKey;
  /** Of the last shift that is to be in it. */
  lastShiftDay?: DateKey;
  /** What it most likely pays. */
  pay?: PayTerms;
  payUnit: PayUnit;
  /** What is paid back unless the assignment says otherwise. */
  reimbursable: readonly ReceiptCategory[];
};

export function assignmentFormDefaults(
  assignment: Assignment | undefined,
  context: AssignmentFormContext,
): AssignmentForm {
  const { changedHospital, hasHospitals, newHospital, startDate, lastShiftDay } = context;
  const storedMode = changedHospital ? 'edit' : 'pick';
  return {
    hospitalMode: hasHospitals && !newHospital ? storedMode : 'add',
    hospitalId: assignment?.hospitalId ?? context.hospitalId,
    hospital: { ...hospitalFormValues(changedHospital), ...newHospital },
    startDate: assignment?.startDate ?? startDate,
    // A week at least.
    endDate: assignment?.endDate ?? laterDay(addDays(startDate, 6), lastShiftDay ?? startDate),
    title: assignment?.title ?? '',
    notes: assignment?.notes ?? '',
    away: awayChoice(assignment?.awayFromTaxHome),
    pay: assignmentPayFormValues(assignment ? assignment.pay : context.pay, context.payUnit),
    // The user's answer for what is being typed, which the record keeps as earlier rates.
    rateSince: '',
    perDiem: perDiemFormValues(assignment?.perDiem),
    spendingCaps: spendingCapFormRows(assignment?.spendingCaps),
    reimbursable: [...(assignment?.rules?.reimbursableCategories ?? context.reimbursable)],
  };
}

function awayChoice(away?: boolean): AwayChoice {
  if (away === undefined) return 'auto';
  return away ? 'away' : 'home';
}
