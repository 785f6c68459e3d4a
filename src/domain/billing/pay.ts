import { addDays, dayCount } from '../dates/calendar-days';
import { hoursBetween } from '../dates/local-dates';
import { wallHoursInZone } from '../dates/zone-times';
import { formatCents } from '../money/format-cents';
import type { TimeZone } from '../places/time-zones';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { DefaultPayTerms, EarlierRate, PayTerms, PayUnit } from '../records/pay-terms';
import type { Shift } from '../records/shift';
import { billingTimeZone, shiftDayInZone } from '../shifts/hospital-days';
import { wholeDays, type DaySubject } from '../shifts/shift-days';
import { formatHours, plural } from '../text/phrases';
import { timesCents, type Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import { isSame } from '../values/is-same';
import { presentFields } from '../values/present-fields';

// `payOfShift` prices a shift alone; beside the others of its assignment, `payOfWork` does. Work
// without a rate has no price; it is never priced at nothing, so a rate of 0 counts as missing. A shift
// of whole days has no price by the hour either: its midnights say nothing about how long was worked.

/** The unit as written after a rate. */
export const PAY_UNIT_ABBREVIATIONS: Readonly<Record<PayUnit, string>> = {
  hour: 'hr',
  shift: 'shift',
  day: 'day',
};

type Rate = Pick<PayTerms, 'rateCents' | 'unit'> & {
  /** It is for being on call, and not for work. */
  onCall?: true;
};

type RatePart = Exclude<keyof EarlierRate, 'before'>;
export type Rates = { [Part in RatePart]: DefaultPayTerms[Part] };

/**
 * The parts of a rate, as terms or their form hold them. Raises keep, compare and replace what stands
 * here, so the type asks for each new part.
 */
export function ratesOf<Terms extends { [Part in RatePart]?: unknown }>({
  rateCents,
  unit,
  callRateCents,
}: Terms): { [Part in RatePart]: Terms[Part] } {
  return { rateCents, unit, callRateCents };
}

/** What tells how a shift is paid. */
export type PaidSubject = DaySubject & Pick<Shift, 'type'>;

/** Who is on call at home is paid for that, where the terms say what it brings. */
export function isPaidAsCall(
  { type }: Pick<Shift, 'type'>,
  terms: Pick<PayTerms, 'callRateCents'> | undefined,
): boolean {
  return type === 'call' && Boolean(terms?.callRateCents);
}

function rateOfShift(shift: Pick<Shift, 'type'>, terms: DefaultPayTerms): Rate {
  return isPaidAsCall(shift, terms) ? callRate(terms) : terms;
}

function callRate({ callRateCents = 0 }: DefaultPayTerms): Rate {
  return { rateCents: callRateCents, unit: 'hour', onCall: true };
}

/** Calendars may end what has no end in the year 9998, and each paid day is looked at on its own. */
const MOST_DAYS = 366;

/** What work of one length counts as; a day is each started 24 hours. */
export function payUnitsForHours(hours: number, unit: PayUnit): number {
  if (unit === 'shift') return 1;
  const worked = Math.min(Math.max(0, hours), 24 * MOST_DAYS);
  return unit === 'hour' ? worked : Math.max(1, Math.ceil(worked / 24));
}

/**
 * What a shift counts as; nothing when it is paid by the hour and has none. Days go by the clock on
 * the wall, that of the hospital where its zone is given: a 24-hour shift in the night in which the
 * clocks go back lasts 25 hours and is still one day.
 */
export function payUnits(shift: DaySubject, unit: PayUnit, zone?: TimeZone): number | undefined {
  if (unit === 'shift') return 1;
  const days = wholeDays(shift);
  if (days) {
    return unit === 'day' ? Math.min(dayCount(days.from, days.to), MOST_DAYS) : undefined;
  }
  const { start, end } = shift;
  const hours =
    unit === 'hour'
      ? hoursBetween(start, end)
      : wallHoursInZone(Date.parse(start), Date.parse(end), zone);
  return payUnitsForHours(hours, unit);
}

/** What a number of signed hours is paid. */
export function payOfHours(hours: number, terms: DefaultPayTerms): ShiftPay {
  if (!terms.rateCents) return { lacks: 'rate' };
  return paidUnits(payUnitsForHours(hours, terms.unit), terms);
}

export function paidUnits(units: number, rate: Rate): ShiftPay & { lacks?: undefined } {
  return { cents: timesCents(rate.rateCents, units), units, rate };
}

/** The pay for hours on call; nothing when they have no rate of their own. */
export function callPayCents(hours: number, terms?: DefaultPayTerms): Cents | undefined {
  return terms?.callRateCents ? timesCents(terms.callRateCents, Math.max(0, hours)) : undefined;
}

/** "$150.00/hr" */
export function payRateLabel({ rateCents, unit }: Rate): string {
  return `${formatCents(rateCents)}/${PAY_UNIT_ABBREVIATIONS[unit]}`;
}

/** "$50.00/hr" */
export function callRateLabel(terms: DefaultPayTerms): string {
  return payRateLabel(callRate(terms));
}

/** "12.5 h × $150.00/hr"; the rate alone for a shift that has no price by it. */
export function shiftPayBasis(pay: ShiftPay): string {
  if (pay.lacks === 'hours') return payRateLabel(pay.rate);
  return pay.lacks ? '' : payBasis(pay.units, pay.rate);
}

/** "21 h on call × $50.00/hr", or the hours alone where those have no rate. */
export function callPayBasis(hours: number, terms?: DefaultPayTerms): string {
  return terms?.callRateCents ? payBasis(hours, callRate(terms)) : hoursOnCall(hours);
}

function payBasis(units: number, { unit, onCall, ...rate }: Rate): string {
  const hours = onCall ? hoursOnCall(units) : formatHours(units);
  const count = unit === 'hour' ? hours : plural(units, unit);
  return `${count} × ${payRateLabel({ ...rate, unit })}`;
}

/** "24 h on call" */
export function hoursOnCall(hours: number): string {
  return `${formatHours(hours)} on call`;
}

/** The terms in force: the assignment's own, and the hospital's where those say nothing. */
export function effectivePay(own: PayTerms, hospital?: DefaultPayTerms): PayTerms;
export function effectivePay(own?: PayTerms, hospital?: DefaultPayTerms): PayTerms | undefined;
export function effectivePay(own?: PayTerms, hospital?: DefaultPayTerms): PayTerms | undefined {
  if (!hospital) return own;
  // A rate means nothing without its unit, so the two come from one place.
  const { rateCents, unit } = own?.rateCents ? own : hospital;
  return { ...hospital, ...(own && presentFields(own)), rateCents, unit };
}

/** The terms by which the work of a day is paid: a raise changes nothing about the work before it. */
export function termsOn(terms: PayTerms, day: DateKey): PayTerms {
  const then = terms.earlier?.find(({ before }) => day < before);
  return then ? { ...terms, ...ratesOf(then) } : terms;
}

/** What was paid until a day from which on terms get another rate. */
export function ratesUntil(day: DateKey, terms: PayTerms): EarlierRate[] {
  const sooner = terms.earlier?.filter(({ before }) => before < day) ?? [];
  const last = ratesOf(termsOn(terms, addDays(day, -1)));
  return [...sooner, presentFields({ before: day, ...last })];
}

/** Whether terms pay anything. */
export function hasRate(terms: DefaultPayTerms | undefined): boolean {
  return !isSameRate(terms, undefined);
}

/** Whether both pay the same, for work and for hours on call. */
export function isSameRate(
  a: DefaultPayTerms | undefined,
  b: DefaultPayTerms | undefined,
): boolean {
  return isSame(ratesThatPay(a), ratesThatPay(b));
}

/** A rate of 0 is none, and without a rate for work its unit says nothing. */
function ratesThatPay(terms: DefaultPayTerms | undefined): Partial<Rates> {
  if (!terms) return {};
  const { unit, ...amounts } = ratesOf(terms);
  const paying = Object.entries(amounts).filter(([, cents]) => cents);
  return { ...Object.fromEntries(paying), unit: amounts.rateCents ? unit : undefined };
}

/** What a shift is priced by. */
export type PricedBy = {
  assignment?: Pick<Assignment, 'pay'>;
  /** The assignment's: where else a shift was worked changes nothing about its pay. */
  hospital?: Pick<Hospital, 'pay' | 'timeZone' | 'state' | 'location'>;
};

/** What a shift is paid, with the terms in force, or what is missing to say so. */
export type ShiftPay =
  | { cents: Cents; units: number; rate: Rate; lacks?: undefined }
  | { cents?: undefined; lacks: 'assignment' | 'rate' }
  | { cents?: undefined; lacks: 'hours'; rate: Rate };

/** The terms by which a shift, or a signed line, is paid: those of its day. */
export function termsOfShift(
  shift: DaySubject,
  { assignment, hospital }: PricedBy,
): PayTerms | undefined {
  const inForce = assignment && effectivePay(assignment.pay, hospital?.pay);
  // For thousands of shifts, their days take longer to tell than all the rest.
  return inForce?.earlier
    ? termsOn(inForce, shiftDayInZone(shift, billingTimeZone(hospital)))
    : inForce;
}

export function payOfShift(shift: PaidSubject, by: PricedBy): ShiftPay {
  if (!by.assignment) return { lacks: 'assignment' };
  const terms = termsOfShift(shift, by);
  const rate = terms && rateOfShift(shift, terms);
  if (!rate?.rateCents) return { lacks: 'rate' };
  const units = payUnits(shift, rate.unit, billingTimeZone(by.hospital));
  return units === undefined ? { lacks: 'hours', rate } : paidUnits(units, rate);
}

/** What a stored shift is priced by. */
export function pricedBy(
  { assignmentId }: Pick<Shift, 'assignmentId'>,
  assignments: readonly Assignment[],
  hospitals: readonly Hospital[],
): { assignment?: Assignment; hospital?: Hospital } {
  const assignment = findById(assignments, assignmentId);
  return { assignment, hospital: findById(hospitals, assignment?.hospitalId) };
}
