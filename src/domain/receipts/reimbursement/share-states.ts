import type { Allocation } from '../../records/allocation';
import type { Receipt, ReimbursementState } from '../../records/receipt';
import { appendTo } from '../../values/append-to';
import type { Id } from '../../values/id';
import { allocationReimbursement, leastReimbursement } from '../matching/allocations';

// Every cent that a payer owes is not sent, due or paid. Each share says so for itself, since
// several payers can share a receipt; the receipt shows the least advanced of them.

export type ReimbursementChange = {
  allocations: Allocation[];
  /** The state that each receipt takes of which a share moved. */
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
 * now, and where nothing moves, all stays as it is.
 */
export function moveShares(
  records: { receipts: readonly Receipt[]; allocations: Allocation[] },
  isMoved: (share: Allocation) => boolean,
  move: ShareMove,
): ReimbursementChange {
  const named = records.allocations.filter(isMoved);
  const namedIds = new Set(named.map(({ receiptId }) => receiptId));
  const reimbursable = new Map(
    records.receipts
      .filter(({ id, classification }) => classification === 'reimbursable' && namedIds.has(id))
      .map((receipt) => [receipt.id, receipt]),
  );
  const moving = named.filter((share) => {
    const receipt = reimbursable.get(share.receiptId);
    const before = receipt && allocationReimbursement(share, receipt);
    return before !== undefined && move(before) !== before;
  });
  if (moving.length === 0) return { allocations: records.allocations, receipts: new Map() };

  const movingIds = new Set(moving.map(({ id }) => id));
  const affected = new Set(moving.map(({ receiptId }) => receiptId));
  const states = new Map<Id, ReimbursementState[]>();
  const allocations = records.allocations.map((share) => {
    const receipt = affected.has(share.receiptId) && reimbursable.get(share.receiptId);
    if (!receipt) return share;
    const before = allocationReimbursement(share, receipt);
    const reimbursement = movingIds.has(share.id) ? move(before) : before;
    appendTo(states, receipt.id, reimbursement);
    return { ...share, reimbursement };
  });
  return {
    allocations,
    receipts: new Map([...states].map(([id, each]) => [id, leastReimbursement(each)])),
  };
}
