import { z } from 'zod';
import { CentsSchema } from '../values/cents';
import { DateKeySchema } from '../values/date-key';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';

/** Which shifts an expense report covers: an assignment's, a hospital's, or those of some days. */
export const ReportScopeSchema = z.discriminatedUnion('kind', [
  storedObject({ kind: z.literal('assignment'), assignmentId: IdSchema }),
  storedObject({ kind: z.literal('hospital'), hospitalId: IdSchema }),
  /** Both days are part of it. */
  storedObject({ kind: z.literal('range'), from: DateKeySchema, to: DateKeySchema }),
]);
export type ReportScope = z.infer<typeof ReportScopeSchema>;

/** A report that was written to a file. */
export const ReportSchema = storedObject({
  id: IdSchema,
  title: z.string(),
  scope: ReportScopeSchema,
  format: z.enum(['pdf', 'csv']),
  createdAt: TimestampSchema,
  totalCents: CentsSchema,
  receiptIds: z.array(IdSchema),
});
export type Report = z.infer<typeof ReportSchema>;
