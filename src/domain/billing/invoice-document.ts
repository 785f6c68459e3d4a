import { daysBetween } from '../dates/calendar-days';
import { formatDateKey } from '../dates/format-dates';
import { dateInZone, wallHoursInZone } from '../dates/zone-times';
import { formatCents } from '../money/format-cents';
import { sumCents } from '../money/sums';
import type { TimeZone } from '../places/time-zones';
import type { Invoice, InvoiceDocumentLine } from '../records/assignment';
import type { BillingIdentity } from '../records/billing-identity';
import type { PayTerms } from '../records/pay-terms';
import type { PayerBillingProfile } from '../records/payer-profile';
import type { Timesheet, TimesheetLine } from '../records/timesheet';
import { billingTimeZone, shiftDayInZone } from '../shifts/hospital-days';
import { formatHours, plural } from '../text/phrases';
import { lineWorkedHours } from '../timesheets/hours';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { presentFields } from '../values/present-fields';
import type { AssignmentWork } from './assignment-work';
import type { TemplateValues } from './invoice-emails';
import { invoiceWork, type BillingDay, type InvoiceWorkItem, type ItemOf } from './invoice-work';
import {
  callPayCents,
  effectivePay,
  hoursPayBasis,
  hoursPayCents,
  payOfShift,
  payRateLabel,
  shiftPayBasis,
} from './pay';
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
  /** What deposits have paid of it. */
  receivedCents: Cents;
  balanceCents: Cents;
  /** 0 once nothing is open. */
  daysOverdue: number;
};

export type InvoiceDocumentSource = AssignmentWork & {
  invoice: Invoice;
  identity?: BillingIdentity;
  /** The payer's. */
  profile?: PayerBillingProfile;
  /** The number that the invoice has, or would get if it were sent now. */
  number?: string;
  receivedCents: Cents;
  today: DateKey;
};

export function buildInvoiceDocument(source: InvoiceDocumentSource): InvoiceDocument {
  const { assignment, hospital, invoice, profile, receivedCents, today } = source;
  const { sentOn, dueOn, amountCents: totalCents } = invoice;
  const lines = linesToSend(invoice, invoiceDocumentLines(source, invoice));
  const balanceCents = invoice.paidOn ? 0 : Math.max(0, totalCents - receivedCents);
  return presentFields({
    number: source.number ?? invoice.reference ?? '',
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
    adjustmentCents: lines.length > 0 ? totalCents - linesTotalCents(lines) : 0,
    totalCents,
    receivedCents,
    balanceCents,
    daysOverdue: balanceCents > 0 && today > dueOn ? daysBetween(dueOn, today) : 0,
  });
}

/**
 * What was sent is sent again, also when the shifts, the rate or the signed hours would come to
 * something else by now. But the payer waits for what the user has corrected since: a title or a
 * date, which changes no amount, or the rate that was missing, with which the lines come to the total.
 */
function linesToSend(
  { lines: sent, amountCents }: Invoice,
  present: InvoiceDocumentLine[],
): InvoiceDocumentLine[] {
  if (!sent) return present;
  const presentCents = linesTotalCents(present);
  const isCorrected =
    presentCents === amountCents ||
    (sent.length === present.length && presentCents === linesTotalCents(sent));
  return isCorrected ? present : sent;
}

/** The work that an invoice bills, as it is printed today. */
export function invoiceDocumentLines(
  work: AssignmentWork,
  invoice: BillingDay,
): InvoiceDocumentLine[] {
  return printedLines(work, invoiceWork(work, invoice));
}

export function printedLines(
  work: AssignmentWork,
  items: readonly InvoiceWorkItem[],
): InvoiceDocumentLine[] {
  const { assignment, hospital } = work;
  const terms = effectivePay(assignment.pay, hospital?.pay);
  const priced = terms?.rateCents ? terms : undefined;
  const zone = billingTimeZone(hospital);
  return items.flatMap((item) =>
    item.kind === 'shift'
      ? [shiftLine(item, work, priced)]
      : timesheetLines(item, assignment.title, priced, zone),
  );
}

/** What the lines come to; those without a price add nothing. */
export function linesTotalCents(lines: readonly InvoiceDocumentLine[]): Cents {
  return sumCents(lines.map(({ amountCents = 0 }) => amountCents));
}

function shiftLine(
  { shift }: ItemOf<'shift'>,
  work: AssignmentWork,
  terms: PayTerms | undefined,
): InvoiceDocumentLine {
  const zone = billingTimeZone(work.hospital);
  return presentFields({
    date: shiftDayInZone(shift, zone),
    description: shift.title,
    basis: terms ? shiftPayBasis(shift, terms, zone) : '',
    amountCents: payOfShift(shift, work).cents,
  });
}

/** The hours worked, and those on call, which have a rate of their own. */
function timesheetLines(
  { timesheet, line, shift }: ItemOf<'timesheet'>,
  title: string,
  terms: PayTerms | undefined,
  zone: TimeZone | undefined,
): InvoiceDocumentLine[] {
  const same = { date: dateInZone(line.start, zone), note: approvedTimesheetNote(timesheet) };
  const worked = lineWorkedHours(line);
  const { callHours } = line;
  const lines: InvoiceDocumentLine[] = [];
  // Who was on call and never called in has worked no shift that could be billed as one.
  if (worked > 0 || callHours === 0) {
    const hours = terms?.unit === 'day' ? lineWallHours(line, zone) : worked;
    lines.push({
      ...same,
      description: shift?.title || title,
      basis: terms ? hoursPayBasis(hours, terms) : `${formatHours(worked)} worked`,
      ...(terms && { amountCents: hoursPayCents(hours, terms) }),
    });
  }
  if (callHours > 0) {
    const rateCents = terms?.callRateCents;
    const rate = rateCents ? ` × ${payRateLabel({ rateCents, unit: 'hour' })}` : '';
    lines.push(
      presentFields({
        ...same,
        description: 'On call',
        basis: `${formatHours(callHours)} call${rate}`,
        amountCents: callPayCents(callHours, terms),
      }),
    );
  }
  return lines;
}

/** Days are paid by the clock on the wall: a night in which the clocks go back is no longer. */
function lineWallHours({ start, end, breakMinutes }: TimesheetLine, zone?: TimeZone): number {
  const wallHours = wallHoursInZone(Date.parse(start), Date.parse(end), zone);
  // In whole minutes: a trace of a fraction beyond 24 hours would cost another day.
  return Math.round(wallHours * 60 - breakMinutes) / 60;
}

export function approvedTimesheetNote({ periodStart }: Timesheet): string {
  return `Per approved timesheet (week of ${formatDateKey(periodStart)})`;
}

export function invoiceDocumentTitle({ number, payer }: InvoiceDocument): string {
  return `Invoice ${number} – ${payer}`.replace(/\s+/g, ' ');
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
