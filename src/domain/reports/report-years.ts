import type { DateKey } from '../values/date-key';

export function yearOf(key: DateKey): number {
  return Number(key.slice(0, 4));
}

/** The years that a report offers: those of the dates and the current one, newest first. */
export function activityYears(dates: readonly DateKey[], currentYear: number): number[] {
  return [...new Set([currentYear, ...dates.map(yearOf)])].sort((a, b) => b - a);
}
