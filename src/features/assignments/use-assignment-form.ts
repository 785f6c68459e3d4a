import { useLayoutEffect, useRef } from 'react';
import type { AssignmentStart } from '@/domain/assignments/assignment-start';
import { effectivePay, hasRate, ratesOf } from '@/domain/billing/pay';
import { payerKey, payerLabel, wasPayerAsked } from '@/domain/billing/payers';
import { startingPay } from '@/domain/billing/starting-pay';
import { effectiveRules } from '@/domain/receipts/classification';
import type { Assignment } from '@/domain/records/assignment';
import type { Hospital } from '@/domain/records/hospital';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { isSame } from '@/domain/values/is-same';
import { useStore } from '@/store/store';
import { followRecord } from '@/ui/forms/record-changes';
import { useRecordForm } from '@/ui/forms/use-record-form';
import { saveAssignmentEdit } from './assignment-edit';
import { assignmentFormDefaults, assignmentFormSchema, type HospitalMode } from './assignment-form';
import { hospitalFormFields, hospitalFormValues } from './hospital-form';
import { assignmentPayFormValues, withLikelyPay } from './pay-form';

export type AssignmentFormState = ReturnType<typeof useAssignmentForm>;

/** The form of an assignment, which can also add a hospital or change the one that it names. */
export function useAssignmentForm(assignment: Assignment | undefined, start: AssignmentStart) {
  const hospitals = useStore((state) => state.hospitals);
  const globalRules = useStore((state) => state.globalRules);
  const usualAt = (hospital: Hospital | undefined) =>
    effectiveRules(undefined, hospital, globalRules).reimbursableCategories;
  const defaults = () => {
    const newHospital = assignment ? undefined : start.newHospital;
    const hospitalId = assignment?.hospitalId ?? start.hospitalId ?? hospitals[0]?.id;
    const hospital = newHospital ? undefined : findById(hospitals, hospitalId);
    const place = assignment ? undefined : start.hospitalPlace;
    return assignmentFormDefaults(assignment, {
      hasHospitals: hospitals.length > 0,
      hospitalId,
      newHospital,
      changedHospital: hospital && place && { ...hospital, ...place },
      startDate: start.startDate,
      lastShiftDay: start.lastShiftDay,
      pay: assignment ? undefined : startingPay(hospital, start.startDate, useStore.getState()),
      payUnit: hospital?.pay?.unit ?? 'hour',
      reimbursable: usualAt(hospital),
    });
  };
  const form = useRecordForm(assignmentFormSchema, {
    stored: assignment && defaults(),
    initial: defaults,
  });
  const { values, issues } = form;
  const { hospitalMode, hospitalId } = values;
  const chosen = findById(hospitals, hospitalId);
  /** The hospital as it would be saved now. */
  const hospital = hospitalMode === 'pick' ? chosen : hospitalFormFields(values.hospital);

  // A hospital that is changed here follows its record as the assignment does.
  const hospitalBefore = useRef(hospitalFormValues(hospitalMode === 'edit' ? chosen : undefined));
  useLayoutEffect(() => {
    if (hospitalMode !== 'edit' || !chosen) return;
    const stored = hospitalFormValues(chosen);
    const shown = form.getValues('hospital');
    for (const [name, value] of followRecord(hospitalBefore.current, stored, shown)) {
      form.setValue(`hospital.${name}` as 'hospital', value as never);
    }
    hospitalBefore.current = stored;
  });

  // A new one can be saved twice, as its screen can still be tapped while it closes.
  const savedId = useRef<Id>(undefined);

  // The pay of the last assignment there is a guess, which follows the hospital until the user types.
  const likelyPay = useRef(values.pay);
  useLayoutEffect(() => {
    if (assignment || savedId.current) return;
    const known = hospitalMode === 'add' ? undefined : chosen && { ...chosen, ...hospital };
    const before = likelyPay.current;
    const { payer } = values.pay;
    // Who empties that field means whoever pays at the hospital.
    const named = payer === before.payer ? undefined : payer || payerLabel({}, hospital);
    const pay = startingPay(known, values.startDate, useStore.getState(), named);
    const likely = assignmentPayFormValues(pay, hospital?.pay?.unit ?? 'hour');
    if (isSame(before, likely)) return;
    likelyPay.current = likely;
    form.setValue('pay', withLikelyPay(form.getValues('pay'), before, likely));
  });

  const setHospital = (mode: HospitalMode, next: Hospital | undefined) => {
    const shown = hospitalFormValues(mode === 'edit' ? next : undefined);
    hospitalBefore.current = shown;
    form.setValue('hospital', shown);
    form.setValue('hospitalMode', mode, { shouldDirty: true });
    if (next) form.setValue('hospitalId', next.id, { shouldDirty: true });
    // What is paid back goes by the hospital, unless the user has said otherwise.
    const usual = usualAt(hospitalMode === 'add' ? undefined : chosen);
    if (isSame(values.reimbursable, usual)) form.setValue('reimbursable', [...usualAt(next)]);
    if (mode === 'pick') followPay(next);
  };

  /**
   * A stored assignment with the pay that a mistyped hospital proposed gets that of the right one, for all
   * its days, unless its payer was asked for it.
   */
  const followPay = (right: Hospital | undefined) => {
    if (!assignment || wasPayerAsked(assignment)) return;
    const { assignments } = useStore.getState();
    const others = assignments.filter(({ id }) => id !== assignment.id);
    const likely = [chosen, right].map((each) => {
      const pay = startingPay(each, values.startDate, { assignments: others, hospitals });
      const usual = each?.pay;
      return (
        hasRate(effectivePay(pay, usual)) && assignmentPayFormValues(pay, usual?.unit ?? 'hour')
      );
    });
    const [before, after] = likely;
    if (!before || !after || !isSame(ratesOf(values.pay), ratesOf(before))) return;
    form.setValue('pay', withLikelyPay(values.pay, before, after), { shouldDirty: true });
    const isBack = right?.id === assignment.hospitalId;
    form.setValue('rateSince', isBack ? '' : null, { shouldDirty: true });
  };

  return {
    form,
    control: form.control,
    values,
    issues,
    hospitals,
    hospital,
    pickHospital: (hospital: Hospital) => setHospital('pick', hospital),
    editHospital: () => setHospital('edit', chosen),
    addHospital: () => setHospital('add', undefined),
    /** A payer that is the hospital's agency follows its name, unless it was asked for something. */
    followAgency: (typed: string) => {
      const { hospital: shown, pay } = values;
      const isPayer = pay.payer !== '' && payerKey(pay.payer) === payerKey(shown.agency);
      if (!assignment || wasPayerAsked(assignment) || !isPayer) return;
      form.setValue('pay.payer', typed, { shouldDirty: true });
    },
    /** Gives what the button runs that saves the assignment. */
    save: (onSaved: () => void) =>
      form.saveChanges((changes, all) => {
        savedId.current = saveAssignmentEdit({
          id: assignment?.id ?? savedId.current,
          changes,
          all,
          shiftId: start.shiftId,
          hospitalBefore: hospitalBefore.current,
        });
        onSaved();
      }),
  };
}
