import { allocationReimbursement, leastReimbursement } from '../receipts/matching/allocations';
import type { Allocation } from '../records/allocation';
import type { AssignmentStatus } from '../records/assignment';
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

export type ReimbursementChange = {
  allocations: Allocation[];
  /** The state that each affected receipt takes. */
  receipts: Map<Id, ReimbursementState>;
};

/**
 * Gives an assignment's shares of reimbursable receipts a new state. Other shares of these receipts
 * keep the state they have now, and each receipt takes the least advanced state of its shares.
 */
export function assignmentReimbursementChange(
  assignmentId: Id,
  state: ReimbursementState,
  records: {
    shifts: readonly Shift[];
    allocations: Allocation[];
    receipts: readonly Receipt[];
  },
): ReimbursementChange {
  const shiftIds = new Set(
    records.shifts.filter((shift) => shift.assignmentId === assignmentId).map(({ id }) => id),
  );
  const affectedIds = new Set(
    records.allocations
      .filter((allocation) => shiftIds.has(allocation.shiftId))
      .map((allocation) => allocation.receiptId),
  );
  const affected = new Map(
    records.receipts
      .filter(({ id, classification }) => classification === 'reimbursable' && affectedIds.has(id))
      .map((receipt) => [receipt.id, receipt]),
  );
  if (affected.size === 0) return { allocations: records.allocations, receipts: new Map() };

  const states = new Map<Id, ReimbursementState[]>();
  const allocations = records.allocations.map((allocation) => {
    const receipt = affected.get(allocation.receiptId);
    if (!receipt) return allocation;
    const reimbursement = shiftIds.has(allocation.shiftId)
      ? state
      : allocationReimbursement(allocation, receipt);
    states.set(receipt.id, [...(states.get(receipt.id) ?? []), reimbursement]);
    return { ...allocation, reimbursement };
  });
  return {
    allocations,
    receipts: new Map([...states].map(([id, each]) => [id, leastReimbursement(each)])),
  };
}
