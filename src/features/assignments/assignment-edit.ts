import type { z } from 'zod';
import { withReimbursedCategories } from '@/domain/receipts/classification';
import type { Assignment } from '@/domain/records/assignment';
import type { Hospital } from '@/domain/records/hospital';
import type { Timesheet } from '@/domain/records/timesheet';
import { joinAnd, plural, pluralVerb } from '@/domain/text/phrases';
import type { DateKey } from '@/domain/values/date-key';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { isSame } from '@/domain/values/is-same';
import { useStore } from '@/store/store';
import type { assignmentFormSchema } from './assignment-form';
import { hospitalFormFields, type HospitalForm } from './hospital-form';
import { takeInShifts } from './joining-shifts';

type AssignmentFields = z.output<typeof assignmentFormSchema>;

export type AssignmentEdit = {
  /** Of a stored assignment, or the one that a new one gets. */
  id: Id;
  /** What the user changed in the form; of a new assignment everything. */
  changes: Partial<AssignmentFields>;
  all: AssignmentFields;
  /** The hospital as the form showed it before it was changed there. */
  hospitalBefore?: HospitalForm;
  /** The shift for which the assignment is made. */
  shiftId?: Id;
};

/** Saves an assignment with its hospital, and gives it the shifts of its days that have none. */
export function saveAssignmentEdit(edit: AssignmentEdit): void {
  const { id, changes, all, shiftId } = edit;
  const before = useStore.getState();
  const stored = findById(before.assignments, id);
  const hospitalId = saveHospitalEdit(edit, before.hospitals);
  if (!hospitalId) return;

  const { hospitals, globalRules, saveAssignment } = useStore.getState();
  const hospital = findById(hospitals, hospitalId);
  const {
    hospitalMode: _mode,
    hospital: _hospital,
    reimbursable,
    ...fields
  } = stored ? changes : all;
  // A title that the app made names the old dates or the old hospital after a change of them.
  const isOwnTitle =
    fields.title !== undefined || !stored || !hasMadeTitle(stored, before.hospitals);
  // No payer says what is deducted. The user does, for all of them.
  const rules =
    stored?.rules && !reimbursable
      ? stored.rules
      : withReimbursedCategories(globalRules, all.reimbursable);
  saveAssignment(
    {
      ...(stored ?? { startDate: all.startDate, endDate: all.endDate, status: 'active' }),
      ...fields,
      id,
      hospitalId,
      title: (isOwnTitle && all.title) || assignmentTitle(hospital?.name ?? '', all),
      rules,
    },
    { only: shiftId === undefined ? [] : [shiftId] },
  );
  takeInShifts(id, stored);
}

/** Saves what the form changed in its hospital, and gives the hospital's id. */
function saveHospitalEdit(
  { all, hospitalBefore }: AssignmentEdit,
  hospitals: readonly Hospital[],
): Id | undefined {
  const { saveHospital } = useStore.getState();
  if (!all.hospital) return all.hospitalId;
  const stored = all.hospitalMode === 'edit' ? findById(hospitals, all.hospitalId) : undefined;
  if (!stored || !hospitalBefore) return saveHospital(all.hospital);

  const shown = hospitalFormFields(hospitalBefore);
  const changes = Object.entries(all.hospital).filter(
    ([name, value]) => !isSame(Reflect.get(shown, name), value),
  );
  return changes.length > 0
    ? saveHospital({ ...stored, ...Object.fromEntries(changes) })
    : stored.id;
}

/** The name of an assignment that the user gives none: "Alder · 03-02–03-08". */
export function assignmentTitle(
  hospitalName: string,
  { startDate, endDate }: { startDate: DateKey; endDate: DateKey },
): string {
  return `${hospitalName.trim()} · ${startDate.slice(5)}–${endDate.slice(5)}`;
}

function hasMadeTitle(assignment: Assignment, hospitals: readonly Hospital[]): boolean {
  const name = findById(hospitals, assignment.hospitalId)?.name ?? '';
  return assignment.title === assignmentTitle(name, assignment);
}

/** What goes and what stays when an assignment is deleted. */
export function lostWithAssignmentText(
  { id, invoices = [] }: Pick<Assignment, 'id' | 'invoices'>,
  timesheets: readonly Timesheet[],
): string {
  const kept = 'Shifts and receipts are kept.';
  const signed = timesheets.filter(
    ({ assignmentId, status }) => assignmentId === id && status === 'approved',
  );
  const lost = [
    ...(invoices.length > 0 ? [plural(invoices.length, 'invoice')] : []),
    ...(signed.length > 0 ? [plural(signed.length, 'signed timesheet')] : []),
  ];
  if (lost.length === 0) return kept;
  const verb = pluralVerb(invoices.length + signed.length, 'is', 'are');
  return `${kept} ${joinAnd(lost)} ${verb} deleted with it.`;
}
