import { addDays } from '../dates/calendar-days';
import { formatDateKey } from '../dates/format-dates';
import { dateInZone, wallHoursInZone } from '../dates/zone-times';
import { sumCents } from '../money/sums';
import type { TimeZone } from '../places/time-zones';
import type { Invoice, InvoiceDocumentLine } from '../records/assignment';
import type { EarlierRate, PayRate, PayTerms } from '../records/pay-terms';
import type { Timesheet, TimesheetLine } from '../records/timesheet';
import { billingTimeZone, shiftDayInZone } from '../shifts/hospital-days';
import { formatHours } from '../text/phrases';
import { lineWorkedHours } from '../timesheets/hours';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { presentFields } from '../values/present-fields';
import { remembered } from '../values/remembered';
import type { AssignmentWork } from './assignment-work';
import type { InvoiceWorkItem, ItemOf } from './invoice-work';
import {
  callPayBasis,
  callPayCents,
  effectivePay,
  hoursPayBasis,
  hoursPayCents,
  payByTerms,
  shiftPayBasis,
  termsOn,
  type PricedBy,
  type ShiftPay,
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
  const rate = invoice?.rate;
  if (!rate || !terms) return terms;
  // What was paid before is its own, too: a raise that is dated later would else ask for back pay.
  const own = { ...effectivePay(rate, terms), earlier: rate.earlier };
  const isWhole = rate.rateCents && (rate.callRateCents !== undefined || !terms.callRateCents);
  return isWhole || !terms.earlier ? own : { ...own, earlier: earlierRates(rate, terms) };
}

/** The rates of the days on which one of the two lists changes. */
function earlierRates(rate: PayRate, terms: PayTerms): EarlierRate[] {
  const days = [rate, terms].flatMap(({ earlier = [] }) => earlier.map(({ before }) => before));
  return [...new Set(days)].sort().map((before) => {
    const day = addDays(before, -1);
    const { rateCents, unit, callRateCents } = effectivePay(
      termsOn(rate, day),
      termsOn(terms, day),
    );
    return presentFields({ before, rateCents, unit, callRateCents });
  });
}

/** Of all terms, those of the day of a piece of work; nothing when they pay for nothing. */
export function termsOfItem(
  item: InvoiceWorkItem,
  terms: PayTerms | undefined,
  hospital: PricedBy['hospital'],
): PayTerms | undefined {
  const own = terms?.earlier ? termsOn(terms, dayOfItem(item, billingTimeZone(hospital))) : terms;
  return own?.rateCents || own?.callRateCents ? own : undefined;
}

function dayOfItem(item: InvoiceWorkItem, zone: TimeZone | undefined): DateKey {
  return item.kind === 'shift'
    ? shiftDayInZone(item.shift, zone)
    : dateInZone(item.line.start, zone);
}

export function printedLines(
  work: AssignmentWork,
  items: readonly InvoiceWorkItem[],
  terms = invoiceTerms(work),
): InvoiceDocumentLine[] {
  return items.flatMap((item) => {
    const own = termsOfItem(item, terms, work.hospital);
    return item.kind === 'shift'
      ? [shiftLine(item, work.hospital, own)]
      : timesheetLines(item, work, own);
  });
}

/** What the lines come to; those without a price add nothing. */
export function linesTotalCents(lines: readonly InvoiceDocumentLine[]): Cents {
  return sumCents(lines.map(({ amountCents = 0 }) => amountCents));
}

/** What pieces of work come to: just the sum of their lines, for the payer adds them up. */
export function workCents(
  work: AssignmentWork,
  items: readonly InvoiceWorkItem[],
  terms = invoiceTerms(work),
): Cents {
  if (!terms) return 0;
  const { rateCents, unit, callRateCents, earlier } = terms;
  const rates = [rateCents, unit, callRateCents, earlier && JSON.stringify(earlier)].join(' ');
  return sumCents(
    items.map((item) => {
      const prices = pricesOf(item);
      const known = prices.get(rates);
      if (known !== undefined) return known;
      const own = termsOfItem(item, terms, work.hospital);
      const { workedCents = 0, callCents = 0 } = priceOf(item, work.hospital, own);
      prices.set(rates, workedCents + callCents);
      return workedCents + callCents;
    }),
  );
}

/** By the rates of all days. They are asked for at every letter that is typed as an amount. */
const pricesOf = remembered((_item: InvoiceWorkItem) => new Map<string, Cents>());

/** Hours on call have a rate of their own. */
type WorkPrice = { workedCents?: Cents; callCents?: Cents };

/** Makes no text, which takes a phone long: a screen asks for the price of all work. */
function priceOf(
  item: InvoiceWorkItem,
  hospital: PricedBy['hospital'],
  terms: PayTerms | undefined,
): WorkPrice {
  if (item.kind === 'shift') {
    return { workedCents: payByTerms(item.shift, terms, billingTimeZone(hospital)).cents };
  }
  return terms ? priceOfLine(item.line, hospital, terms) : {};
}

/**
 * What a signed line is paid, with its hours on call, or what is missing to say so. Those on call are
 * paid also where the rate for work is missing.
 */
export function payOfLine(
  line: TimesheetLine,
  { assignment, hospital }: PricedBy,
): { cents?: Cents; lacks?: ShiftPay['lacks'] } {
  const inForce = assignment && effectivePay(assignment.pay, hospital?.pay);
  if (!inForce) return { lacks: assignment ? 'rate' : 'assignment' };
  const zone = billingTimeZone(hospital);
  const terms = inForce.earlier ? termsOn(inForce, dateInZone(line.start, zone)) : inForce;
  const { workedCents, callCents } = priceOfLine(line, hospital, terms);
  const cents =
    workedCents === undefined && callCents === undefined
      ? undefined
      : (workedCents ?? 0) + (callCents ?? 0);
  const lacksRate = cents === undefined || (isWorked(line) && workedCents === undefined);
  return { cents, lacks: lacksRate ? 'rate' : undefined };
}

function priceOfLine(
  line: TimesheetLine,
  hospital: PricedBy['hospital'],
  terms: PayTerms,
): WorkPrice {
  const workedCents = hoursPayCents(paidHours(line, terms, hospital), terms);
  return {
    workedCents: isWorked(line) && terms.rateCents ? workedCents : undefined,
    callCents: callPayCents(line.callHours, terms),
  };
}

/** Who was on call and never called in has worked no shift that could be billed as one. */
function isWorked(line: TimesheetLine): boolean {
  return lineWorkedHours(line) > 0 || line.callHours === 0;
}

function paidHours(
  line: TimesheetLine,
  { unit }: PayTerms,
  hospital: PricedBy['hospital'],
): number {
  return unit === 'day' ? lineWallHours(line, billingTimeZone(hospital)) : lineWorkedHours(line);
}

function shiftLine(
  item: ItemOf<'shift'>,
  hospital: PricedBy['hospital'],
  terms: PayTerms | undefined,
): InvoiceDocumentLine {
  const zone = billingTimeZone(hospital);
  const hasRate = payByTerms(item.shift, terms, zone).lacks !== 'rate';
  return presentFields({
    date: dayOfItem(item, zone),
    description: item.shift.title,
    basis: terms && hasRate ? shiftPayBasis(item.shift, terms, zone) : '',
    amountCents: priceOf(item, hospital, terms).workedCents,
  });
}

/** The hours worked, and those on call. */
function timesheetLines(
  item: ItemOf<'timesheet'>,
  { assignment, hospital }: AssignmentWork,
  terms: PayTerms | undefined,
): InvoiceDocumentLine[] {
  const { timesheet, line, shift } = item;
  const { callHours } = line;
  const { workedCents, callCents } = priceOf(item, hospital, terms);
  const same = {
    date: dayOfItem(item, billingTimeZone(hospital)),
    note: approvedTimesheetNote(timesheet),
  };
  const lines: InvoiceDocumentLine[] = [];
  if (isWorked(line)) {
    lines.push({
      ...same,
      description: shift?.title || assignment.title,
      basis: terms?.rateCents
        ? hoursPayBasis(paidHours(line, terms, hospital), terms)
        : `${formatHours(lineWorkedHours(line))} worked`,
      amountCents: workedCents,
    });
  }
  if (callHours > 0) {
    lines.push({
      ...same,
      description: 'On call',
      basis: callPayBasis(callHours, terms),
      amountCents: callCents,
    });
  }
  return lines.map(presentFields);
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
