import { z } from 'zod';
import { hospitalIdForShift } from '../../assignments/shift-hospital';
import type { Allocation } from '../../records/allocation';
import { SubmissionMethodSchema, type SubmissionMethod } from '../../records/hospital';
import type { Receipt } from '../../records/receipt';
import { DateKeySchema } from '../../values/date-key';
import { findById } from '../../values/find-by-id';
import type { Id } from '../../values/id';
import { allocationReimbursement, allocationsFor } from '../matching/allocations';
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

/** What is left to send to the payers. A receipt whose shares were all sent is not. */
export function notYetSubmittedContext<Context extends MatchContext>(context: Context): Context {
  const allocations = context.allocations.filter((share) => {
    const receipt = findById(context.receipts, share.receiptId);
    return receipt && !receipt.submittedOn && allocationReimbursement(share, receipt) === 'none';
  });
  const receipts = filterNotYetSubmitted(context.receipts).filter(
    ({ id }) =>
      allocationsFor(id, context.allocations).length === 0 ||
      allocationsFor(id, allocations).length > 0,
  );
  return { ...context, receipts, allocations };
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
