import type { DateKey } from '../values/date-key';
import { isWithin, yearOf } from './calendar-days';
import { yearPeriod } from './periods';

/** The years that a report offers: those of the dates and the current one, newest first. */
export function activityYears(dates: readonly DateKey[], currentYear: number): number[] {
  const years = new Set([currentYear]);
  // Most of many thousand records are of the same year as the one before them, and a comparison
  // costs a phone far less than cutting a year out of a text.
  let known = yearPeriod(currentYear);
  for (const date of dates) {
    if (isWithin(date, known.from, known.to)) continue;
    known = yearPeriod(yearOf(date));
    years.add(yearOf(date));
  }
  return [...years].sort((a, b) => b - a);
}
