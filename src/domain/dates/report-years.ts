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

/**
 * The year on which a tax screen opens: last year until its return is due, if the screen offers it,
 * and then the current one.
 */
export function taxYearToShow(today: DateKey, offered: readonly number[]): number {
  const year = yearOf(today);
  const isBeingFiled = today <= `${year}-04-15` && offered.includes(year - 1);
  return isBeingFiled ? year - 1 : year;
}
