import { rescaleAllocations } from '../receipts/matching/rescale-allocations';
import type { Allocation } from '../records/allocation';
import type { Receipt } from '../records/receipt';
import { compareText } from '../text/compare-text';
import { appendTo } from '../values/append-to';
import { isSame } from '../values/is-same';
import { presentFields } from '../values/present-fields';
import { liveRecordsOf, type Snapshot, type SnapshotRecord } from '../values/snapshot';
import { stableJson } from '../values/stable-json';
import { timeOf } from './edit-times';
import { mergeReceipts } from './merge-rules';
import { comparePart, PLACE } from './record-parts';

type Shares = readonly SnapshotRecord[];

/**
 * The shares of the merged receipts. All of a receipt's shares come from the side that split it last:
 * those of both would claim its money twice. But where the money of each is, the side says that moved
 * it last. Shares of what is gone go, too.
 */
export function mergedShares(
  current: Snapshot,
  incoming: Snapshot,
  merged: Snapshot,
  isFromElsewhere: ReadonlyMap<string, boolean>,
): Shares {
  const receipts = liveById(merged, 'receipts');
  const shifts = liveById(merged, 'shifts');
  const sharesIn = (side: Snapshot): Shares =>
    liveRecordsOf(side, 'allocations').filter(
      ({ receiptId, shiftId }) => receipts.has(receiptId) && shifts.has(shiftId),
    );
  const own = sharesIn(current);
  const arriving = sharesIn(incoming);
  const open = receiptsThatDiffer(own, arriving);
  if (open.size === 0) return own;

  const ownShares = byReceipt(own, open);
  const arrivingShares = byReceipt(arriving, open);
  const ownReceipts = liveById(current, 'receipts');
  const arrivingReceipts = liveById(incoming, 'receipts');
  const changed = new Map<unknown, Shares>();
  for (const receiptId of open) {
    const receipt = receipts.get(receiptId);
    const versions = [ownReceipts.get(receiptId), arrivingReceipts.get(receiptId)] as const;
    const sides = [ownShares.get(receiptId) ?? [], arrivingShares.get(receiptId) ?? []] as const;
    const known = fitted(sides[0], versions[0], receipt);
    const others = fitted(sides[1], versions[1], receipt);
    const order = splitLater(...versions) || conflictOrder(isFromElsewhere.get(String(receiptId)));
    const split =
      order === 0
        ? sharesOfOneSplit(known, others, Number(receipt?.amountCents))
        : order > 0
          ? known
          : others;
    const shares = sides.reduce(
      (moved, side, at) => withLaterMoves(moved, receipt, side, versions[at]),
      split,
    );
    if (!isSame(shares, sides[0])) changed.set(receiptId, shares);
  }
  return changed.size === 0
    ? own
    : [...own.filter(({ receiptId }) => !changed.has(receiptId)), ...[...changed.values()].flat()];
}

/** Above 0 when the first version of a receipt was split later. */
function splitLater(own: SnapshotRecord | undefined, other: SnapshotRecord | undefined): number {
  return own && other ? comparePart(own, other, PLACE, mergeReceipts) : 0;
}

function conflictOrder(isOtherTaken: boolean | undefined): number {
  return isOtherTaken === undefined ? 0 : isOtherTaken ? -1 : 1;
}

/** The shares of one version of a receipt, in proportion to the amount that stays. */
function fitted(
  shares: Shares,
  version: SnapshotRecord | undefined,
  receipt: SnapshotRecord | undefined,
): Shares {
  if (!version || !receipt || version.amountCents === receipt.amountCents) return shares;
  // What a snapshot holds was checked against the schemas.
  return rescaleAllocations(version as Receipt, receipt as Receipt, shares as Allocation[]);
}

/**
 * The shares of a receipt that is the same on both sides. Each may lack a share that went with a
 * shift which is back now. Where both together exceed the receipt, it was split twice at once: then
 * only one of the two splits counts, on every phone the same.
 */
function sharesOfOneSplit(known: Shares, others: Shares, amountCents: number): Shares {
  const byId = new Map(known.map((share) => [share.id, share]));
  for (const share of others) {
    const own = byId.get(share.id);
    if (!own || stableJson(share) > stableJson(own)) byId.set(share.id, share);
  }
  const united = [...byId.values()];
  const cents = united.reduce((sum, share) => sum + Number(share.amountCents), 0);
  // Of a refund, both are below zero.
  if (!(Math.abs(cents) > Math.abs(amountCents))) return united;
  if (known.length !== others.length) return known.length > others.length ? known : others;
  return compareText(textOf(known), textOf(others)) >= 0 ? known : others;
}

/** The shares of a receipt, each with the state that the other side gave it later, if it did. */
function withLaterMoves(
  shares: Shares,
  receipt: SnapshotRecord | undefined,
  others: Shares,
  otherReceipt: SnapshotRecord | undefined,
): Shares {
  const latest = new Map<unknown, SnapshotRecord>();
  for (const share of others) {
    const known = latest.get(share.shiftId);
    if (!known || timeOf(share.userEditedAt) > timeOf(known.userEditedAt)) {
      latest.set(share.shiftId, share);
    }
  }
  const laterMoveOf = ({ shiftId, userEditedAt }: SnapshotRecord) => {
    const other = latest.get(shiftId);
    return other && timeOf(other.userEditedAt) > timeOf(userEditedAt) ? other : undefined;
  };
  if (!shares.some(laterMoveOf)) return shares;
  const moves = shares.map((share) => {
    const later = laterMoveOf(share);
    if (!later) return { share, state: stateOf(share, receipt) };
    const { reimbursement, userEditedAt } = later;
    return {
      share: presentFields({ ...share, reimbursement, userEditedAt }),
      state: stateOf(later, otherReceipt),
    };
  });
  // What the receipt says either holds for all of its shares or sums up what each says for itself.
  const isSaidByReceipt = moves.every(
    ({ share, state }) => share.reimbursement === undefined && state === receipt?.reimbursement,
  );
  return moves.map(({ share, state }) =>
    isSaidByReceipt ? share : { ...share, reimbursement: state },
  );
}

function stateOf(share: SnapshotRecord, receipt: SnapshotRecord | undefined): unknown {
  return share.reimbursement ?? receipt?.reimbursement;
}

function textOf(shares: Shares): string {
  return shares
    .map((share) => stableJson(share))
    .sort()
    .join();
}

function receiptsThatDiffer(own: Shares, arriving: Shares): Set<unknown> {
  const open = new Set<unknown>();
  const known = new Map(own.map((share) => [share.id, share]));
  for (const share of arriving) {
    if (!isSame(known.get(share.id), share)) open.add(share.receiptId);
    known.delete(share.id);
  }
  known.forEach(({ receiptId }) => open.add(receiptId));
  return open;
}

function byReceipt(shares: Shares, receiptIds: ReadonlySet<unknown>): Map<unknown, Shares> {
  const lists = new Map<unknown, SnapshotRecord[]>();
  for (const share of shares) {
    if (receiptIds.has(share.receiptId)) appendTo(lists, share.receiptId, share);
  }
  return lists;
}

function liveById(snapshot: Snapshot, collection: string): Map<unknown, SnapshotRecord> {
  return new Map(liveRecordsOf(snapshot, collection).map((record) => [record.id, record]));
}
