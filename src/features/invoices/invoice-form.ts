import { z } from 'zod';
import { invoiceDueOn } from '@/domain/billing/invoices';
import type { Invoice } from '@/domain/records/assignment';
import { CentsSchema, type Cents } from '@/domain/values/cents';
import { DateKeySchema, type DateKey } from '@/domain/values/date-key';
import { IdSchema } from '@/domain/values/id';
import { optionalText, requiredValue } from '@/ui/forms/schema-fields';

const NO_AMOUNT = 'Enter the invoice amount to save.';

export const invoiceFormSchema = z
  .object({
    amountCents: requiredValue(
      CentsSchema.refine((cents) => cents > 0, NO_AMOUNT),
      NO_AMOUNT,
    ),
    reference: optionalText,
    sentOn: DateKeySchema,
    dueOn: DateKeySchema,
    paid: z.boolean(),
    paidOn: DateKeySchema,
    /** Null for the whole amount. */
    receivedCents: CentsSchema.nullable(),
    /** What matched deposits paid, which no field changes. */
    depositedCents: CentsSchema,
    /** The shifts that it bills; null while the user leaves them to the app. */
    ticked: z.array(IdSchema).nullable(),
  })
  .refine(({ sentOn, dueOn }) => dueOn >= sentOn, {
    path: ['dueOn'],
    message: 'Due date must be on or after the sent date.',
  })
  .refine(({ paid, receivedCents }) => !paid || (receivedCents ?? 0) >= 0, {
    path: ['receivedCents'],
    message: 'Enter the amount received to save.',
  })
  .refine(
    ({ paid, receivedCents, depositedCents }) =>
      !paid || receivedCents === null || receivedCents < 0 || receivedCents >= depositedCents,
    {
      path: ['receivedCents'],
      message:
        'Matched deposits paid more. To enter less, undo the match and mark the deposit “Not income”.',
    },
  )
  .transform(({ paid, paidOn, receivedCents, depositedCents: _deposited, ...invoice }) => {
    const isOtherAmount = receivedCents !== null && receivedCents !== invoice.amountCents;
    return {
      ...invoice,
      paidOn: paid ? paidOn : undefined,
      paidCents: paid && isOtherAmount ? receivedCents : undefined,
    };
  });
export type InvoiceForm = z.input<typeof invoiceFormSchema>;

type InvoiceFormContext = {
  today: DateKey;
  /** The day that is proposed once the user says that an open invoice is paid. */
  paidOn?: DateKey;
  /** What a new invoice starts from. */
  netDays?: number;
  suggestedCents?: Cents;
  /** What deposits paid of a stored one. */
  depositedCents?: Cents;
};

export function invoiceFormDefaults(
  invoice: Invoice | undefined,
  { today, paidOn = today, netDays, suggestedCents, depositedCents = 0 }: InvoiceFormContext,
): InvoiceForm {
  return {
    amountCents: (invoice ? invoice.amountCents : suggestedCents) || null,
    reference: invoice?.reference ?? '',
    sentOn: invoice?.sentOn ?? today,
    dueOn: invoice?.dueOn ?? invoiceDueOn(today, netDays),
    paid: invoice?.paidOn !== undefined,
    paidOn: invoice?.paidOn ?? paidOn,
    receivedCents: invoice ? receivedOf(invoice, depositedCents) : null,
    depositedCents,
    ticked: null,
  };
}

/**
 * What came in, where that is known. When the amount of an invoice is corrected that deposits paid,
 * no more has come in than before.
 */
function receivedOf({ paidOn, paidCents, amountCents }: Invoice, depositedCents: Cents) {
  // An invoice that was written off is paid with 0, which is not the whole amount.
  if (paidCents !== undefined) return Math.max(paidCents, depositedCents);
  return paidOn && depositedCents >= amountCents ? depositedCents : null;
}
