import type { Receipt } from '../records/receipt';
import type { Trip } from '../records/trip';
import type { DateKey } from '../values/date-key';

export function yearOf(key: DateKey): number {
  return Number(key.slice(0, 4));
}

/** The years that a report offers: those of the dates and the current one, newest first. */
export function activityYears(dates: readonly DateKey[], currentYear: number): number[] {
  return [...new Set([currentYear, ...dates.map(yearOf)])].sort((a, b) => b - a);
}

/** The years that tax screens offer. */
export function taxYears(
  receipts: readonly Pick<Receipt, 'date'>[],
  trips: readonly Pick<Trip, 'date'>[],
  currentYear: number,
): number[] {
  return activityYears(
    [...receipts, ...trips].map(({ date }) => date),
    currentYear,
  );
}
