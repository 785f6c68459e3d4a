import { isWithin, yearOf } from '../dates/calendar-days';
import type { DateRange } from '../dates/local-dates';
import { sumCents } from '../money/sums';
import type { Shift } from '../records/shift';
import type { Trip } from '../records/trip';
import { shiftsAround } from '../shifts/shifts-around';
import { compareText } from '../text/compare-text';
import { timesCents, type Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { roundToTenth } from '../values/rounding';
import { otherYearNote } from './other-years';

/** The IRS standard mileage rates; each holds until the next one begins. */
export const IRS_RATE_PERIODS: readonly { from: DateKey; centsPerMile: number }[] = [
  { from: '2024-01-01', centsPerMile: 67 },
  { from: '2025-01-01', centsPerMile: 70 },
  { from: '2026-01-01', centsPerMile: 72.5 },
  { from: '2026-07-01', centsPerMile: 76 },
];

export function irsRateCentsPerMile(date: DateKey): number {
  return ratePeriodOf(date).centsPerMile;
}

/** The year whose rates hold on a date: its own, else the nearest that has any. */
export function irsRatesYear(date: DateKey): number {
  return yearOf(ratePeriodOf(date).from);
}

/** A date before all known rates gets the first of them. */
function ratePeriodOf(date: DateKey): (typeof IRS_RATE_PERIODS)[number] {
  return IRS_RATE_PERIODS.findLast(({ from }) => from <= date) ?? IRS_RATE_PERIODS[0]!;
}

/** The miles driven, there and back. */
export function tripMiles({ miles, roundTrip }: Pick<Trip, 'miles' | 'roundTrip'>): number {
  return roundToTenth(roundTrip ? 2 * miles : miles);
}

export function tripDeductionCents(trip: Pick<Trip, 'miles' | 'roundTrip' | 'date'>): Cents {
  return timesCents(irsRateCentsPerMile(trip.date), tripMiles(trip));
}

/**
 * Says for dates without a rate of their year which year's counted: "2027 mileage rates are not
 * configured yet; using 2026 rates."
 */
export function mileageRateNotes(dates: readonly DateKey[]): string[] {
  const years = new Set(dates.map((date) => `${yearOf(date)} ${irsRatesYear(date)}`));
  return [...years]
    .map((pair) => pair.split(' ') as [year: string, usedYear: string])
    .filter(([year, usedYear]) => year !== usedYear)
    .map(([year, usedYear]) => otherYearNote(year, 'mileage rates', usedYear));
}

export type MileageTotals = {
  trips: number;
  miles: number;
  deductionCents: Cents;
  /** Stand wherever the sum does. */
  rateNotes: string[];
};

export function mileageTotals(trips: readonly Trip[], period?: DateRange): MileageTotals {
  const counted = period
    ? trips.filter(({ date }) => isWithin(date, period.from, period.to))
    : trips;
  return {
    trips: counted.length,
    miles: roundToTenth(counted.reduce((sum, trip) => sum + tripMiles(trip), 0)),
    deductionCents: sumCents(counted.map(tripDeductionCents)),
    rateNotes: mileageRateNotes(counted.map(({ date }) => date)),
  };
}

/** The shifts that a trip of that day may have served: those of the day, then its neighbours. */
export function tripShiftCandidates(date: DateKey, shifts: readonly Shift[]): Shift[] {
  return shiftsAround(date, 1, shifts)
    .sort(
      (a, b) => Math.abs(a.days) - Math.abs(b.days) || compareText(a.shift.start, b.shift.start),
    )
    .map(({ shift }) => shift);
}

export function suggestShiftForTrip(date: DateKey, shifts: readonly Shift[]): Shift | undefined {
  return tripShiftCandidates(date, shifts)[0];
}
