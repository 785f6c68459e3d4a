import { z } from 'zod';
import { splitEvenly } from '../../money/apportion-cents';
import { formatCents } from '../../money/format-cents';
import { sumCents } from '../../money/sums';
import type { Allocation } from '../../records/allocation';
import type { Receipt } from '../../records/receipt';
import type { Shift } from '../../records/shift';
import { CentsSchema, type Cents } from '../../values/cents';
import { findById } from '../../values/find-by-id';
import { IdSchema, type Id } from '../../values/id';
import { err, ok, type Result } from '../../values/result';
import type { Timestamp } from '../../values/timestamp';
import {
  allocationReimbursement,
  allocationsFor,
  restReimbursement,
  turnedFor,
} from './allocations';

const NOT_POSITIVE = 'Each share must be more than $0 to save.';

/** The part of a receipt that the user gives to one shift. */
export const SplitShareSchema = z.object({
  shiftId: IdSchema,
  amountCents: CentsSchema.positive(NOT_POSITIVE),
});
export type SplitShare = z.infer<typeof SplitShareSchema>;

/** What each shift holds of a receipt. Two phones may have given it to the same shift at once. */
export function splitOf(receiptId: Id, allocations: readonly Allocation[]): SplitShare[] {
  const cents = new Map<Id, Cents>();
  for (const { shiftId, amountCents } of allocationsFor(receiptId, allocations)) {
    cents.set(shiftId, (cents.get(shiftId) ?? 0) + amountCents);
  }
  return [...cents].map(([shiftId, amountCents]) => ({ shiftId, amountCents }));
}

/** Whether two splits give the same to each shift, in whatever order. */
export function isSameSplit(first: readonly SplitShare[], second: readonly SplitShare[]): boolean {
  return (
    first.length === second.length &&
    first.every(({ amountCents, shiftId }) =>
      second.some((share) => share.shiftId === shiftId && share.amountCents === amountCents),
    )
  );
}

type Amount = Pick<Receipt, 'amountCents'>;
type Money = Amount & Partial<Pick<Receipt, 'currency'>>;

/** The whole receipt, spread evenly over the shifts: a refund to the cent as its charge was. */
export function fullAllocation(receipt: Amount, shiftIds: readonly Id[]): SplitShare[] {
  const turned = turnedFor(receipt);
  const amounts = splitEvenly(turned(receipt.amountCents), shiftIds.length).map(turned);
  return shiftIds.map((shiftId, position) => ({ shiftId, amountCents: amounts[position] ?? 0 }));
}

/** Adds a shift to the split or takes it out, and spreads the receipt anew over those left. */
export function toggleSplitShift(
  receipt: Amount,
  shiftIds: readonly Id[],
  shiftId: Id,
): SplitShare[] {
  const others = shiftIds.filter((id) => id !== shiftId);
  return fullAllocation(receipt, others.length < shiftIds.length ? others : [...shiftIds, shiftId]);
}

/** The error is a sentence for the user. Amounts of a refund are turned over. */
export function validateSplit(
  receipt: Money,
  shares: readonly SplitShare[],
): Result<undefined, string> {
  if (shares.length === 0) return err('Pick at least one shift to save.');
  const amounts = shares.map((share) => share.amountCents);
  if (!amounts.every((cents) => Number.isInteger(cents) && cents > 0)) return err(NOT_POSITIVE);
  if (new Set(shares.map((share) => share.shiftId)).size < shares.length) {
    return err('A shift appears twice.');
  }
  const excess = sumCents(amounts) - receipt.amountCents;
  if (excess > 0) {
    return err(`Shares are ${formatCents(excess, receipt.currency)} over the receipt total.`);
  }
  return ok(undefined);
}

type Records = {
  readonly allocations: readonly Allocation[];
  readonly shifts: readonly Pick<Shift, 'id' | 'assignmentId'>[];
};

/**
 * Gives the receipt new shares. A shift that had a share before keeps the state of that share's
 * money, and so does one that takes the place of another shift of its assignment: what a payer has
 * paid must not be billed again because the user split the receipt anew. Nor does a new share count
 * as paid because others were.
 */
export function replaceAllocations(
  receipt: Pick<Receipt, 'id' | 'reimbursement'>,
  shares: readonly SplitShare[],
  { allocations, shifts }: Records,
  { now, createId }: { now: Timestamp; createId: (prefix: string) => Id },
): Allocation[] {
  const before = allocationsFor(receipt.id, allocations);
  const dropped = before.filter(
    (earlier) => !shares.some(({ shiftId }) => shiftId === earlier.shiftId),
  );
  const assignmentOf = (shiftId: Id) => findById(shifts, shiftId)?.assignmentId;
  const earlierShare = (shiftId: Id) => {
    const assignmentId = assignmentOf(shiftId);
    return (
      before.find((earlier) => earlier.shiftId === shiftId) ??
      dropped.find((earlier) => assignmentId && assignmentOf(earlier.shiftId) === assignmentId)
    );
  };
  const rest = restReimbursement(receipt, before);
  const reimbursementOf = (earlier: Allocation | undefined) => {
    if (rest === receipt.reimbursement) return earlier?.reimbursement;
    // The receipt may go back to "none" for the new share, and no other one may follow it there.
    return earlier ? allocationReimbursement(earlier, receipt) : rest;
  };
  return [
    ...allocations.filter((allocation) => allocation.receiptId !== receipt.id),
    ...shares.map(({ shiftId, amountCents }) => {
      const earlier = earlierShare(shiftId);
      const reimbursement = reimbursementOf(earlier);
      return {
        id: createId('alloc'),
        receiptId: receipt.id,
        shiftId,
        amountCents,
        ...(reimbursement && { reimbursement }),
        createdAt: now,
        // Since then its money is where it is.
        ...(earlier?.userEditedAt && { userEditedAt: earlier.userEditedAt }),
      };
    }),
  ];
}
