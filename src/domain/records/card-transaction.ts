import { z } from 'zod';
import { CentsSchema } from '../values/cents';
import { DateKeySchema } from '../values/date-key';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import { partTimesField, tombstoneField } from './tracked';

/** One charge of an imported card or bank statement. */
export const CardTransactionSchema = storedObject({
  /** Made from the line's content, so that importing a statement twice adds nothing. */
  id: IdSchema,
  date: DateKeySchema,
  description: z.string(),
  /** Above zero: money coming in is a deposit. */
  amountCents: CentsSchema,
  importedAt: TimestampSchema,
  /** When the user said that it needs no receipt. */
  ignoredAt: TimestampSchema.optional(),
  receiptId: IdSchema.optional(),
  userEditedAt: TimestampSchema.optional(),
  ...partTimesField,
  ...tombstoneField,
});
export type CardTransaction = z.infer<typeof CardTransactionSchema>;
