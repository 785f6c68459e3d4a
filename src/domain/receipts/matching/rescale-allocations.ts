import { apportionCents } from '../../money/apportion-cents';
import type { Allocation } from '../../records/allocation';
import type { Receipt } from '../../records/receipt';
import type { Cents } from '../../values/cents';
import { clamp } from '../../values/clamp';
import { allocatedCents, allocationsFor, centsByReceipt, turnedFor } from './allocations';

/**
 * Fits the shares of a receipt to its new amount, also to that of a refund. The very same list comes
 * back when no share changes.
 */
export function rescaleAllocations(
  before: Receipt,
  after: Receipt,
  allocations: Allocation[],
): Allocation[] {
  const shares = allocationsFor(after.id, allocations);
  const turned = turnedFor(before);
  const total = rescaledTotal(
    turned(allocatedCents(after.id, allocations)),
    Math.abs(before.amountCents),
    Math.abs(after.amountCents),
  );
  return withAmounts(allocations, reapportioned(shares, total, before, after));
}

/**
 * Repairs stored shares that exceed their receipt, or lie on the other side of zero. The very same
 * list comes back when all are sound.
 */
export function healAllocations(
  receipts: readonly Receipt[],
  allocations: Allocation[],
): Allocation[] {
  // Nearly every start of the app finds them sound, and has thousands of receipts to ask about.
  const totals = centsByReceipt(allocations);
  const belowZero = new Set(
    allocations.filter(({ amountCents }) => amountCents < 0).map(({ receiptId }) => receiptId),
  );
  const healed = new Map<Allocation, Cents>();
  for (const receipt of receipts) {
    const { id, amountCents } = receipt;
    const allocated = totals.get(id);
    if (allocated === undefined) continue;
    if (amountCents >= allocated && !(belowZero.size > 0 && belowZero.has(id))) continue;

    const shares = allocationsFor(id, allocations);
    const total = healedTotal(turnedFor(receipt)(allocated), receipt);
    reapportioned(shares, total, receipt, receipt).forEach((cents, share) =>
      healed.set(share, cents),
    );
  }
  return withAmounts(allocations, healed);
}

/**
 * What the shares hold together after the amount changed. A full split stays full. A part is what
 * somebody is asked for, and it stays when the private rest is taken off the bill.
 */
function rescaledTotal(allocated: Cents, before: Cents, after: Cents): Cents {
  return allocated >= before ? after : clamp(allocated, 0, after);
}

function healedTotal(allocated: Cents, { amountCents, dismissedAt }: Receipt): Cents {
  const most = Math.abs(amountCents);
  // Shares of refunds once held nothing. Who dismissed such a refund wants it with no shift.
  const heldNothing = amountCents < 0 && allocated <= 0 && !dismissedAt;
  return heldNothing ? most : clamp(allocated, 0, most);
}

function reapportioned(
  shares: readonly Allocation[],
  total: Cents,
  before: Receipt,
  after: Receipt,
): Map<Allocation, Cents> {
  const held = shares.map((share) => Math.max(0, turnedFor(before)(share.amountCents)));
  const amounts = apportionCents(total, held).map(turnedFor(after));
  return new Map(shares.map((share, position) => [share, amounts[position] ?? 0]));
}

function withAmounts(
  allocations: Allocation[],
  amounts: ReadonlyMap<Allocation, Cents>,
): Allocation[] {
  let changed = false;
  const next = allocations.map((allocation) => {
    const amountCents = amounts.get(allocation) ?? allocation.amountCents;
    if (amountCents === allocation.amountCents) return allocation;
    changed = true;
    return { ...allocation, amountCents };
  });
  return changed ? next : allocations;
}
