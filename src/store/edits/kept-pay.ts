import { assignmentsOfOldAgency, withAgencyCorrected } from '@/domain/billing/payers';
import { assignmentsWithOldRate } from '@/domain/billing/raises';
import { timestampToDateKey } from '@/domain/dates/local-dates';
import type { Assignment } from '@/domain/records/assignment';
import type { Hospital } from '@/domain/records/hospital';
import type { Timestamp } from '@/domain/values/timestamp';
import type { StoreState } from '../state';
import { edited, withReplaced } from './records';

/**
 * The assignments once their hospital has other default pay or another agency: they note what they have
 * paid so far, and who did.
 */
export function withPayKept(
  state: StoreState,
  stored: Hospital,
  hospital: Hospital,
  now: Timestamp,
): Assignment[] {
  const assignments = state.assignments.map((assignment) => {
    if (assignment.hospitalId !== hospital.id) return assignment;
    const pay = withAgencyCorrected(assignment.pay, stored, hospital);
    // No edit of its pay, or it would undo a raise that another phone has noted.
    return pay === assignment.pay ? assignment : { ...assignment, pay, updatedAt: now };
  });
  const today = timestampToDateKey(now);
  const settled = assignmentsOfOldAgency(stored, hospital, assignments, today);
  const paid = { ...state, assignments: withReplaced(assignments, settled) };
  const raised = assignmentsWithOldRate(stored, hospital, paid, now);
  return withReplaced(
    assignments,
    [...settled, ...raised].map((assignment) => edited(assignment, now)),
  );
}
