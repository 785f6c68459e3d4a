import { isWorkedAgain } from '@/domain/assignments/close-out';
import { secondEntryLeft } from '@/domain/assignments/known-hospital';
import { withTermsOfJob } from '@/domain/assignments/stays';
import { releaseDeposits } from '@/domain/billing/deposits';
import { payerKey, payerLabel, profilesAfterRenaming } from '@/domain/billing/payers';
import { draftBroughtBack } from '@/domain/calendar/review/planned-shifts';
import { timestampToDateKey } from '@/domain/dates/local-dates';
import { timeOf } from '@/domain/merging/edit-times';
import { openDrafts } from '@/domain/offers/offer-drafts';
import { hospitalPlace } from '@/domain/places/city-and-state';
import { effectiveRules } from '@/domain/receipts/classification';
import type { Assignment, AssignmentStatus } from '@/domain/records/assignment';
import type { Hospital } from '@/domain/records/hospital';
import type { PayerBillingProfile } from '@/domain/records/payer-profile';
import type { ReimbursementRules } from '@/domain/records/receipt-category';
import type { Shift } from '@/domain/records/shift';
import { twinOf, withAllOf } from '@/domain/shifts/one-job';
import { withEditList, withUserEdits } from '@/domain/shifts/user-edits';
import { foldText } from '@/domain/text/fold-text';
import { findById } from '@/domain/values/find-by-id';
import { hashText } from '@/domain/values/hash-text';
import type { Id } from '@/domain/values/id';
import { isSame } from '@/domain/values/is-same';
import { presentFields } from '@/domain/values/present-fields';
import { stableJson } from '@/domain/values/stable-json';
import { timestampAfter } from '@/domain/values/timestamp';
import { nowIso } from '@/platform/clock';
import { withFullListing } from '../edits/detection-rules';
import { withPayKept } from '../edits/kept-pay';
import { withMovedToShifts } from '../edits/moved-to-shifts';
import { shiftsAfterSave } from '../edits/placed-shifts';
import {
  edited,
  idInCommon,
  stamp,
  upsert,
  without,
  withRemovals,
  withReplaced,
  type RecordInput,
} from '../edits/records';
import { withHospitalRenamed } from '../edits/renamed-hospital';
import { withHospitalsUnited } from '../edits/united-hospitals';
import type { CreateSlice } from '../slice';
import type { StoreState } from '../state';
import { reclassified } from './receipts/receipt-rules';
import { withoutSharesOf } from './receipts/split-receipts';

export type ShiftsSlice = {
  hospitals: Hospital[];
  assignments: Assignment[];
  /** Deleted shifts stay here, with `deletedAt`. */
  shifts: Shift[];
  /**
   * New default pay leaves alone what the assignments there have paid so far, a new agency who did.
   * Under a name that is only completed, the payer keeps its billing details. What the app named after
   * the hospital follows its name.
   */
  saveHospital(input: RecordInput<Hospital>): Id;
  /**
   * Moves the assignment's shifts to its hospital, and takes in those named; from another stay of its
   * job, with the terms of that. Its open drafts follow it to its days. The hospital that it leaves goes
   * if it was only entered a second time. One that goes on after it was closed is active again; what was
   * paid of its receipts stays so.
   */
  saveAssignment(input: RecordInput<Assignment>, joiningIds?: readonly Id[]): Id;
  /**
   * Takes the receipts of the assignment's shifts along: after a report, only the shares that it
   * held.
   */
  setAssignmentStatus(
    assignmentId: Id,
    status: AssignmentStatus,
    sentShareIds?: readonly Id[],
  ): void;
  /** The assignment's shifts stay, without it. Its open drafts go with it. */
  deleteAssignment(assignmentId: Id): void;
  /** One that leaves its assignment brings back the draft that had made way for it. */
  saveShift(input: RecordInput<Shift>): Id;
  /** Of a job that stands twice, the other shift gets all that hangs on this one. */
  deleteShift(shiftId: Id): void;
};

export const createShiftsSlice: CreateSlice<ShiftsSlice> = (set, get) => {
  return {
    hospitals: [],
    assignments: [],
    shifts: [],

    saveHospital(input) {
      const state = get();
      const now = nowIso();
      const stored = findById(state.hospitals, input.id);
      const id = input.id ?? idOfEntries(state, 'hospitals', input);
      const hospital = stamp({ ...input, id }, stored);
      const after = {
        hospitals: upsert(state.hospitals, hospital),
        assignments: stored ? withPayKept(state, stored, hospital, now) : state.assignments,
      };
      const names = { before: payerLabel({}, stored), after: payerLabel({}, hospital) };
      const payerProfiles = profilesAfterRenaming(state.payerProfiles, names, after);
      const isRenamed = stored !== undefined && stored.name !== hospital.name;
      const titles = isRenamed ? withHospitalRenamed(state, after, hospital, now) : {};
      set(withFullListing(state, { ...after, ...titles, payerProfiles }));
      return hospital.id;
    },

    saveAssignment(input, joiningIds = []) {
      const before = get();
      const now = nowIso();
      const assignment = assignmentAsSaved(input, joiningIds, before);
      const { hospitalId } = assignment;

      const stored = findById(before.assignments, assignment.id);
      const second = secondEntryLeft(stored, assignment, before);
      const united = second ? withHospitalsUnited(before, second, hospitalId, now) : {};
      const state = { ...before, ...united };
      const assignments = upsert(state.assignments, assignment);
      const joining = new Set(joiningIds);
      const shifts = shiftsAfterSave(state, { assignment, joining, before, now });
      const after = { ...state, assignments, shifts };
      const payerProfiles = profilesAfterSave(assignment, before, after);
      const filedAnew = shifts
        .filter(
          (shift) =>
            shift.assignmentId === assignment.id || (second && shift.hospitalId === hospitalId),
        )
        .map((shift) => shift.id);
      set({
        ...united,
        assignments,
        shifts,
        payerProfiles,
        ...reclassified(after, filedAnew, now),
      });
      return assignment.id;
    },

    setAssignmentStatus(assignmentId, status, sentShareIds) {
      const { assignments, setAssignmentReimbursement } = get();
      const assignment = assignments.find(({ id }) => id === assignmentId);
      if (!assignment) return;
      const moved = stamp(movedTo(status, assignment), assignment);
      set({ assignments: upsert(assignments, moved) });
      const step = { from: assignment.status, to: status };
      setAssignmentReimbursement(assignmentId, step, sentShareIds);
    },

    deleteAssignment(assignmentId) {
      const state = get();
      const deleted = state.assignments.find(({ id }) => id === assignmentId);
      if (!deleted) return;
      const now = nowIso();
      const assignments = without(state.assignments, assignmentId);
      const drafts = new Set(openDrafts(deleted, state, now));
      const shifts = state.shifts.map((shift) => {
        if (shift.assignmentId !== assignmentId || shift.deletedAt !== undefined) return shift;
        const loose = withoutAssignment(shift);
        return drafts.has(shift)
          ? { ...loose, deletedAt: now, updatedAt: now }
          : withEditList(shift, edited(loose, now));
      });
      const deposits = releaseDeposits(state.deposits, deleted.invoices ?? [], now);
      set(withRemovals(state, { assignments, shifts, deposits }, now));
    },

    saveShift(input) {
      const state = get();
      const { shifts, reclassifyForShifts } = state;
      const stored = shifts.find(({ id }) => id === input.id);
      const shift = withUserEdits(stored, stamp(input, stored));
      const draft = stored && draftBroughtBack(shift, stored, state);
      const back = draft ? [edited(draft, shift.updatedAt)] : [];
      set({ shifts: upsert(withReplaced(shifts, back), shift) });
      reclassifyForShifts([shift.id]);
      return shift.id;
    },

    deleteShift(shiftId) {
      const state = get();
      const now = nowIso();
      const shift = state.shifts.find(({ id, deletedAt }) => id === shiftId && !deletedAt);
      const twin = shift && twinOf(shift, state.shifts);
      const deleted = shift && { ...shift, deletedAt: now, sameJobAs: twin?.id };
      const shifts = deleted
        ? upsert(state.shifts, withEditList(shift, edited(presentFields(deleted), now)))
        : state.shifts;
      if (twin) {
        const kept = withAllOf(twin, shift);
        const change = {
          shifts: isSame(kept, twin)
            ? shifts
            : upsert(shifts, withUserEdits(twin, edited(kept, now))),
          ...withMovedToShifts(state, new Map([[shiftId, twin.id]])),
        };
        set(withRemovals(state, change, now));
        get().reclassifyForShifts([twin.id]);
        return;
      }
      set(withRemovals(state, { shifts, ...withoutSharesOf(state, new Set([shiftId]), now) }, now));
    },
  };
};

/** The assignment to store, with the terms of the job whose shifts join it. */
function assignmentAsSaved(
  input: RecordInput<Assignment>,
  joiningIds: readonly Id[],
  before: StoreState,
): Assignment {
  const stored = findById(before.assignments, input.id);
  const id = input.id ?? idOfEntries(before, 'assignments', tellingOf(input, before));
  const isExtended = stored && isWorkedAgain(stored, input, timestampToDateKey(nowIso()));
  const edit = stamp(
    {
      ...(isExtended ? movedTo('active', { ...stored, ...input }) : input),
      ...(!stored && { rules: rulesAtFirst(input, before) }),
      id,
    },
    stored,
  );
  return withTermsOfJob(edit, joiningIds, before);
}

function movedTo<Moved extends RecordInput<Assignment>>(
  status: AssignmentStatus,
  assignment: Moved,
): Moved {
  // Another phone's clock may be ahead.
  const statusSetAt = timestampAfter(timeOf(assignment.statusSetAt), nowIso());
  return { ...assignment, status, statusSetAt };
}

/** What its payer pays back was agreed on by then, whatever the user's usual categories become. */
function rulesAtFirst(
  assignment: RecordInput<Assignment>,
  { globalRules, hospitals }: StoreState,
): ReimbursementRules {
  return effectiveRules(assignment, findById(hospitals, assignment.hospitalId), globalRules);
}

type Places = Pick<StoreState, 'hospitals'>;

function payerOf(
  assignment: Pick<Assignment, 'hospitalId' | 'pay'>,
  { hospitals }: Places,
): string {
  return payerLabel(assignment, findById(hospitals, assignment.hospitalId));
}

/** The billing profiles once an assignment was saved whose payer may have got another name. */
function profilesAfterSave(
  assignment: Assignment,
  before: StoreState,
  after: StoreState,
): PayerBillingProfile[] {
  const stored = findById(before.assignments, assignment.id);
  const left = findById(after.hospitals, stored?.hospitalId);
  // Who pays at another house is another payer, however alike their names are.
  const isElsewhere = left !== undefined && left.id !== assignment.hospitalId;
  if (!stored || isElsewhere) return after.payerProfiles;
  const names = { before: payerOf(stored, before), after: payerOf(assignment, after) };
  return profilesAfterRenaming(after.payerProfiles, names, after);
}

/** The id of a new record that was entered on two phones alike, but for its letter case. */
function idOfEntries(
  state: StoreState,
  collection: 'assignments' | 'hospitals',
  entries: object | undefined,
): Id | undefined {
  return entries && idInCommon(state, collection, hashText(foldText(stableJson(entries))));
}

/**
 * What tells one assignment from another. The rest of it may well be told on one phone alone: its
 * last day, its notes, or its own rate.
 */
function tellingOf(assignment: RecordInput<Assignment>, places: Places): object | undefined {
  const hospital = findById(places.hospitals, assignment.hospitalId);
  if (!hospital) return undefined;
  const { name, pay } = hospital;
  const { startDate } = assignment;
  const payer = payerKey(payerOf(assignment, places));
  return { name, ...hospitalPlace(hospital), pay, payer, startDate };
}

export function withoutAssignment({ assignmentId: _removed, ...shift }: Shift): Shift {
  return shift;
}
