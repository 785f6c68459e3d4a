import type { Id } from '../values/id';

/**
 * Where one price is paid again and again, a charge may have taken the receipt of the one before it,
 * and so on. The one that is left without gets its own back if the last of them can do with another.
 * `matches` holds the receipt of each charge so far, and `fitting` all that it may have.
 */
export function giveBackTaken(matches: Map<Id, Id>, fitting: ReadonlyMap<Id, readonly Id[]>): void {
  const takers = new Map([...matches].map(([taker, receiptId]) => [receiptId, taker]));
  /** Receipts from whose takers no way leads to a free one. */
  const settled = new Set<Id>();

  for (const left of fitting.keys()) {
    if (matches.has(left)) continue;
    const { askers, free } = findFree(left, { fitting, takers, settled });
    if (free === undefined) askers.forEach((_, receiptId) => settled.add(receiptId));
    let next = free;
    while (next !== undefined) {
      const asker: Id = askers.get(next)!;
      const before = matches.get(asker);
      matches.set(asker, next);
      takers.set(next, asker);
      next = before;
    }
  }
}

type Search = {
  fitting: ReadonlyMap<Id, readonly Id[]>;
  takers: ReadonlyMap<Id, Id>;
  settled: ReadonlySet<Id>;
};

/**
 * Asks for the receipts that fit a charge, then for those that fit their takers, until one is free.
 * Gives each receipt with the charge that asked for it. In a loop, as hundreds may stand in a row.
 */
function findFree(
  left: Id,
  { fitting, takers, settled }: Search,
): { askers: ReadonlyMap<Id, Id>; free?: Id } {
  const askers = new Map<Id, Id>();
  const asking = [left];
  for (const asker of asking) {
    for (const receiptId of fitting.get(asker) ?? []) {
      if (askers.has(receiptId) || settled.has(receiptId)) continue;
      askers.set(receiptId, asker);
      const taker = takers.get(receiptId);
      if (taker === undefined) return { askers, free: receiptId };
      asking.push(taker);
    }
  }
  return { askers };
}
