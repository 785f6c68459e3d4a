import { z } from 'zod';
import { CentsSchema } from '../values/cents';
import { DateKeySchema } from '../values/date-key';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import { partTimesField, tombstoneField } from './tracked';

/** The part of a deposit that pays one invoice. */
export const DepositApplicationSchema = storedObject({
  assignmentId: IdSchema,
  invoiceId: IdSchema,
  amountCents: CentsSchema,
});
export type DepositApplication = z.infer<typeof DepositApplicationSchema>;

/** Money that came in on an imported bank statement and may pay the user's invoices. */
export const DepositSchema = storedObject({
  /** Made from the statement line, so that importing it again gives the same id. */
  id: IdSchema,
  date: DateKeySchema,
  description: z.string(),
  amountCents: CentsSchema,
  importedAt: TimestampSchema,
  /** When the user confirmed which invoices it paid; set once, with the applications. */
  matchedAt: TimestampSchema.optional(),
  applications: z.array(DepositApplicationSchema).optional(),
  /** Present while the deposit is marked as not income. */
  dismissedAt: TimestampSchema.optional(),
  userEditedAt: TimestampSchema.optional(),
  ...partTimesField,
  ...tombstoneField,
});
export type Deposit = z.infer<typeof DepositSchema>;
