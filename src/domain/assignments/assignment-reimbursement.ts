import { leastReimbursement } from '../receipts/matching/allocations';
import {
  moveForwardTo,
  moveShares,
  type ReimbursementChange,
  type ShareMove,
} from '../receipts/reimbursement/share-states';
import type { Allocation } from '../records/allocation';
import { AssignmentStatusSchema, type AssignmentStatus } from '../records/assignment';
import type { Receipt, ReimbursementState } from '../records/receipt';
import type { Shift } from '../records/shift';
import type { Id } from '../values/id';

/** What the status of an assignment says about the receipts of its shifts. */
export const REIMBURSEMENT_FOR_STATUS: Readonly<Record<AssignmentStatus, ReimbursementState>> = {
  active: 'none',
  submitted: 'submitted',
  approved: 'submitted',
  closed: 'reimbursed',
};

/** An assignment that moves on, or back, on the way to its money. */
export type StatusStep = { readonly from: AssignmentStatus; readonly to: AssignmentStatus };

/**
 * What a step of an assignment does to its shares of reimbursable receipts. `sentIds` are those
 * that the report held which the step is about, if there was one: the others wait for the next.
 */
export function assignmentReimbursementChange(
  assignmentId: Id,
  step: StatusStep,
  records: {
    shifts: readonly Shift[];
    allocations: Allocation[];
    receipts: readonly Receipt[];
  },
  sentIds?: ReadonlySet<Id>,
): ReimbursementChange {
  const shiftIds = new Set(
    records.shifts.filter((shift) => shift.assignmentId === assignmentId).map(({ id }) => id),
  );
  return moveShares(
    records,
    ({ id, shiftId }) => shiftIds.has(shiftId) && (sentIds?.has(id) ?? true),
    moveOf(step),
  );
}

function moveOf({ from, to }: StatusStep): ShareMove {
  const order = AssignmentStatusSchema.options;
  const state = REIMBURSEMENT_FOR_STATUS[to];
  if (order.indexOf(to) < order.indexOf(from)) {
    // What is further than the assignment was got there by itself: it was paid on its own.
    const reached = REIMBURSEMENT_FOR_STATUS[from];
    return (before) =>
      leastReimbursement([before, reached]) === before
        ? leastReimbursement([before, state])
        : before;
  }
  const forward = moveForwardTo(state);
  // Only the first step sends anything: what came in later is still to be claimed.
  return from === 'active' ? forward : (before) => (before === 'none' ? before : forward(before));
}
