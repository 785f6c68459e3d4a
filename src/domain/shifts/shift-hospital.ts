import type { Assignment } from '../records/assignment';
import type { Shift } from '../records/shift';
import type { Id } from '../values/id';
import { recordsById } from '../values/records-by-id';

/** Where a shift is worked: at its own hospital, else at its assignment's. */
export function hospitalIdForShift(
  shift: Pick<Shift, 'hospitalId' | 'assignmentId'> | undefined,
  assignments: readonly Pick<Assignment, 'id' | 'hospitalId'>[],
): Id | null {
  if (!shift) return null;
  if (shift.hospitalId !== undefined || shift.assignmentId === undefined) {
    return shift.hospitalId ?? null;
  }
  return recordsById(assignments).get(shift.assignmentId)?.hospitalId ?? null;
}
