import { daysFrom } from '../dates/calendar-days';
import { formatDateKey } from '../dates/format-dates';
import { wallHoursInZone } from '../dates/zone-times';
import { sumCents } from '../money/sums';
import type { TimeZone } from '../places/time-zones';
import type { InvoiceDocumentLine } from '../records/assignment';
import type { PayTerms } from '../records/pay-terms';
import type { Shift } from '../records/shift';
import type { Timesheet, TimesheetLine } from '../records/timesheet';
import { billingTimeZone, shiftDayInZone } from '../shifts/hospital-days';
import { formatHours } from '../text/phrases';
import { lineWorkedHours } from '../timesheets/hours';
import { appendTo } from '../values/append-to';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import type { Id } from '../values/id';
import { presentFields } from '../values/present-fields';
import { remembered } from '../values/remembered';
import type { AssignmentWork } from './assignment-work';
import { workItems, type InvoiceWorkItem, type ItemOf } from './invoice-work';
import {
  callPayBasis,
  callPayCents,
  paidUnits,
  payOfHours,
  payOfShift,
  shiftPayBasis,
  termsOfShift,
  type PricedBy,
  type ShiftPay,
} from './pay';

// What work comes to on an invoice, line by line.

export function dayOfItem(item: PaidWork, zone: TimeZone | undefined): DateKey {
  return shiftDayInZone(item.kind === 'shift' ? item.shift : item.line, zone);
}

export function printedLines(
  work: AssignmentWork,
  items: readonly InvoiceWorkItem[],
): InvoiceDocumentLine[] {
  return items.flatMap((item) => {
    const pay = payOfWork(work, item);
    if (item.kind === 'timesheet') return timesheetLines(item, work, pay);
    return presentFields({
      date: dayOfItem(item, billingTimeZone(work.hospital)),
      description: item.shift.title,
      basis: pay.worked ? shiftPayBasis(pay.worked) : '',
      amountCents: pay.worked?.cents,
    });
  });
}

/** What the lines come to; those without a price add nothing. */
export function linesTotalCents(lines: readonly InvoiceDocumentLine[]): Cents {
  return sumCents(lines.map(({ amountCents = 0 }) => amountCents));
}

/** What a piece of work is paid beside all others of its assignment; absent without a price. */
export function itemCents(work: AssignmentWork, item: InvoiceWorkItem): Cents | undefined {
  return pricesOf(work)(item);
}

/** They are asked for at every letter that is typed as an amount. */
const pricesOf = remembered((work: AssignmentWork) =>
  remembered((item: InvoiceWorkItem) => centsOf(payOfWork(work, item))),
);

/** What is paid: a shift by its own times, or a line that the approver has signed. */
export type PaidWork = Pick<InvoiceWorkItem, 'hasMoved'> &
  ({ kind: 'shift'; shift: Shift } | { kind: 'timesheet'; line: TimesheetLine });

/** What a piece of work is paid, or what is missing to say so. */
export type WorkPay = {
  /** Absent for who was on call and never called in. */
  worked?: ShiftPay;
  /** Signed hours on call have a rate of their own, and are paid also without one for work. */
  callCents?: Cents;
};

export function centsOf({ worked, callCents }: WorkPay): Cents | undefined {
  const workedCents = worked?.cents;
  if (workedCents === undefined) return callCents;
  return workedCents + (callCents ?? 0);
}

/**
 * What a piece of work is paid beside the others of its assignment. A day rate pays a day once: of
 * several shifts that begin on one day, the first brings it, and a longer one its other days.
 */
export function payOfWork(work: AssignmentWork, item: PaidWork): WorkPay {
  const pay = payAlone(work, item);
  const { worked } = pay;
  const days = paidDays(item, work.hospital, worked);
  if (!worked || worked.lacks || days.length === 0) return pay;
  const own = days.filter((day) => {
    const [first] = workPaidFor(work, day);
    return !first || first.id === idOf(item) || item.hasMoved;
  });
  return { ...pay, worked: paidUnits(own.length, worked.rate) };
}

/** All work for which a day rate pays a day, in order: the first brings it. */
export function workPaidFor(work: AssignmentWork, day: DateKey): readonly InvoiceWorkItem[] {
  return workByDay(work).get(day) ?? [];
}

const workByDay = remembered((work: AssignmentWork) => {
  const byDay = new Map<DateKey, InvoiceWorkItem[]>();
  for (const item of workItems(work)) {
    for (const day of daysPaidFor(work, item)) appendTo(byDay, day, item);
  }
  return byDay;
});

/** The days for which a day rate pays work, whatever else is done on them. */
export function daysPaidFor(work: AssignmentWork, item: PaidWork): DateKey[] {
  return paidDays(item, work.hospital, payAlone(work, item).worked);
}

function paidDays(
  item: PaidWork,
  hospital: PricedBy['hospital'],
  pay: ShiftPay | undefined,
): DateKey[] {
  if (!pay || pay.lacks || pay.rate.unit !== 'day') return [];
  return daysFrom(dayOfItem(item, billingTimeZone(hospital)), pay.units);
}

function payAlone(work: AssignmentWork, item: PaidWork): WorkPay {
  if (item.kind === 'shift') return { worked: payOfShift(item.shift, work) };
  const { line } = item;
  const terms = termsOfShift(line, work);
  if (!terms) return isWorked(line) ? { worked: { lacks: 'rate' } } : {};
  return {
    worked: isWorked(line) ? payOfHours(paidHours(line, terms, work.hospital), terms) : undefined,
    callCents: callPayCents(line.callHours, terms),
  };
}

function idOf(item: PaidWork): Id {
  return item.kind === 'shift' ? item.shift.id : (item.line.shiftId ?? item.line.id);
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

/** The hours worked, and those on call. */
function timesheetLines(
  item: ItemOf<'timesheet'>,
  work: AssignmentWork,
  { worked, callCents }: WorkPay,
): InvoiceDocumentLine[] {
  const { assignment, hospital } = work;
  const { timesheet, line, shift } = item;
  const { callHours } = line;
  const same = {
    date: dayOfItem(item, billingTimeZone(hospital)),
    note: approvedTimesheetNote(timesheet),
  };
  const lines: InvoiceDocumentLine[] = [];
  if (worked) {
    lines.push({
      ...same,
      description: shift?.title || assignment.title,
      basis: shiftPayBasis(worked) || `${formatHours(lineWorkedHours(line))} worked`,
      amountCents: worked.cents,
    });
  }
  if (callHours > 0) {
    lines.push({
      ...same,
      description: 'On call',
      basis: callPayBasis(callHours, termsOfShift(line, work)),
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
