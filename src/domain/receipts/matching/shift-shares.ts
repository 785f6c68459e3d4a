import { toUsd } from '../../money/exchange-rates';
import type { RateBook } from '../../money/rate-book';
import type { Allocation } from '../../records/allocation';
import type { Receipt } from '../../records/receipt';
import { appendTo } from '../../values/append-to';
import type { Cents } from '../../values/cents';
import { changedEntries } from '../../values/changed-entries';
import type { Id } from '../../values/id';
import { allocationsFor } from './allocations';

/** A part of a receipt that a shift holds. */
export type ShiftReceipt = {
  allocation: Allocation;
  receipt: Receipt;
  /** Its place among all stored allocations. */
  place: number;
};

/** What shares come to in US dollars, and the receipts that have no rate to count with. */
export function sharesTotal(
  shares: readonly ShiftReceipt[],
  rates?: RateBook,
): { cents: Cents; unrated: Receipt[] } {
  const unrated: Receipt[] = [];
  let cents = 0;
  for (const { allocation, receipt } of shares) {
    const share = toUsd(receipt, allocation.amountCents, rates);
    if (share.ok) cents += share.cents;
    else unrated.push(receipt);
  }
  return { cents, unrated };
}

export type SharesByShift = ReadonlyMap<Id, readonly ShiftReceipt[]>;

type Version = {
  receipts: readonly Receipt[];
  allocations: readonly Allocation[];
  shares: SharesByShift;
};

let latest: Version = { receipts: [], allocations: [], shares: new Map() };

/**
 * What each shift holds of receipts. Balances, reports and suggestions are all worked out from it,
 * and the list of a shift stays the same one until a receipt in it is changed: what was worked out
 * from the others still holds.
 */
export function sharesByShift({
  receipts,
  allocations,
}: Pick<Version, 'receipts' | 'allocations'>): SharesByShift {
  if (latest.receipts !== receipts || latest.allocations !== allocations) {
    const shares =
      latest.allocations === allocations
        ? withChanges(latest, receipts)
        : allShares(receipts, allocations);
    latest = { receipts, allocations, shares };
  }
  return latest.shares;
}

function allShares(
  receipts: readonly Receipt[],
  allocations: readonly Allocation[],
): SharesByShift {
  const receiptsById = new Map<Id, Receipt>();
  for (const receipt of receipts) receiptsById.set(receipt.id, receipt);
  const shares = new Map<Id, ShiftReceipt[]>();
  allocations.forEach((allocation, place) => {
    const receipt = receiptsById.get(allocation.receiptId);
    if (receipt) appendTo(shares, allocation.shiftId, { allocation, receipt, place });
  });
  return shares;
}

function withChanges(
  { receipts, allocations, shares }: Version,
  after: readonly Receipt[],
): SharesByShift {
  const { removed, added } = changedEntries(receipts, after);
  const before = new Set(removed.map(({ id }) => id));
  const now = new Map(added.map((receipt) => [receipt.id, receipt]));
  const changed = new Set([...before, ...now.keys()]);
  const touched = [...changed].flatMap((id) => allocationsFor(id, allocations));
  if (touched.length === 0) return shares;
  // A receipt that comes or goes has no shares as a rule; with some, all are found anew.
  const isEdit = touched.every(({ receiptId: id }) => before.has(id) && now.has(id));
  if (!isEdit) return allShares(after, allocations);

  const next = new Map(shares);
  const withReceipt = (share: ShiftReceipt) => {
    const receipt = now.get(share.receipt.id);
    return receipt ? { ...share, receipt } : share;
  };
  for (const { shiftId } of touched) {
    next.set(shiftId, (next.get(shiftId) ?? []).map(withReceipt));
  }
  return next;
}
