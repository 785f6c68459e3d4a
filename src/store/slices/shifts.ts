import { REIMBURSEMENT_FOR_STATUS } from '@/domain/assignments/assignment-reimbursement';
import { releaseDeposits } from '@/domain/billing/deposits';
import type { Assignment, AssignmentStatus } from '@/domain/records/assignment';
import type { Hospital } from '@/domain/records/hospital';
import type { Shift } from '@/domain/records/shift';
import { withEditList, withUserEdits } from '@/domain/shifts/user-edits';
import type { Id } from '@/domain/values/id';
import { nowIso } from '@/platform/clock';
import { edited, stamp, upsert, without, withRemovals, type RecordInput } from '../edits/records';
import type { CreateSlice } from '../slice';

export type ShiftsSlice = {
  hospitals: Hospital[];
  assignments: Assignment[];
  /** Deleted shifts stay here, with `deletedAt`. */
  shifts: Shift[];
  saveHospital(input: RecordInput<Hospital>): Id;
  /** Moves the assignment's shifts to its hospital. */
  saveAssignment(input: RecordInput<Assignment>): Id;
  /** Takes the receipts of the assignment's shifts along. */
  setAssignmentStatus(assignmentId: Id, status: AssignmentStatus): void;
  /** The assignment's shifts stay, without it. */
  deleteAssignment(assignmentId: Id): void;
  saveShift(input: RecordInput<Shift>): Id;
  deleteShift(shiftId: Id): void;
};

export const createShiftsSlice: CreateSlice<ShiftsSlice> = (set, get) => {
  return {
    hospitals: [],
    assignments: [],
    shifts: [],

    saveHospital(input) {
      const { hospitals } = get();
      const hospital = stamp(
        input,
        hospitals.find(({ id }) => id === input.id),
      );
      set({ hospitals: upsert(hospitals, hospital) });
      return hospital.id;
    },

    saveAssignment(input) {
      const { assignments, shifts, reclassifyForShifts } = get();
      const assignment = stamp(
        input,
        assignments.find(({ id }) => id === input.id),
      );
      const { id: assignmentId, hospitalId } = assignment;
      const own = shifts.filter((shift) => shift.assignmentId === assignmentId);
      const strays = new Set(own.filter((shift) => shift.hospitalId !== hospitalId));
      set({
        assignments: upsert(assignments, assignment),
        ...(strays.size > 0 && {
          shifts: shifts.map((shift) => (strays.has(shift) ? { ...shift, hospitalId } : shift)),
        }),
      });
      reclassifyForShifts(own.map(({ id }) => id));
      return assignmentId;
    },

    setAssignmentStatus(assignmentId, status) {
      const { assignments, setAssignmentReimbursement } = get();
      const assignment = assignments.find(({ id }) => id === assignmentId);
      if (!assignment) return;
      set({ assignments: upsert(assignments, stamp({ ...assignment, status }, assignment)) });
      setAssignmentReimbursement(assignmentId, REIMBURSEMENT_FOR_STATUS[status]);
    },

    deleteAssignment(assignmentId) {
      const state = get();
      const deleted = state.assignments.find(({ id }) => id === assignmentId);
      if (!deleted) return;
      const now = nowIso();
      const assignments = without(state.assignments, assignmentId);
      const shifts = state.shifts.map((shift) =>
        shift.assignmentId === assignmentId && shift.deletedAt === undefined
          ? withEditList(shift, edited(withoutAssignment(shift), now))
          : shift,
      );
      const deposits = releaseDeposits(state.deposits, deleted.invoices ?? [], now);
      set(withRemovals(state, { assignments, shifts, deposits }, now));
    },

    saveShift(input) {
      const { shifts, reclassifyForShifts } = get();
      const stored = shifts.find(({ id }) => id === input.id);
      const shift = withUserEdits(stored, stamp(input, stored));
      set({ shifts: upsert(shifts, shift) });
      reclassifyForShifts([shift.id]);
      return shift.id;
    },

    deleteShift(shiftId) {
      const state = get();
      const now = nowIso();
      const shift = state.shifts.find(({ id, deletedAt }) => id === shiftId && !deletedAt);
      const shifts = shift
        ? upsert(state.shifts, withEditList(shift, edited({ ...shift, deletedAt: now }, now)))
        : state.shifts;
      const allocations = state.allocations.filter((allocation) => allocation.shiftId !== shiftId);
      set(withRemovals(state, { shifts, allocations }, now));
    },
  };
};

export function withoutAssignment({ assignmentId: _removed, ...shift }: Shift): Shift {
  return shift;
}
