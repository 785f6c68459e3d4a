import { z } from 'zod';
import { apportionCents } from '../money/apportion-cents';
import { sumCents } from '../money/sums';
import type { Allocation } from '../records/allocation';
import {
  ReimbursementStateSchema,
  type Receipt,
  type ReimbursementState,
} from '../records/receipt';
import { appendTo } from '../values/append-to';
import { CentsSchema, type Cents } from '../values/cents';
import { clamp } from '../values/clamp';
import { IdSchema, type Id } from '../values/id';
import type { Timestamp } from '../values/timestamp';

/** The part of a receipt that the user gives to one shift. */
export const SplitShareSchema = z.object({
  shiftId: IdSchema,
  amountCents: CentsSchema.positive('Each share must be more than $0 to save.'),
});
export type SplitShare = z.infer<typeof SplitShareSchema>;

/** A share follows its receipt until it has a state of its own. */
export function allocationReimbursement(
  allocation: Allocation,
  receipt: Pick<Receipt, 'reimbursement'>,
): ReimbursementState {
  return allocation.reimbursement ?? receipt.reimbursement;
}

export function leastReimbursement(states: readonly ReimbursementState[]): ReimbursementState {
  return ReimbursementStateSchema.options.find((state) => states.includes(state)) ?? 'none';
}

/** The new shares carry no reimbursement state: they follow the receipt's own. */
export function replaceAllocations(
  receipt: Pick<Receipt, 'id'>,
  shares: readonly SplitShare[],
  allocations: readonly Allocation[],
  { now, createId }: { now: Timestamp; createId: (prefix: string) => Id },
): Allocation[] {
  return [
    ...allocations.filter((allocation) => allocation.receiptId !== receipt.id),
    ...shares.map(({ shiftId, amountCents }) => ({
      id: createId('alloc'),
      receiptId: receipt.id,
      shiftId,
      amountCents,
      createdAt: now,
    })),
  ];
}

/**
 * Keeps the shares of a receipt in proportion when the user changes its amount. The very same list
 * comes back when no share changes.
 */
export function rescaleAllocations(
  before: Receipt,
  after: Receipt,
  allocations: Allocation[],
): Allocation[] {
  const shares = allocations.filter((allocation) => allocation.receiptId === after.id);
  if (shares.length === 0) return allocations;

  const target = rescaledTotal(allocatedCents(shares), before.amountCents, after.amountCents);
  // The user changed these shares with the amount, so they carry the same edit time.
  return withAmounts(allocations, reapportioned(shares, target), after.userEditedAt);
}

/**
 * Repairs stored shares that are negative or exceed their receipt. The very same list comes back
 * when all are sound. Runs over every receipt at start-up, so it looks at each allocation once.
 */
export function healAllocations(
  receipts: readonly Receipt[],
  allocations: Allocation[],
): Allocation[] {
  const sharesByReceipt = new Map<Id, Allocation[]>();
  for (const allocation of allocations) {
    appendTo(sharesByReceipt, allocation.receiptId, allocation);
  }

  const healed = new Map<Allocation, Cents>();
  for (const receipt of receipts) {
    const shares = sharesByReceipt.get(receipt.id);
    if (!shares) continue;
    const allocated = allocatedCents(shares);
    const most = Math.max(0, receipt.amountCents);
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
  userEditedAt?: Timestamp,
): Allocation[] {
  let changed = false;
  const next = allocations.map((allocation) => {
    const amountCents = amounts.get(allocation) ?? allocation.amountCents;
    if (amountCents === allocation.amountCents) return allocation;
    changed = true;
    return { ...allocation, amountCents, ...(userEditedAt && { userEditedAt }) };
  });
  return changed ? next : allocations;
}

function allocatedCents(shares: readonly Allocation[]): Cents {
  return sumCents(shares.map((share) => share.amountCents));
}
