import type { AssignmentWork } from '../billing/assignment-work';
import {
  effectivePay,
  payUnits,
  shiftPayBasis,
  type PaidSubject,
  type ShiftPay,
} from '../billing/pay';
import { hoursBetween } from '../dates/local-dates';
import type { TimeZone } from '../places/time-zones';
import type { CalendarProviderId } from '../records/calendar-event';
import type { Shift } from '../records/shift';
import type { Trip } from '../records/trip';
import { mileageTotals, type MileageTotals } from '../tax/mileage';
import { compareText } from '../text/compare-text';
import type { Cents } from '../values/cents';
import type { Id } from '../values/id';
import { billingTimeZone } from './hospital-days';
import { SINGLE_DAY_MAX_HOURS, type DaySubject } from './shift-days';

// What the screen of one shift says about it.

/** Where a shift came from. */
export type ShiftProvenance =
  | { kind: 'manual' }
  | { kind: 'calendar'; provider: CalendarProviderId; calendarName?: string };

export function shiftProvenance(
  { source, calendarId }: Pick<Shift, 'source' | 'calendarId'>,
  calendars: readonly { id: string; name: string }[],
): ShiftProvenance {
  if (source === 'manual') return { kind: 'manual' };
  const calendarName = calendars.find(({ id }) => id === calendarId)?.name.trim();
  return { kind: 'calendar', provider: source, ...(calendarName && { calendarName }) };
}

/** What a shift is expected to pay, or what is missing to tell. */
export type ShiftPayEstimate =
  | ({ kind: 'priced'; cents: Cents; basis: string } & PaidBy)
  | { kind: 'unpriced'; assignmentId: Id }
  /** It is paid by the hour, and all that is known of it is its days. */
  | ({ kind: 'no_hours'; days?: number } & PaidBy)
  | { kind: 'unassigned' };

type PaidBy = {
  /** It is on call, and paid as work for want of a rate for that, which may have come only later. */
  callAsWork?: 'no_rate' | 'rate_since';
  /** Its approver has signed other times than its own. */
  signedOtherwise?: true;
};

export function payEstimate(
  shift: PaidSubject,
  pay: ShiftPay | undefined,
  { assignment, hospital }: Partial<AssignmentWork> = {},
): ShiftPayEstimate {
  if (!pay || !assignment) return { kind: 'unassigned' };
  if (!('rate' in pay)) return { kind: 'unpriced', assignmentId: assignment.id };
  // Nothing is paid for call on a day that other work brings.
  const isAsWork = shift.type === 'call' && !pay.rate.onCall && pay.cents !== 0;
  const present = effectivePay(assignment.pay, hospital?.pay);
  const callAsWork = present?.callRateCents ? 'rate_since' : 'no_rate';
  const paidBy: PaidBy = isAsWork ? { callAsWork } : {};
  // Who is on call at home for a weekend is so all the time.
  const days = pay.rate.onCall ? undefined : daysCovered(shift, billingTimeZone(hospital));
  if (pay.lacks) return { kind: 'no_hours', days, ...paidBy };
  const isForDays = days && pay.rate.unit === 'shift';
  const forDays = isForDays ? `, for ${days === 2 ? 'both' : `all ${days}`} days` : '';
  return { kind: 'priced', cents: pay.cents, basis: shiftPayBasis(pay) + forDays, ...paidBy };
}

/**
 * How many days a long shift covers; nothing for a night or a day. It may be several shifts that stand
 * in one entry of a calendar, which its pay tells the user, but not the payer.
 */
function daysCovered(shift: DaySubject, zone?: TimeZone): number | undefined {
  const isOne = hoursBetween(shift.start, shift.end) <= SINGLE_DAY_MAX_HOURS;
  return isOne ? undefined : payUnits(shift, 'day', zone);
}

export function shiftHours({ start, end }: Pick<Shift, 'start' | 'end'>): number {
  return Math.max(0, hoursBetween(start, end));
}

/** The drives logged for a shift, in order, with what they come to. */
export function shiftMileage(
  trips: readonly Trip[],
  shiftId: Id,
): { trips: Trip[]; totals: MileageTotals } {
  const own = trips
    .filter((trip) => trip.shiftId === shiftId && !trip.deletedAt)
    .sort((a, b) => compareText(a.date, b.date) || compareText(a.id, b.id));
  return { trips: own, totals: mileageTotals(own) };
}
