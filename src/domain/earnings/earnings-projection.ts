/*
 * Splits the shifts of a year at `now` into worked and booked, sums the pay of both as the
 * earnings summary does, and takes off the costs dated up to that day. The projected net thus sets
 * all the pay, booked pay included, against the costs so far; later costs are not foreseen in it.
 */
import { periodShifts } from '../billing/priced-shifts';
import { earlierDay } from '../dates/calendar-days';
import { timestampToDateKey } from '../dates/local-dates';
import { yearPeriod } from '../dates/periods';
import { costsWithin, totalOf } from '../tax/own-costs';
import type { Cents } from '../values/cents';
import type { Timestamp } from '../values/timestamp';
import { grossOf, type EarningsInputs } from './earnings-summary';

/** What a year brings with the shifts that are booked. Nothing is guessed from what was so far. */
export type EarningsProjection = {
  year: number;
  workedShifts: number;
  bookedShifts: number;
  ytdGrossCents: Cents;
  bookedGrossCents: Cents;
  projectedGrossCents: Cents;
  ytdExpensesCents: Cents;
  projectedNetCents: Cents;
};

export function buildEarningsProjection(
  year: number,
  records: EarningsInputs,
  now: Timestamp,
): EarningsProjection {
  const period = yearPeriod(year);
  const { worked, booked } = periodShifts(period, records, Date.parse(now));
  const ytdGrossCents = grossOf(worked);
  const bookedGrossCents = grossOf(booked);
  // In a year under way the costs end with the day of `now`, in a past year with the year's last
  // day, so a receipt dated ahead doesn't lower the net.
  const soFar = { from: period.from, to: earlierDay(period.to, timestampToDateKey(now)) };
  const ytdExpensesCents = totalOf(costsWithin(soFar, records).costs);
  const projectedGrossCents = ytdGrossCents + bookedGrossCents;
  return {
    year,
    workedShifts: worked.length,
    bookedShifts: booked.length,
    ytdGrossCents,
    bookedGrossCents,
    projectedGrossCents,
    ytdExpensesCents,
    projectedNetCents: projectedGrossCents - ytdExpensesCents,
  };
}
