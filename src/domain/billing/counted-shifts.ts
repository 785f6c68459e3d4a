import { addDays } from '../dates/calendar-days';
import { HOUR_MS } from '../dates/durations';
import type { DateRange } from '../dates/local-dates';
import type { TimeZone } from '../places/time-zones';
import type { Shift } from '../records/shift';
import { isAwaitingConfirmation, isCalledOff, isOutboundShift } from '../shifts/confirmation';
import { billingTimeZone, shiftDayInZone, startingWithin } from '../shifts/hospital-days';
import { twinOf } from '../shifts/one-job';
import { wholeDays } from '../shifts/shift-days';
import { plural } from '../text/phrases';
import { timesheetsOf } from '../timesheets/approved-lines';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import { rememberedByText } from '../values/remembered';
import { workOfAssignment, type WorkRecords } from './assignment-work';
import { settledBySigning } from './invoice-work';
import { payUnits } from './pay';
import { signedShifts, type SignedShifts } from './signed-shifts';

// Which shifts income and taxes count, and on which day: each report of a year has the same ones.

export function countedShiftsWithin(days: DateRange, records: WorkRecords): Shift[] {
  const isLeftOut = leftOutBySigning(records);
  const dayOf = (shift: Shift) => countedDay(shift, records);
  return startingWithin(days, countedShifts(records), dayOf).filter((shift) => !isLeftOut(shift));
}

type Places = Pick<WorkRecords, 'assignments' | 'hospitals'>;

/** The shifts that nothing counts until the user has answered for them. */
export type UnansweredShifts = {
  /** By the calendar. A job that stands twice is counted by its other shift. */
  calledOff: Shift[];
  /** Added automatically. */
  unconfirmed: Shift[];
  /** Their week was signed without them. */
  unsigned: Shift[];
};

export type UnansweredCounts = Record<keyof UnansweredShifts, number>;

/** Among all shifts, what tells of some of them whether they are unanswered. */
type Answers = Pick<SignedShifts, 'lines'> & {
  shifts: readonly Shift[];
  /** Whether the week of a shift was signed without it. */
  isLeftOut: (shift: Shift) => boolean;
};

export function unansweredShifts(
  some: readonly Shift[],
  { shifts, lines, isLeftOut }: Answers,
): UnansweredShifts {
  const standing = some.filter(({ id, deletedAt }) => !deletedAt && !lines.has(id));
  return {
    calledOff: standing.filter((shift) => isCalledOff(shift) && !twinOf(shift, shifts)),
    unconfirmed: standing.filter((shift) => isAwaitingConfirmation(shift) && !isCalledOff(shift)),
    unsigned: standing.filter((shift) => isOutboundShift(shift) && isLeftOut(shift)),
  };
}

export function unansweredWithin(days: DateRange, records: WorkRecords): UnansweredShifts {
  const { shifts } = records;
  const within = startingWithin(days, shifts, (shift) => countedDay(shift, records));
  const { lines } = signedOf(records);
  return unansweredShifts(within, { shifts, lines, isLeftOut: leftOutBySigning(records) });
}

export function unansweredCounts(
  { calledOff, unconfirmed, unsigned }: UnansweredShifts,
  isOf: (shift: Shift) => boolean = () => true,
): UnansweredCounts {
  return {
    calledOff: calledOff.filter(isOf).length,
    unconfirmed: unconfirmed.filter(isOf).length,
    unsigned: unsigned.filter(isOf).length,
  };
}

/** "1 shift waiting for your confirmation not included" */
export function unansweredNotes(counts: UnansweredCounts): string[] {
  const { calledOff, unconfirmed, unsigned } = counts;
  const sheets = unsigned === 1 ? 'its approved timesheet' : 'their approved timesheets';
  return [
    ...(calledOff > 0 ? [`${plural(calledOff, 'shift')} cancelled in your calendar`] : []),
    ...(unconfirmed > 0 ? [`${plural(unconfirmed, 'shift')} waiting for your confirmation`] : []),
    ...(unsigned > 0 ? [`${plural(unsigned, 'shift')} missing from ${sheets}`] : []),
  ].map((shifts) => `${shifts} not included`);
}

/** Whether the week of a shift was signed without it. */
export function leftOutBySigning(records: WorkRecords): (shift: Shift) => boolean {
  const { lines } = signedOf(records);
  const settledOf = rememberedByText((assignmentId) => {
    const work = workOfAssignment(records, assignmentId);
    return work && settledBySigning(work);
  });
  return (shift) => {
    const { id, assignmentId } = shift;
    if (assignmentId === undefined || lines.has(id)) return false;
    return settledOf(assignmentId)?.(shift) ?? false;
  };
}

/** The day on which a shift begins, by the clock of the hospital that it is billed to. */
export function countedDay(shift: Shift, places: Places): DateKey {
  return shiftDayInZone(shift, countedZone(shift, places));
}

/**
 * The days of work that a shift is: as many as it is paid for by the day. A night is one, that on
 * which it begins.
 */
export function countedDays(shift: Shift, places: Places): DateRange {
  const from = countedDay(shift, places);
  if (!isLong(shift)) return { from, to: from };
  const days = payUnits(shift, 'day', countedZone(shift, places)) ?? 1;
  return { from, to: addDays(from, days - 1) };
}

/** Those that began before a range of days and are still worked on some of them. */
export function countedShiftsReachingInto({ from }: DateRange, records: WorkRecords): Shift[] {
  // What ended days before by the date as it is written can't reach in, wherever it was worked.
  const [leastEnd, startsBefore] = [addDays(from, -2), addDays(from, 2)];
  const isLeftOut = leftOutBySigning(records);
  return countedShifts(records).filter((shift) => {
    if (shift.end < leastEnd || shift.start >= startsBefore || !isLong(shift)) return false;
    const days = countedDays(shift, records);
    return days.from < from && days.to >= from && !isLeftOut(shift);
  });
}

function countedZone(shift: Shift, { assignments, hospitals }: Places): TimeZone | undefined {
  const { hospitalId = shift.hospitalId } = findById(assignments, shift.assignmentId) ?? {};
  return billingTimeZone(findById(hospitals, hospitalId));
}

/** Whether a shift may be more than one day: in the night of the clock change a day has 23 hours. */
function isLong(shift: Shift): boolean {
  const { start, end } = shift;
  return wholeDays(shift) !== undefined || Date.parse(end) - Date.parse(start) > 23 * HOUR_MS;
}

/** For each shift that counts, a day of the year in which it does. */
export function daysOfCountedYears(records: WorkRecords): DateKey[] {
  return countedShifts(records).map((shift) =>
    isNearNewYear(shift.start) ? countedDay(shift, records) : shift.start.slice(0, 10),
  );
}

/** Only there can a day be of another year at the hospital than as it is written. */
function isNearNewYear(written: string): boolean {
  const day = written.slice(5, 10);
  return day < '01-04' || day > '12-28';
}

/** The last days of the shifts that may have begun in the year before. */
export function lastDaysOverNewYear(records: WorkRecords): DateKey[] {
  const shifts = countedShifts(records).filter(
    ({ start, end }) =>
      isNearNewYear(start) || isNearNewYear(end) || start.slice(0, 4) !== end.slice(0, 4),
  );
  return shifts.map((shift) => countedDays(shift, records).to);
}

/** Those that stand, and all that an approver has signed. */
function countedShifts(records: WorkRecords): Shift[] {
  const { lines, gone } = signedOf(records);
  const standing = records.shifts.filter(
    (shift) => !shift.deletedAt && (isOutboundShift(shift) || lines.has(shift.id)),
  );
  return [...standing, ...gone];
}

/** What was signed for assignments that are still there. */
export function signedOf({
  assignments,
  timesheets,
  shifts,
}: Omit<WorkRecords, 'hospitals'>): SignedShifts {
  return signedShifts(timesheetsOf(assignments, timesheets))(shifts);
}
