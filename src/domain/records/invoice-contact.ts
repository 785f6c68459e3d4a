import { z } from 'zod';
import { CentsSchema } from '../values/cents';
import { DateKeySchema } from '../values/date-key';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import { tombstoneField } from './tracked';

/** What was sent for an invoice. */
export const InvoiceContactKindSchema = z.enum(['invoice', 'reminder']);
export type InvoiceContactKind = z.infer<typeof InvoiceContactKindSchema>;

/** One entry of the log of invoices and reminders sent. */
export const InvoiceContactSchema = storedObject({
  id: IdSchema,
  invoiceId: IdSchema,
  kind: InvoiceContactKindSchema,
  at: TimestampSchema,
  /** The recipient as typed. */
  to: z.string().trim().optional(),
  subject: z.string(),
  // What the PDF said that went out; absent when none did.
  number: z.string().optional(),
  amountCents: CentsSchema.optional(),
  issuedOn: DateKeySchema.optional(),
  ...tombstoneField,
});
export type InvoiceContact = z.infer<typeof InvoiceContactSchema>;
