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
  const receipts = liveRecords(merged, 'receipts');
  const shifts = liveRecords(merged, 'shifts');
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
  const changed = new Map<unknown, Shares>();
  for (const receiptId of open) {
    const known = ownShares.get(receiptId) ?? [];
    const others = arrivingShares.get(receiptId) ?? [];
    const isTaken = isFromElsewhere.get(String(receiptId));
    if (isTaken === true) changed.set(receiptId, others);
    if (isTaken !== undefined) continue;
    const shares = sharesOfOneSplit(known, others, Number(receipts.get(receiptId)?.amountCents));
    if (!isSame(shares, known)) changed.set(receiptId, shares);
  }
  return changed.size === 0
    ? own
    : [...own.filter(({ receiptId }) => !changed.has(receiptId)), ...[...changed.values()].flat()];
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
  if (!(cents > amountCents)) return united;
  if (known.length !== others.length) return known.length > others.length ? known : others;
  return compareText(textOf(known), textOf(others)) >= 0 ? known : others;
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

function liveRecords(snapshot: Snapshot, collection: string): Map<unknown, SnapshotRecord> {
  return new Map(
    recordsOf(snapshot, collection)
      .filter((record) => !isDeleted(record))
      .map((record) => [record.id, record]),
  );
}
