import { hoursBetween } from '../dates/local-dates';
import type { TimesheetLine } from '../records/timesheet';
import { remembered } from '../values/remembered';
import { roundToHundredth } from '../values/rounding';

type LineTimes = Pick<TimesheetLine, 'start' | 'end' | 'breakMinutes' | 'timesMissing'>;

/**
 * The hours worked on a line, to the hundredth; none while it isn't known when it was worked.
 * Remembered, since its price, its basis and each sum ask for them.
 */
export const lineWorkedHours = remembered(
  ({ start, end, breakMinutes, timesMissing }: LineTimes): number => {
    if (timesMissing) return 0;
    return roundToHundredth(Math.max(0, hoursBetween(start, end) - breakMinutes / 60));
  },
);

/** What wasn't worked of a shift on call, in the fields of its line. */
export function callFields(
  { start, end }: Pick<TimesheetLine, 'start' | 'end'>,
  workedHours: number,
): Pick<TimesheetLine, 'breakMinutes' | 'callHours' | 'onCall'> {
  const breakMinutes = Math.max(0, Math.round((hoursBetween(start, end) - workedHours) * 60));
  return { breakMinutes, callHours: roundToHundredth(breakMinutes / 60), onCall: true };
}

/** The breaks of a line; who was on call had none. */
export function lineBreakMinutes({
  breakMinutes,
  onCall,
}: Pick<TimesheetLine, 'breakMinutes' | 'onCall'>): number {
  return onCall ? 0 : breakMinutes;
}

export type TimesheetTotals = {
  workedHours: number;
  callHours: number;
  breakMinutes: number;
  /** The number of lines. */
  shifts: number;
};

/** The sums of lines as they are printed, so that who adds them up gets the same. */
export function timesheetTotals(lines: readonly TimesheetLine[]): TimesheetTotals {
  const sum = (valueOf: (line: TimesheetLine) => number) =>
    roundToHundredth(lines.reduce((total, line) => total + valueOf(line), 0));
  return {
    workedHours: sum(lineWorkedHours),
    callHours: sum(({ callHours }) => callHours),
    breakMinutes: sum(lineBreakMinutes),
    shifts: lines.length,
  };
}
