import { z } from 'zod';
import { CentsSchema } from '../values/cents';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import { ReimbursementStateSchema } from './receipt';
import { tombstoneField } from './tracked';

/** The share of one receipt that belongs to one shift. */
export const AllocationSchema = storedObject({
  id: IdSchema,
  receiptId: IdSchema,
  shiftId: IdSchema,
  amountCents: CentsSchema,
  /**
   * What it held as a part of the receipt, until the receipt's amount fell to that or below. It gets
   * this back when the amount rises, and no more.
   */
  uncutCents: CentsSchema.optional(),
  /** Absent, the receipt's own state holds. */
  reimbursement: ReimbursementStateSchema.optional(),
  createdAt: TimestampSchema,
  /** When its money last moved on or back; its amount goes with the receipt. */
  userEditedAt: TimestampSchema.optional(),
  ...tombstoneField,
});
export type Allocation = z.infer<typeof AllocationSchema>;
