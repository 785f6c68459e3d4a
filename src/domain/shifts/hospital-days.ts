import { addDays } from '../dates/calendar-days';
import type { DateRange } from '../dates/local-dates';
import { clockInZone, dateInZone, startOfDateInZone } from '../dates/zone-times';
import { addressTimeZone, hospitalTimeZone } from '../places/hospital-time-zones';
import { timeZoneLabel, type TimeZone } from '../places/time-zones';
import type { Hospital } from '../records/hospital';
import type { DateKey } from '../values/date-key';
import { isSame } from '../values/is-same';
import { remembered } from '../values/remembered';
import type { Timestamp } from '../values/timestamp';
import { wholeDays, type DaySubject } from './shift-days';

// What is billed goes by the hospital's clock, wherever the phone is when it is billed. Without a
// zone these go by the phone's.

const knownTimeZone = remembered(hospitalTimeZone);

/** The zone in which work at a hospital is billed; nothing where it is unknown. */
export function billingTimeZone(
  hospital: Pick<Hospital, 'timeZone' | 'state' | 'location'> | undefined,
): TimeZone | undefined {
  return hospital && knownTimeZone(hospital);
}

/** By whose clock work begins: that of its hospital, or else of its address. */
export function workTimeZone(
  hospital: Parameters<typeof billingTimeZone>[0],
  address = '',
): TimeZone | undefined {
  return billingTimeZone(hospital) ?? addressTimeZone(address);
}

/** "Pacific time", where the clocks at the hospital show another time than the phone's. */
export function clockNameThere(at: Timestamp, zone?: TimeZone): string | undefined {
  if (zone === undefined || isSame(clockInZone(at), clockInZone(at, zone))) return undefined;
  return `${timeZoneLabel(zone)} time`;
}

/** The day on which income, timesheets and invoices count a shift: that on which it starts. */
export function shiftDayInZone(shift: DaySubject, zone?: TimeZone): DateKey {
  return wholeDays(shift)?.from ?? dateInZone(shift.start, zone);
}

/** The last day that a shift touches; one that ends at midnight doesn't touch the day after. */
export function shiftLastDayInZone(shift: DaySubject, zone?: TimeZone): DateKey {
  return wholeDays(shift)?.to ?? dateInZone(Date.parse(shift.end) - 1, zone);
}

/** When a shift begins and ends, in milliseconds; whole days go from midnight to midnight. */
export function shiftInstantsInZone(
  shift: DaySubject,
  zone?: TimeZone,
): { start: number; end: number } {
  const days = wholeDays(shift);
  if (!days) return { start: Date.parse(shift.start), end: Date.parse(shift.end) };
  return {
    start: startOfDateInZone(days.from, zone),
    end: startOfDateInZone(addDays(days.to, 1), zone),
  };
}

/**
 * Those that start on a day of the range. To ask for the days of thousands takes long, so only near
 * the ends of the range, where the zone decides, is the day asked for.
 */
export function startingWithin<Starting extends { start: string }>(
  { from, to }: DateRange,
  records: readonly Starting[],
  dayOf: (record: Starting) => DateKey,
): Starting[] {
  // No two places are more than 26 hours apart, so the date as it is written is 2 days off at most.
  const [outBefore, inFrom] = [addDays(from, -2), addDays(from, 2)];
  const [inBefore, outFrom] = [addDays(to, -1), addDays(to, 3)];
  return records.filter((record) => {
    const { start } = record;
    if (start < outBefore || start >= outFrom) return false;
    if (start >= inFrom && start < inBefore) return true;
    const day = dayOf(record);
    return day >= from && day <= to;
  });
}
