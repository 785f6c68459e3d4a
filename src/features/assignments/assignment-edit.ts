import type { z } from 'zod';
import { assignmentTitle, hasMadeTitle } from '@/domain/assignments/assignment-title';
import { isOnlyNamed, knownHospital } from '@/domain/assignments/known-hospital';
import { workOfAssignment } from '@/domain/billing/assignment-work';
import { invoicesWithLines } from '@/domain/billing/invoice-document';
import { effectivePay, hasRate } from '@/domain/billing/pay';
import { withAgencyCorrected } from '@/domain/billing/payers';
import {
  hasWorkedShift,
  ratesBefore,
  withEarlierRates,
  withoutWorkRate,
  type RateSince,
} from '@/domain/billing/raises';
import { startingPay } from '@/domain/billing/starting-pay';
import { timestampToDateKey } from '@/domain/dates/local-dates';
import { openDrafts, type DraftRecords } from '@/domain/offers/offer-drafts';
import { withLearnedPlace } from '@/domain/places/stored-facility';
import { withReimbursedCategories } from '@/domain/receipts/classification';
import type { Assignment, Invoice } from '@/domain/records/assignment';
import type { Hospital } from '@/domain/records/hospital';
import type { PayTerms } from '@/domain/records/pay-terms';
import { joinAnd, plural, pluralVerb } from '@/domain/text/phrases';
import type { DateKey } from '@/domain/values/date-key';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { isSame } from '@/domain/values/is-same';
import { presentFields } from '@/domain/values/present-fields';
import { nowIso } from '@/platform/clock';
import { applyRevertibly } from '@/store/edits/revert';
import type { StoreState } from '@/store/state';
import { useStore } from '@/store/store';
import type { assignmentFormSchema } from './assignment-form';
import { hospitalFormFields, type HospitalForm } from './hospital-form';
import { takeInShiftsAfter } from './joining-shifts';
import { tellOfLaterShifts } from './later-shifts';

type AssignmentFields = z.output<typeof assignmentFormSchema>;
type HospitalFields = NonNullable<AssignmentFields['hospital']>;

export type AssignmentEdit = {
  /** Of a stored assignment. */
  id?: Id;
  /** What the user changed in the form; of a new assignment everything. */
  changes: Partial<AssignmentFields>;
  all: AssignmentFields;
  /** The hospital as the form showed it before it was changed there. */
  hospitalBefore?: HospitalForm;
  /** The shift for which the assignment is made. */
  shiftId?: Id;
};

const NO_RATE: PayTerms = { rateCents: 0, unit: 'hour' };

/**
 * Saves an assignment with its hospital, and gives it the shifts of its days that have none. Gives its
 * id.
 */
export function saveAssignmentEdit(edit: AssignmentEdit): Id | undefined {
  const before = findById(useStore.getState().assignments, edit.id);
  let savedId = edit.id;
  const undo = applyRevertibly(() => {
    savedId = saveEdit(edit);
  });
  const id = savedId;
  if (id) takeInShiftsAfter(undo, id, before, () => tellOfLaterShifts(id, before));
  return id;
}

function saveEdit(asked: AssignmentEdit): Id | undefined {
  const before = useStore.getState();
  const edit = atKnownHospital(asked, before);
  const { id, changes, all, shiftId } = edit;
  const hospitalId = saveHospitalEdit(edit, before.hospitals);
  if (!hospitalId) return undefined;

  const { assignments, hospitals, globalRules, saveAssignment } = useStore.getState();
  // A new default rate of the hospital has noted the old one in it.
  const stored = findById(assignments, id);
  const hospital = findById(hospitals, hospitalId);
  const {
    hospitalMode: _mode,
    hospital: _hospital,
    reimbursable,
    rateSince: _since,
    ...fields
  } = stored ? changes : all;
  // A title that the app made names the old dates or the old hospital after a change of them.
  const isOwnTitle = fields.title !== undefined || !stored || !hasMadeTitle(stored, hospitals);
  // The form showed the hospital's new agency as its payer.
  const own = 'pay' in fields ? fields.pay : findById(before.assignments, id)?.pay;
  const pay =
    stored &&
    payAsEdited(before, stored.id, {
      own: withAgencyCorrected(own, findById(before.hospitals, hospitalId), hospital),
      hospital,
      since: all.rateSince,
      endDate: all.endDate,
    });
  // Who clears the rate that the form proposed says that there is none, whichever shifts join.
  const isUnpaid = !all.pay && hasRate(startingPay(hospital, all.startDate, before));
  const invoices = invoicesAsSent(before, id, effectivePay(pay, hospital?.pay));
  return saveAssignment(
    {
      ...(stored ?? { startDate: all.startDate, endDate: all.endDate, status: 'active' }),
      ...fields,
      id,
      hospitalId,
      title: (isOwnTitle && all.title) || assignmentTitle(hospital?.name ?? '', all),
      // No payer says what is deducted. The user does, for all of them.
      ...(reimbursable && { rules: withReimbursedCategories(globalRules, reimbursable) }),
      ...(stored ? { pay } : isUnpaid && { pay: NO_RATE }),
      ...(invoices && { invoices }),
    },
    shiftId === undefined ? [] : [shiftId],
  );
}

/** The invoices of an assignment that gets other terms; nothing where none has to change. */
function invoicesAsSent(
  before: StoreState,
  id: Id | undefined,
  terms: PayTerms | undefined,
): Invoice[] | undefined {
  const work = workOfAssignment(before, id);
  if (!work || isSame(terms, effectivePay(work.assignment.pay, work.hospital?.pay))) {
    return undefined;
  }
  return invoicesWithLines(work);
}

type EditedPay = {
  /** The assignment's own terms. */
  own: PayTerms | undefined;
  /** The one that it has then. */
  hospital: Pick<Hospital, 'pay'> | undefined;
  since: RateSince;
  /** The last day that it has then. */
  endDate: DateKey;
};

/**
 * The own terms of a stored assignment as an edit leaves them, with what was paid before. A rate that
 * is typed on the day on which the assignment was made, or once its work is over, corrects the one
 * before. Who clears every rate takes back all pay.
 */
export function payAsEdited(
  { assignments, hospitals, shifts }: Pick<StoreState, 'assignments' | 'hospitals' | 'shifts'>,
  id: Id,
  { own, hospital, since, endDate }: EditedPay,
): PayTerms | undefined {
  const stored = findById(assignments, id);
  const typed = effectivePay(own, hospital?.pay);
  if (stored?.pay && hasRate(stored.pay) && !hasRate(typed)) return own ?? NO_RATE;

  const inForce = effectivePay(stored?.pay, findById(hospitals, stored?.hospitalId)?.pay);
  const isCleared = stored?.pay?.rateCents && !typed?.rateCents;
  const before = inForce && isCleared ? withoutWorkRate(inForce) : inForce;
  const now = nowIso();
  const today = timestampToDateKey(now);
  const isNew = stored !== undefined && timestampToDateKey(stored.createdAt) >= today;
  const isCorrection = isNew || endDate < today;
  const earlier = hasWorkedShift(id, shifts, now)
    ? ratesBefore({ before, typed, since, usualSince: isCorrection ? undefined : today })
    : (before?.earlier ?? []);
  return withEarlierRates(own, earlier);
}

/**
 * A hospital that is known already isn't entered twice, nor does another one get its name. One that was
 * only named so far becomes what is typed, under the fuller of its two names. Any other learns at most
 * where it lies: what else was typed for it is the assignment's own, or the price of earlier work there
 * would change.
 */
function atKnownHospital(edit: AssignmentEdit, before: StoreState): AssignmentEdit {
  const { all, changes } = edit;
  const { name, ...told } = typedOfHospital(edit);
  if (!name) return edit;
  const typed = { name, ...told };
  const known = knownHospital(typed, before);
  const isRenamed = all.hospitalMode === 'edit' && known?.id === all.hospitalId;
  if (!known || isRenamed) return edit;

  const isNew = isOnlyNamed(known, before);
  const placed = isNew
    ? { ...known, ...presentFields(typed), name: known.name }
    : withLearnedPlace(known, typed);
  if (placed !== known) useStore.getState().saveHospital(placed);
  const terms = effectivePay(all.pay, typed.pay) ?? NO_RATE;
  const pay = typed.agency ? { payer: typed.agency, ...terms } : terms;
  const own = !isNew && (typed.agency || typed.pay) ? { pay } : {};
  const place = { hospitalMode: 'pick', hospitalId: known.id, hospital: undefined } as const;
  return { ...edit, all: { ...all, ...place, ...own }, changes: { ...changes, ...place, ...own } };
}

/** What was changed in the fields of the hospital; of a new one everything. */
function typedOfHospital({ all, hospitalBefore }: AssignmentEdit): Partial<HospitalFields> {
  const isStored = all.hospitalMode === 'edit' && hospitalBefore;
  const shown = isStored ? hospitalFormFields(hospitalBefore) : {};
  const fields = Object.entries(all.hospital ?? {});
  return Object.fromEntries(
    fields.filter(([name, value]) => !isSame(Reflect.get(shown, name), value)),
  );
}

/** Saves what the form changed in its hospital, and gives the hospital's id. */
function saveHospitalEdit(edit: AssignmentEdit, hospitals: readonly Hospital[]): Id | undefined {
  const { all } = edit;
  const { saveHospital } = useStore.getState();
  if (!all.hospital) return all.hospitalId;
  const stored = all.hospitalMode === 'edit' ? findById(hospitals, all.hospitalId) : undefined;
  if (!stored) return saveHospital(all.hospital);
  const changes = typedOfHospital(edit);
  return Object.keys(changes).length > 0 ? saveHospital({ ...stored, ...changes }) : stored.id;
}

/** What goes and what stays when an assignment is deleted. */
export function lostWithAssignmentText(
  assignment: Pick<Assignment, 'id' | 'invoices'>,
  records: DraftRecords,
): string {
  const { id, invoices = [] } = assignment;
  const kept = 'Shifts and receipts are kept.';
  const drafts = openDrafts(assignment, records, nowIso());
  const signed = records.timesheets.filter(
    ({ assignmentId, status }) => assignmentId === id && status === 'approved',
  );
  const lost = [
    ...(invoices.length > 0 ? [plural(invoices.length, 'invoice')] : []),
    ...(signed.length > 0 ? [plural(signed.length, 'signed timesheet')] : []),
    ...(drafts.length > 0 ? [plural(drafts.length, 'draft shift')] : []),
  ];
  if (lost.length === 0) return kept;
  const verb = pluralVerb(invoices.length + signed.length + drafts.length, 'is', 'are');
  return `${kept} ${joinAnd(lost)} ${verb} deleted with it.`;
}
