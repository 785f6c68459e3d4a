/*
 * Finds where a shift is worked, by its own hospital id first and by its assignment's after that;
 * the lookup of the record builds on that of the id, so both follow the same order.
 */
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';

/** The hospital a shift is worked at: its own, else that of its assignment. */
export function hospitalIdForShift(
  shift: Pick<Shift, 'hospitalId' | 'assignmentId'> | undefined,
  assignments: readonly Assignment[],
): Id | null {
  return shift?.hospitalId ?? findById(assignments, shift?.assignmentId)?.hospitalId ?? null;
}

export function hospitalOfShift(
  shift: Pick<Shift, 'hospitalId' | 'assignmentId'> | undefined,
  records: { assignments: readonly Assignment[]; hospitals: readonly Hospital[] },
): Hospital | undefined {
  // The id ends in null where nothing is known, and that becomes undefined before the lookup.
  return findById(records.hospitals, hospitalIdForShift(shift, records.assignments) ?? undefined);
}
