import type { Allocation } from '../../records/allocation';
import type { Receipt, ReimbursementState } from '../../records/receipt';
import type { Id } from '../../values/id';
import { allocationReimbursement, leastReimbursement } from '../matching/allocations';

// Every cent that a payer owes is not sent, due or paid. Each share says so for itself, since
// several payers can share a receipt; the receipt shows the least advanced of them.

export type ReimbursementChange = {
  allocations: Allocation[];
  /** The state that each affected receipt takes. */
  receipts: Map<Id, ReimbursementState>;
};

/** Where a share goes from where it is. */
export type ShareMove = (state: ReimbursementState) => ReimbursementState;

/** What is further than that already stays where it is. */
export function moveForwardTo(state: ReimbursementState): ShareMove {
  return (before) => (leastReimbursement([before, state]) === before ? state : before);
}

/**
 * Moves shares of reimbursable receipts. Other shares of these receipts keep the state they have
 * now.
 */
export function moveShares(
  records: { receipts: readonly Receipt[]; allocations: Allocation[] },
  isMoved: (share: Allocation) => boolean,
  move: ShareMove,
): ReimbursementChange {
  const movedIds = new Set(records.allocations.filter(isMoved).map(({ receiptId }) => receiptId));
  const affected = new Map(
    records.receipts
      .filter(({ id, classification }) => classification === 'reimbursable' && movedIds.has(id))
      .map((receipt) => [receipt.id, receipt]),
  );
  if (affected.size === 0) return { allocations: records.allocations, receipts: new Map() };

  const states = new Map<Id, ReimbursementState[]>();
  const allocations = records.allocations.map((share) => {
    const receipt = affected.get(share.receiptId);
    if (!receipt) return share;
    const before = allocationReimbursement(share, receipt);
    const reimbursement = isMoved(share) ? move(before) : before;
    states.set(receipt.id, [...(states.get(receipt.id) ?? []), reimbursement]);
    return { ...share, reimbursement };
  });
  return {
    allocations,
    receipts: new Map([...states].map(([id, each]) => [id, leastReimbursement(each)])),
  };
}
