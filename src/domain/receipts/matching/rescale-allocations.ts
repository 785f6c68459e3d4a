import { apportionCents } from '../../money/apportion-cents';
import type { Allocation } from '../../records/allocation';
import type { Receipt } from '../../records/receipt';
import type { Cents } from '../../values/cents';
import { clamp } from '../../values/clamp';
import { allocatedCents, allocationsFor, centsByReceipt } from './allocations';

/**
 * Keeps the shares of a receipt in proportion when the user changes its amount. The very same list
 * comes back when no share changes.
 */
export function rescaleAllocations(
  before: Receipt,
  after: Receipt,
  allocations: Allocation[],
): Allocation[] {
  const shares = allocationsFor(after.id, allocations);
  if (shares.length === 0) return allocations;

  const allocated = allocatedCents(after.id, allocations);
  const target = rescaledTotal(allocated, before.amountCents, after.amountCents);
  return withAmounts(allocations, reapportioned(shares, target));
}

/**
 * Repairs stored shares that are negative or exceed their receipt. The very same list comes back
 * when all are sound.
 */
export function healAllocations(
  receipts: readonly Receipt[],
  allocations: Allocation[],
): Allocation[] {
  // Nearly every start of the app finds them sound, and has thousands of receipts to ask about.
  const totals = centsByReceipt(allocations);
  const fits = ({ id, amountCents }: Receipt) => (totals.get(id) ?? 0) <= Math.max(0, amountCents);
  const isNegative = (share: Allocation) => share.amountCents < 0;
  if (receipts.every(fits) && !allocations.some(isNegative)) return allocations;

  const healed = new Map<Allocation, Cents>();
  for (const { id, amountCents } of receipts) {
    const shares = allocationsFor(id, allocations);
    if (shares.length === 0) continue;
    const allocated = allocatedCents(id, allocations);
    const most = Math.max(0, amountCents);
    if (allocated <= most && shares.every((share) => share.amountCents >= 0)) continue;
    const total = clamp(allocated, 0, most);
    reapportioned(shares, total).forEach((cents, share) => healed.set(share, cents));
  }
  return withAmounts(allocations, healed);
}

/** What the shares hold together after the amount changed: a full split stays full. */
function rescaledTotal(allocated: Cents, before: Cents, after: Cents): Cents {
  const total = before <= 0 || allocated >= before ? after : proportion(allocated, after, before);
  return clamp(total, 0, Math.max(0, after));
}

/** `cents` × `after` ÷ `before`, a half cent going up. */
function proportion(cents: Cents, after: Cents, before: Cents): Cents {
  const two = BigInt(2);
  const whole = BigInt(before);
  return Number((two * BigInt(cents) * BigInt(after) + whole) / (two * whole));
}

function reapportioned(shares: readonly Allocation[], total: Cents): Map<Allocation, Cents> {
  const amounts = apportionCents(
    total,
    shares.map((share) => Math.max(0, share.amountCents)),
  );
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
