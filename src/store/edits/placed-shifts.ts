import { shiftsToAutoAttach } from '@/domain/assignments/assignment-shifts';
import { draftsAfterChange } from '@/domain/offers/offer-drafts';
import type { Assignment } from '@/domain/records/assignment';
import type { Shift } from '@/domain/records/shift';
import { draftAgain, isUntouchedDraft } from '@/domain/shifts/one-job';
import { withFittingTitle } from '@/domain/shifts/shift-titles';
import { withUserEdits } from '@/domain/shifts/user-edits';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import type { Timestamp } from '@/domain/values/timestamp';
import type { StoreState } from '../state';
import { edited, withReplaced } from './records';

type AssignmentSave = {
  assignment: Assignment;
  /** The shifts that it takes in. */
  joining: ReadonlySet<Id>;
  /** The state from before the save. */
  before: StoreState;
  now: Timestamp;
};

/**
 * The shifts once an assignment is saved: those that join are in it, all of its own at its hospital, and
 * its open drafts on its days.
 */
export function shiftsAfterSave(state: StoreState, save: AssignmentSave): Shift[] {
  return withDraftsInDays({ ...state, shifts: withShiftsInPlace(state.shifts, save) }, save);
}

/** Puts the joining shifts into the assignment, and all of its own at its hospital. */
function withShiftsInPlace(
  shifts: Shift[],
  { assignment, joining, before, now }: AssignmentSave,
): Shift[] {
  const { id: assignmentId, hospitalId } = assignment;
  const moved = shifts.flatMap((shift) => {
    if (joining.has(shift.id)) {
      const joined = edited({ ...shift, assignmentId, hospitalId }, now);
      if (isUntouchedDraft(shift)) return [draftAgain(joined)];
      return shift.deletedAt ? [] : [withUserEdits(shift, joined)];
    }
    const isStray = shift.assignmentId === assignmentId && shift.hospitalId !== hospitalId;
    const next = { ...shift, hospitalId, updatedAt: now };
    return isStray ? [withFittingTitle(shift, next, before)] : [];
  });
  return withReplaced(shifts, moved);
}

/** Moves the open drafts of an edited assignment to its days. */
function withDraftsInDays(
  state: StoreState,
  { assignment, joining, before, now }: AssignmentSave,
): Shift[] {
  const { hospitals, shifts } = state;
  const stored = findById(before.assignments, assignment.id);
  if (!stored) return shifts;
  const joined = shifts.filter((shift) => joining.has(shift.id) && !isUntouchedDraft(shift));
  const fitting = [...joined, ...shiftsToAutoAttach(shifts, assignment, hospitals, stored)];
  // The hospital that the assignment has left may be gone, and its clock told their days.
  const records = { ...state, hospitals: [...before.hospitals, ...hospitals] };
  const change = { before: stored, after: assignment, fitting };
  return withReplaced(shifts, draftsAfterChange(change, records, now));
}
