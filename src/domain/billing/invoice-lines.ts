import { formatDateKey } from '../dates/format-dates';
import { dateInZone, wallHoursInZone } from '../dates/zone-times';
import { sumCents } from '../money/sums';
import type { TimeZone } from '../places/time-zones';
import type { Invoice, InvoiceDocumentLine } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { PayTerms } from '../records/pay-terms';
import type { Timesheet, TimesheetLine } from '../records/timesheet';
import { billingTimeZone, shiftDayInZone } from '../shifts/hospital-days';
import { formatHours } from '../text/phrases';
import { lineWorkedHours } from '../timesheets/hours';
import type { Cents } from '../values/cents';
import { presentFields } from '../values/present-fields';
import { remembered } from '../values/remembered';
import type { AssignmentWork } from './assignment-work';
import type { InvoiceWorkItem, ItemOf } from './invoice-work';
import {
  callPayCents,
  effectivePay,
  hoursPayBasis,
  hoursPayCents,
  payOfShift,
  payRateLabel,
  shiftPayBasis,
} from './pay';

// What work comes to on an invoice, line by line.

/**
 * What an invoice's work is paid: by the rate that it was written with, or else a raise would ask for
 * back pay. What that doesn't say, the terms in force do.
 */
export function invoiceTerms(
  { assignment, hospital }: AssignmentWork,
  invoice?: Pick<Invoice, 'rate'>,
): PayTerms | undefined {
  const terms = effectivePay(assignment.pay, hospital?.pay);
  return invoice?.rate ? { ...terms, ...presentFields(invoice.rate) } : terms;
}

export function printedLines(
  work: AssignmentWork,
  items: readonly InvoiceWorkItem[],
  terms = invoiceTerms(work),
): InvoiceDocumentLine[] {
  const { assignment, hospital } = work;
  const priced = terms?.rateCents ? terms : undefined;
  const zone = billingTimeZone(hospital);
  return items.flatMap((item) =>
    item.kind === 'shift'
      ? [shiftLine(item, hospital, priced)]
      : timesheetLines(item, assignment.title, priced, zone),
  );
}

/** What the lines come to; those without a price add nothing. */
export function linesTotalCents(lines: readonly InvoiceDocumentLine[]): Cents {
  return sumCents(lines.map(({ amountCents = 0 }) => amountCents));
}

/** What pieces of work come to: the sum of their lines as printed, for the payer adds them up. */
export function workCents(
  work: AssignmentWork,
  items: readonly InvoiceWorkItem[],
  terms = invoiceTerms(work),
): Cents {
  const rate = [terms?.rateCents, terms?.unit, terms?.callRateCents].join(' ');
  return sumCents(
    items.map((item) => {
      const prices = pricesOf(item);
      const cents = prices.get(rate) ?? linesTotalCents(printedLines(work, [item], terms));
      prices.set(rate, cents);
      return cents;
    }),
  );
}

/** By rate. They are asked for at every letter that is typed as an amount. */
const pricesOf = remembered((_item: InvoiceWorkItem) => new Map<string, Cents>());

function shiftLine(
  { shift }: ItemOf<'shift'>,
  hospital: Hospital | undefined,
  terms: PayTerms | undefined,
): InvoiceDocumentLine {
  const zone = billingTimeZone(hospital);
  return presentFields({
    date: shiftDayInZone(shift, zone),
    description: shift.title,
    basis: terms ? shiftPayBasis(shift, terms, zone) : '',
    amountCents: payOfShift(shift, { assignment: { pay: terms }, hospital }).cents,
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
