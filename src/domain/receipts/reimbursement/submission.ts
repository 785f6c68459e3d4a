import { z } from 'zod';
import { hospitalIdForShift } from '../../assignments/shift-hospital';
import type { Allocation } from '../../records/allocation';
import type { Assignment } from '../../records/assignment';
import { SubmissionMethodSchema, type SubmissionMethod } from '../../records/hospital';
import type { Receipt, ReimbursementState } from '../../records/receipt';
import { DateKeySchema } from '../../values/date-key';
import { findById } from '../../values/find-by-id';
import type { Id } from '../../values/id';
import {
  allocationReimbursement,
  allocationsFor,
  leastReimbursement,
  receiptShares,
  shareClass,
} from '../matching/allocations';
import type { MatchContext } from '../matching/match-suggestions';

/** How and when receipts were sent to whoever pays them back. */
export const SubmissionSchema = z.object({
  via: SubmissionMethodSchema.optional(),
  on: DateKeySchema,
});
export type Submission = z.infer<typeof SubmissionSchema>;

/** A receipt already paid back stays so; only the record of its sending changes. */
export function withSubmission(receipt: Receipt, { via, on }: Submission): Receipt {
  const { submittedVia: _earlier, ...rest } = receipt;
  return {
    ...rest,
    reimbursement: receipt.reimbursement === 'none' ? 'submitted' : receipt.reimbursement,
    submittedOn: on,
    ...(via && { submittedVia: via }),
  };
}

export function withoutSubmission(receipt: Receipt): Receipt {
  const { submittedVia: _via, submittedOn: _on, ...rest } = receipt;
  return { ...rest, reimbursement: 'none' };
}

/** A receipt that goes back to "none" was never sent: otherwise no later claim would list it. */
export function withReimbursement(receipt: Receipt, reimbursement: ReimbursementState): Receipt {
  return reimbursement === 'none' ? withoutSubmission(receipt) : { ...receipt, reimbursement };
}

/** The receipt where its shares are, if it has any: at the least advanced of them. */
export function withStateOfShares(receipt: Receipt, allocations: readonly Allocation[]): Receipt {
  const shares = allocationsFor(receipt.id, allocations);
  if (shares.length === 0) return receipt;
  const states = shares.map((share) => allocationReimbursement(share, receipt));
  const least = leastReimbursement(states);
  return least === receipt.reimbursement ? receipt : withReimbursement(receipt, least);
}

/** Shares held back at "none" follow their receipt again once it is submitted. */
export function allocationsAfterSubmission(
  receiptIds: ReadonlySet<Id>,
  allocations: readonly Allocation[],
): Allocation[] {
  return allocations.map((allocation) => {
    if (allocation.reimbursement !== 'none' || !receiptIds.has(allocation.receiptId)) {
      return allocation;
    }
    const { reimbursement: _none, ...rest } = allocation;
    return rest;
  });
}

export function isNotYetSubmitted({
  submittedOn,
  reimbursement,
}: Pick<Receipt, 'submittedOn' | 'reimbursement'>): boolean {
  return !submittedOn && reimbursement === 'none';
}

export function filterNotYetSubmitted<T extends Receipt>(receipts: readonly T[]): T[] {
  return receipts.filter(isNotYetSubmitted);
}

/**
 * Whether a share is left to send to its payer. What nobody pays back stays at "none" for good: it
 * goes out with the first report of its assignment, and is not left over ever after.
 */
export function isShareNotYetSubmitted(
  share: Allocation,
  receipt: Receipt,
  assignment: Pick<Assignment, 'status'> | undefined,
): boolean {
  if (receipt.submittedOn || allocationReimbursement(share, receipt) !== 'none') return false;
  return receipt.classification === 'reimbursable' || (assignment?.status ?? 'active') === 'active';
}

/**
 * How far the money of a receipt is that was claimed as a whole. When its amount is raised, nobody is
 * asked for more. Where only a part was claimed, that part stays, and the rest was never asked for.
 */
export function wholeClaim(
  receipt: Receipt,
  allocations: readonly Allocation[],
): Exclude<ReimbursementState, 'none'> | undefined {
  const shares = receiptShares(receipt, allocations);
  const isClaimed = shares.some(
    ({ reimbursement }) => shareClass(receipt, reimbursement, allocations) === 'reimbursable',
  );
  // What is deducted as a whole also is after it was raised.
  if (!isClaimed) return undefined;
  const unsent = shares.filter(({ reimbursement }) => reimbursement === 'none');
  if (unsent.length === shares.length || unsent.some(({ shiftId }) => !shiftId)) return undefined;
  const isPaidBack = shares.every(({ reimbursement }) => reimbursement === 'reimbursed');
  return isPaidBack ? 'reimbursed' : 'submitted';
}

/** The way in which all hospitals of these receipts take them, if it is one and the same. */
export function preferredSubmissionMethod(
  receiptIds: readonly Id[],
  { shifts, assignments, hospitals, allocations }: MatchContext,
): SubmissionMethod | undefined {
  const hospitalIds = receiptIds
    .flatMap((id) => allocationsFor(id, allocations))
    .map(({ shiftId }) => hospitalIdForShift(findById(shifts, shiftId), assignments))
    .filter((id) => id !== null);
  const methods = new Set(hospitalIds.map((id) => findById(hospitals, id)?.submissionMethod));
  return methods.size === 1 ? [...methods][0] : undefined;
}
