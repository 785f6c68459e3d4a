import { apportionCents } from '../../money/apportion-cents';
import { sumCents } from '../../money/sums';
import type { Allocation } from '../../records/allocation';
import type { Receipt } from '../../records/receipt';
import type { Cents } from '../../values/cents';
import { clamp } from '../../values/clamp';
import { isSame } from '../../values/is-same';
import { presentFields } from '../../values/present-fields';
import { allocatedCents, allocationsFor, turnedFor } from './allocations';

/**
 * Fits the shares of a receipt to its new amount, also to that of a refund. A full split stays full.
 * A part is what somebody is asked for, and it stays when the private rest is taken off the bill. One
 * that no longer fits is cut, and gets back what it held when the amount is put right. The very same
 * list comes back when no share changes.
 */
export function rescaleAllocations(
  before: Receipt,
  after: Receipt,
  allocations: Allocation[],
): Allocation[] {
  const shares = allocationsFor(after.id, allocations);
  const most = Math.abs(after.amountCents);
  const wasPart = shares.some(({ uncutCents }) => uncutCents !== undefined);
  const uncut = shares.map((share) => ({ amountCents: share.uncutCents ?? share.amountCents }));
  const held = heldBy(uncut, before);
  const allocated = sumCents(held);
  const isFull = !wasPart && allocated >= Math.abs(before.amountCents);
  const amounts = apportionCents(isFull ? most : Math.min(allocated, most), held);
  const isNoted = !isFull && allocated >= most;
  const turned = turnedFor(after);
  const changes = shares.map((share, position): [Allocation, Partial<Allocation>] => [
    share,
    {
      amountCents: turned(amounts[position] ?? 0),
      uncutCents: isNoted ? turned(held[position] ?? 0) : undefined,
    },
  ]);
  return withChanges(allocations, new Map(changes));
}

/**
 * Repairs stored shares that exceed their receipt, or lie on the other side of zero. The very same
 * list comes back when all are sound.
 */
export function healAllocations(
  receipts: readonly Receipt[],
  allocations: Allocation[],
): Allocation[] {
  const healed = new Map<Allocation, Partial<Allocation>>();
  for (const receipt of receipts) {
    const { id, amountCents } = receipt;
    const shares = allocationsFor(id, allocations);
    if (shares.length === 0) continue;
    const allocated = allocatedCents(id, allocations);
    if (amountCents >= allocated && shares.every((share) => share.amountCents >= 0)) continue;

    const turned = turnedFor(receipt);
    const total = healedTotal(turned(allocated), receipt);
    const amounts = apportionCents(total, heldBy(shares, receipt));
    shares.forEach((share, position) =>
      healed.set(share, { amountCents: turned(amounts[position] ?? 0) }),
    );
  }
  return withChanges(allocations, healed);
}

function healedTotal(allocated: Cents, { amountCents, dismissedAt }: Receipt): Cents {
  const most = Math.abs(amountCents);
  // Shares of refunds once held nothing. Who dismissed such a refund wants it with no shift.
  const heldNothing = amountCents < 0 && allocated <= 0 && !dismissedAt;
  return heldNothing ? most : clamp(allocated, 0, most);
}

function heldBy(
  shares: readonly Pick<Allocation, 'amountCents'>[],
  receipt: Pick<Receipt, 'amountCents'>,
): Cents[] {
  return shares.map(({ amountCents }) => Math.max(0, turnedFor(receipt)(amountCents)));
}

function withChanges(
  allocations: Allocation[],
  changes: ReadonlyMap<Allocation, Partial<Allocation>>,
): Allocation[] {
  let changed = false;
  const next = allocations.map((allocation) => {
    const change = changes.get(allocation);
    if (!change) return allocation;
    const fitted = presentFields({ ...allocation, ...change });
    if (isSame(fitted, allocation)) return allocation;
    changed = true;
    return fitted;
  });
  return changed ? next : allocations;
}
