import { isDeleted, recordsOf, type Snapshot, type SnapshotRecord } from '../storage/snapshot';
import { compareText } from '../text/compare-text';
import { appendTo } from '../values/append-to';
import { isSame } from '../values/is-same';
import { stableJson } from './stable-json';

type Shares = readonly SnapshotRecord[];

/**
 * The shares of the merged receipts. Every change of a receipt's shares is an edit of the receipt,
 * so all of them come from the side whose version of it stays: those of both would claim its money
 * twice. Shares of what is gone go, too.
 */
export function mergedShares(
  current: Snapshot,
  incoming: Snapshot,
  merged: Snapshot,
  isFromElsewhere: ReadonlyMap<string, boolean>,
): Shares {
  const receipts = liveIds(merged, 'receipts');
  const shifts = liveIds(merged, 'shifts');
  const sharesIn = (side: Snapshot): Shares =>
    recordsOf(side, 'allocations').filter(
      (share) => !isDeleted(share) && receipts.has(share.receiptId) && shifts.has(share.shiftId),
    );
  const own = sharesIn(current);
  const arriving = sharesIn(incoming);
  const open = receiptsThatDiffer(own, arriving);
  if (open.size === 0) return own;

  const ownShares = byReceipt(own, open);
  const arrivingShares = byReceipt(arriving, open);
  const isTaken = (receiptId: unknown) =>
    isFromElsewhere.get(String(receiptId)) ??
    goesBefore(arrivingShares.get(receiptId) ?? [], ownShares.get(receiptId) ?? []);
  const taken = new Set([...open].filter(isTaken));
  return [
    ...own.filter(({ receiptId }) => !taken.has(receiptId)),
    ...arriving.filter(({ receiptId }) => taken.has(receiptId)),
  ];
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

/**
 * Which of two lists goes first where the receipt itself doesn't tell. One of them may lack what
 * went with a shift that is back now.
 */
function goesBefore(shares: Shares, others: Shares): boolean {
  if (shares.length !== others.length) return shares.length > others.length;
  return compareText(textOf(shares), textOf(others)) > 0;
}

function textOf(shares: Shares): string {
  return shares
    .map((share) => stableJson(share))
    .sort()
    .join();
}

function byReceipt(shares: Shares, receiptIds: ReadonlySet<unknown>): Map<unknown, Shares> {
  const lists = new Map<unknown, SnapshotRecord[]>();
  for (const share of shares) {
    if (receiptIds.has(share.receiptId)) appendTo(lists, share.receiptId, share);
  }
  return lists;
}

function liveIds(snapshot: Snapshot, collection: string): Set<unknown> {
  return new Set(
    recordsOf(snapshot, collection)
      .filter((record) => !isDeleted(record))
      .map(({ id }) => id),
  );
}
