import { daysBetween } from '../dates/calendar-days';
import { formatDateBeside, formatDateKey } from '../dates/format-dates';
import { dateInZone } from '../dates/zone-times';
import { formatCents } from '../money/format-cents';
import type { Invoice, InvoiceDocumentLine } from '../records/assignment';
import type { BillingIdentity } from '../records/billing-identity';
import type { InvoiceContact } from '../records/invoice-contact';
import type { PayerBillingProfile } from '../records/payer-profile';
import { billingTimeZone } from '../shifts/hospital-days';
import { joinAnd, plural } from '../text/phrases';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { presentFields } from '../values/present-fields';
import type { AssignmentWork } from './assignment-work';
import { copyToReplace, type ReplacedCopy, type TemplateValues } from './invoice-emails';
import { addedCentsOf, billingOf, type AskingInvoice } from './invoice-ledger';
import { linesTotalCents, printedLines } from './invoice-lines';
import { invoiceDaysOverdue, invoiceMoney } from './invoices';
import { payerLabel } from './payers';

/** An invoice as its payer reads it. */
export type InvoiceDocument = {
  /** Empty until the invoice has one. */
  number: string;
  issuedOn: DateKey;
  dueOn: DateKey;
  netDays: number;
  from?: BillingIdentity;
  payer: string;
  billingEmail?: string;
  billingAddress?: string;
  /** The assignment's title. */
  assignment: string;
  /** The hospital and its place. */
  facility: string;
  lines: InvoiceDocumentLine[];
  /** By how much the total differs from the sum of the lines. */
  adjustmentCents: Cents;
  totalCents: Cents;
  /** What came in for it, by deposits or by the user's own word. */
  receivedCents: Cents;
  balanceCents: Cents;
  /** 0 once nothing is open. */
  daysOverdue: number;
  /** A copy that went out before the invoice was corrected. */
  replaces?: ReplacedCopy;
};

export type InvoiceDocumentSource = AssignmentWork & {
  invoice: Invoice;
  identity?: BillingIdentity;
  /** The payer's. */
  profile?: PayerBillingProfile;
  /** The number that the invoice has, or would get if it were sent now. */
  number?: string;
  /** By deposits alone. */
  receivedCents: Cents;
  /** What was sent so far. */
  contacts?: readonly InvoiceContact[];
  today: DateKey;
};

export function buildInvoiceDocument(source: InvoiceDocumentSource): InvoiceDocument {
  const { assignment, hospital, invoice, profile, today } = source;
  const { sentOn, dueOn, amountCents: totalCents } = invoice;
  const lines = linesToSend(invoice, invoiceDocumentLines(source, invoice));
  const { receivedCents, balanceCents } = invoiceMoney(invoice, source.receivedCents);
  const number = source.number ?? invoice.reference ?? '';
  return presentFields({
    number,
    issuedOn: sentOn,
    dueOn,
    netDays: daysBetween(sentOn, dueOn),
    from: source.identity,
    payer: payerLabel(assignment, hospital),
    billingEmail: profile?.billingEmail || undefined,
    billingAddress: profile?.billingAddress || undefined,
    assignment: assignment.title,
    facility: [hospital?.name, hospital?.location].filter(Boolean).join(', '),
    lines,
    adjustmentCents: adjustmentOf(totalCents, lines),
    totalCents,
    receivedCents,
    balanceCents,
    daysOverdue: invoiceDaysOverdue(invoice, today, source.receivedCents),
    replaces: copyToReplace(source.contacts ?? [], {
      id: invoice.id,
      number,
      amountCents: totalCents,
    }),
  });
}

/**
 * What was sent is sent again, also when the shifts, the rate or the signed hours would come to
 * something else by now. But the payer waits for what the user has corrected since: a title or a
 * date, which changes no amount, or the rate that was missing, with which the lines come to the total.
 */
function linesToSend(
  { lines: sent, amountCents }: Pick<Invoice, 'lines' | 'amountCents'>,
  present: InvoiceDocumentLine[],
): InvoiceDocumentLine[] {
  if (!sent) return present;
  const presentCents = linesTotalCents(present);
  const isCorrected =
    presentCents === amountCents ||
    (sent.length === present.length && presentCents === linesTotalCents(sent));
  return isCorrected ? present : sent;
}

/** What an invoice is for, as it is printed today. */
export function invoiceDocumentLines(
  work: AssignmentWork,
  invoice: AskingInvoice,
): InvoiceDocumentLine[] {
  const { listed } = billingOf(work, invoice);
  return [...printedLines(work, listed), ...addedLines(work, invoice)];
}

/**
 * An assignment's invoices before its pay changes: those that weren't sent get the lines of today, or
 * a reminder would print the new rate.
 */
export function invoicesWithLines(work: AssignmentWork): Invoice[] | undefined {
  return work.assignment.invoices?.map((invoice) => {
    if (invoice.lines) return invoice;
    const lines = invoiceDocumentLines(work, invoice);
    return linesTotalCents(lines) > 0 ? { ...invoice, lines } : invoice;
  });
}

/**
 * What the user is to know of an invoice before its payer reads it: where its amount and its work
 * don't agree, or no longer do. An adjustment that was sent goes out again without a word.
 */
export function workNote(
  work: AssignmentWork,
  invoice: AskingInvoice & Pick<Invoice, 'lines'>,
): string | undefined {
  const { amountCents, billedShifts, lines: sent } = invoice;
  if (billedShifts?.length && billingOf(work, invoice).billed.size === 0) {
    return 'None of its shifts is left';
  }
  const present = invoiceDocumentLines(work, invoice);
  const lines = linesToSend(invoice, present);
  const presentCents = linesTotalCents(present);
  const listedCents = linesTotalCents(lines);
  if (sent && linesTotalCents(sent) === listedCents) {
    // More of it is left open, for the next invoice.
    return presentCents < listedCents
      ? `It was sent with ${formatCents(listedCents)} of work, which now comes to ${formatCents(presentCents)}`
      : undefined;
  }
  const adjustmentCents = adjustmentOf(amountCents, lines);
  return adjustmentCents === 0
    ? undefined
    : `${formatCents(listedCents)} of work is listed; ${formatCents(adjustmentCents)} is printed as “Adjustment”`;
}

/** By how much the total differs from the sum of the lines. */
function adjustmentOf(totalCents: Cents, lines: readonly InvoiceDocumentLine[]): Cents {
  return lines.length > 0 ? totalCents - linesTotalCents(lines) : 0;
}

/** What an invoice asks for of shifts that others bill. */
function addedLines({ hospital }: AssignmentWork, invoice: AskingInvoice): InvoiceDocumentLine[] {
  const { sentOn, addedTo = [] } = invoice;
  const amountCents = addedCentsOf(invoice);
  if (amountCents === 0) return [];
  const zone = billingTimeZone(hospital);
  const days = [...new Set(addedTo.map(({ start }) => dateInZone(start, zone)))].sort();
  return [
    presentFields({
      date: days.length === 1 ? days[0]! : sentOn,
      description: 'Open for earlier shifts',
      basis: '',
      amountCents,
      note: days.length > 1 ? joinAnd(days.map((day) => formatDateBeside(day, sentOn))) : undefined,
    }),
  ];
}

export function invoiceDocumentTitle({ number, payer, replaces }: InvoiceDocument): string {
  return `${replaces ? 'Corrected invoice' : 'Invoice'} ${number} – ${payer}`.replace(/\s+/g, ' ');
}

export function invoiceTemplateValues(document: InvoiceDocument): TemplateValues {
  const { totalCents, balanceCents, from } = document;
  return {
    payer: document.payer,
    number: document.number,
    amount: formatCents(totalCents),
    balance: formatCents(balanceCents || totalCents),
    sentDate: formatDateKey(document.issuedOn),
    dueDate: formatDateKey(document.dueOn),
    overdue: plural(document.daysOverdue, 'day'),
    assignment: document.assignment,
    doctor: from?.business || from?.name || '',
  };
}
