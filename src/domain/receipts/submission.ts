import { z } from 'zod';
import type { Allocation } from '../records/allocation';
import { SubmissionMethodSchema } from '../records/hospital';
import type { Receipt } from '../records/receipt';
import { DateKeySchema } from '../values/date-key';
import type { Id } from '../values/id';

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
