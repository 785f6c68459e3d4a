import { hoursBetween } from '../dates/local-dates';
import type { TimesheetLine } from '../records/timesheet';
import { roundToHundredth } from '../values/rounding';

/** The hours worked on a line, to the hundredth; none while it isn't known when it was worked. */
export function lineWorkedHours({
  start,
  end,
  breakMinutes,
  timesMissing,
}: Pick<TimesheetLine, 'start' | 'end' | 'breakMinutes' | 'timesMissing'>): number {
  if (timesMissing) return 0;
  return roundToHundredth(Math.max(0, hoursBetween(start, end) - breakMinutes / 60));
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
    breakMinutes: sum(({ breakMinutes }) => breakMinutes),
    shifts: lines.length,
  };
}
