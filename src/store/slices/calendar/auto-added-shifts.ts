import type { Correction } from '@/domain/calendar/detection/corrections';
import { reinstateAutoAddStep, undoAutoAddStep } from '@/domain/calendar/review/candidates';
import type { CandidateShift } from '@/domain/records/candidate-shift';
import { confirmAutoAddedShift, isAwaitingConfirmation } from '@/domain/shifts/confirmation';
import { compareJobs, isUntouchedDraft } from '@/domain/shifts/one-job';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { nowIso } from '@/platform/clock';
import type { CreateSlice } from '../../slice';
import type { StoreState } from '../../state';
import { withAcceptedEvents } from './accepted-events';
import { lessons } from './detection-lessons';

/** What the user says to shifts that were added without review. */
export type AutoAddedShiftsSlice = {
  /** It then takes the place of a draft, as an accepted event does. */
  confirmAutoAddedShift(shiftId: Id): void;
  undoAutoAddedShift(shiftId: Id): void;
  /** Makes its candidate follow a shift that was brought back after an undo. */
  reinstateAutoAddedShift(shiftId: Id): void;
};

export const createAutoAddedShiftsSlice: CreateSlice<AutoAddedShiftsSlice> = (set, get) => ({
  confirmAutoAddedShift(shiftId) {
    const state = get();
    const shift = findById(state.shifts, shiftId);
    if (!shift || !isAwaitingConfirmation(shift)) return;
    const now = nowIso();
    const returning = [confirmAutoAddedShift(shift, now)];
    // Given to its assignment by the user or an offer, it has had its draft: only one of its own hours
    // still stands for it.
    const wasGiven = shift.userEditedFields?.includes('assignmentId');
    const drafts = state.shifts.filter(
      (draft) => isUntouchedDraft(draft) && (!wasGiven || compareJobs(shift, draft) !== 'two'),
    );
    const accepted = withAcceptedEvents(state, { returning, added: [] }, now, drafts);
    set(accepted.change);
    get().reclassifyForShifts(accepted.shiftIds);
  },

  undoAutoAddedShift(shiftId) {
    const { shifts, deleteShift } = get();
    const shift = shifts.find(({ id }) => id === shiftId);
    if (!shift || shift.deletedAt !== undefined || !isAwaitingConfirmation(shift)) return;
    deleteShift(shiftId);
    const now = nowIso();
    set((state) => decision(state, undoAutoAddStep(state.candidates, shift, now), now));
  },

  reinstateAutoAddedShift(shiftId) {
    const shift = get().shifts.find(({ id }) => id === shiftId);
    if (!shift) return;
    set((state) => decision(state, reinstateAutoAddStep(state.candidates, shift), nowIso()));
  },
});

function decision(
  state: StoreState,
  { candidates, corrections }: { candidates: CandidateShift[]; corrections: Correction[] },
  userEditedAt: string,
): Partial<StoreState> {
  return {
    candidates: candidates.map((candidate, position) =>
      candidate === state.candidates[position] ? candidate : { ...candidate, userEditedAt },
    ),
    ...lessons(state, corrections),
  };
}
