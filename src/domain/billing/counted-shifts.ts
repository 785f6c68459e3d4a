import { HOUR_MS } from '../dates/durations';
import type { DateRange } from '../dates/local-dates';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import { outboundShifts } from '../shifts/confirmation';
import { billingTimeZone, shiftDayInZone, startingWithin } from '../shifts/hospital-days';
import { wholeDays } from '../shifts/shift-days';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';

// Which shifts income and taxes count, and on which day: each report of a year has the same ones.

export type ShiftRecords = {
  shifts: readonly Shift[];
  assignments: readonly Assignment[];
  hospitals: readonly Hospital[];
};

export function countedShiftsWithin(days: DateRange, records: ShiftRecords): Shift[] {
  return startingWithin(days, countedShifts(records), (shift) => countedDay(shift, records));
}

/** The day on which a shift begins, by the clock of the hospital that it is billed to. */
export function countedDay(
  shift: Shift,
  { assignments, hospitals }: Pick<ShiftRecords, 'assignments' | 'hospitals'>,
): DateKey {
  const { hospitalId = shift.hospitalId } = findById(assignments, shift.assignmentId) ?? {};
  return shiftDayInZone(shift, billingTimeZone(findById(hospitals, hospitalId)));
}

/** The hours of all of them, added up without rounding any. Whole days have none. */
export function workedHours(shifts: readonly Shift[]): number {
  const worked = shifts
    .filter((shift) => !wholeDays(shift))
    .map(({ start, end }) => Math.max(0, Date.parse(end) - Date.parse(start)));
  return worked.reduce((sum, each) => sum + each, 0) / HOUR_MS;
}

/** For each shift that counts, a day of the year in which it does. */
export function daysOfCountedYears(records: ShiftRecords): DateKey[] {
  return countedShifts(records).map((shift) => {
    // As it is written, a day can be of another year than at the hospital only around New Year.
    const written = shift.start.slice(5, 10);
    const isNearNewYear = written < '01-04' || written > '12-28';
    return isNearNewYear ? countedDay(shift, records) : shift.start.slice(0, 10);
  });
}

function countedShifts({ shifts }: Pick<ShiftRecords, 'shifts'>): Shift[] {
  return outboundShifts(shifts).filter(({ deletedAt }) => !deletedAt);
}
