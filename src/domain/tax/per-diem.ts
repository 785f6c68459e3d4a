import { addDays, dayCount, earlierDay, isWithin, laterDay } from '../dates/calendar-days';
import type { DateRange } from '../dates/local-dates';
import { sumCents } from '../money/sums';
import { MealSchema, type Assignment, type PerDiemSettings } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import { plural } from '../text/phrases';
import { timesCents, toCents, type Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import {
  fiscalYearOf,
  fiscalYearSegments,
  mieBreakdown,
  perDiemRate,
  type MieRate,
  type MieTier,
  type PerDiemPlace,
} from './gsa-rates';

/** The share of the daily rate for the first and the last day of an assignment. */
export const TRAVEL_DAY_RATE = 0.75;

/** The allowance of an assignment, or of the part of it that lies in a period. */
export type PerDiemSummary = {
  /** Of the first fiscal year. */
  rate: MieRate;
  /** One for each fiscal year. */
  rates: MieRate[];
  days: number;
  fullDays: number;
  travelDays: number;
  travelDayCents: Cents;
  grossCents: Cents;
  providedMealsCents: Cents;
  totalCents: Cents;
};

type PerDiemAssignment = Pick<Assignment, 'perDiem' | 'startDate' | 'endDate'>;

export function perDiemSummary(
  { perDiem, startDate, endDate }: PerDiemAssignment,
  place?: PerDiemPlace,
  period?: DateRange,
): PerDiemSummary | null {
  const from = laterDay(startDate, period?.from ?? startDate);
  const to = earlierDay(endDate, period?.to ?? endDate);
  if (!perDiem?.enabled || from > to) return null;

  const span = dayCount(startDate, endDate);
  const segments = fiscalYearSegments(from, to).map((segment) => {
    const rate = perDiemRate(perDiem, place, segment.from);
    const days = dayCount(segment.from, segment.to);
    // Where a period cuts the assignment nobody travels: only its own ends count.
    const travelDays = [...new Set([startDate, endDate])].filter((day) =>
      isWithin(day, segment.from, segment.to),
    ).length;
    const travelDayCents = timesCents(rate.dailyMieCents, TRAVEL_DAY_RATE);
    const grossCents = (days - travelDays) * rate.dailyMieCents + travelDays * travelDayCents;
    // The provided meals are those of the whole assignment.
    const mealsCents = providedMealsCents(perDiem, rate);
    const providedCents = toCents((mealsCents * days) / span);
    return { rate, days, travelDays, travelDayCents, grossCents, providedCents };
  });

  const days = dayCount(from, to);
  const travelDays = segments.reduce((sum, each) => sum + each.travelDays, 0);
  const grossCents = sumCents(segments.map((each) => each.grossCents));
  const providedCents = sumCents(segments.map((each) => each.providedCents));
  const { rate, travelDayCents } = segments[0]!;
  return {
    rate,
    rates: segments.map((each) => each.rate),
    days,
    fullDays: days - travelDays,
    travelDays,
    travelDayCents,
    grossCents,
    providedMealsCents: providedCents,
    totalCents: Math.max(0, grossCents - providedCents),
  };
}

/** What the allowances of a period come to. */
export type PeriodPerDiem = {
  /** How many assignments of the period have one, also those still ahead. */
  assignments: number;
  /** The days that counted, each once. */
  stretches: DateRange[];
  days: number;
  totalCents: Cents;
  /** The fiscal years without rates of their own, with the year whose rates counted. */
  otherYears: { fiscalYear: number; usedYear: number }[];
};

/** The assignments with an allowance that reach into a period. */
export function assignmentsWithPerDiem(
  period: DateRange,
  assignments: readonly Assignment[],
): Assignment[] {
  return assignments.filter(
    ({ perDiem, startDate, endDate }) =>
      perDiem?.enabled && startDate <= endDate && startDate <= period.to && period.from <= endDate,
  );
}

/**
 * The allowances of a period up to today. Of assignments that overlap the first one earns a day, so
 * each is asked only for the days that those before it leave.
 */
export function perDiemOfPeriod(
  period: DateRange,
  today: DateKey,
  assignments: readonly Assignment[],
  hospitals: readonly Hospital[],
): PeriodPerDiem {
  const allowed = assignmentsWithPerDiem(period, assignments);
  const earned: { days: DateRange; summary: PerDiemSummary }[] = [];
  let totalCents = 0;
  let open: DateRange[] = [{ from: period.from, to: earlierDay(period.to, today) }];
  for (const assignment of allowed) {
    const { startDate, endDate, hospitalId } = assignment;
    const hospital = findById(hospitals, hospitalId);
    const own = open.flatMap(({ from, to }) => {
      const days = { from: laterDay(from, startDate), to: earlierDay(to, endDate) };
      const summary = perDiemSummary(assignment, hospital, days);
      return summary ? [{ days, summary }] : [];
    });
    earned.push(...own);
    // Provided meals worth more than the allowance of a few days lower that of the others.
    const net = own.map(({ summary }) => summary.grossCents - summary.providedMealsCents);
    totalCents += Math.max(0, sumCents(net));
    open = open.flatMap((days) => daysOutside(days, startDate, endDate));
  }
  return {
    assignments: allowed.length,
    stretches: earned.map(({ days }) => days),
    days: earned.reduce((sum, { summary }) => sum + summary.days, 0),
    totalCents,
    otherYears: earned.flatMap(({ days, summary }) =>
      summary.rates.flatMap(({ isFallbackYear, fiscalYear: usedYear }, i) =>
        isFallbackYear && usedYear ? [{ fiscalYear: fiscalYearOf(days.from) + i, usedYear }] : [],
      ),
    ),
  };
}

/** The allowance of one day. Of assignments that overlap the first one earns it. */
export function perDiemForDate(
  date: DateKey,
  assignments: readonly Assignment[],
  hospitals: readonly Hospital[],
): { assignmentId: Id; rate: MieRate; meals: MieTier } | null {
  const assignment = perDiemAssignment(date, assignments);
  if (!assignment) return null;
  const hospital = findById(hospitals, assignment.hospitalId);
  const rate = perDiemRate(assignment.perDiem, hospital, date);
  const meals = mieBreakdown(rate.dailyMieCents, rate.fiscalYear);
  return { assignmentId: assignment.id, rate, meals };
}

/** "3 full days + 2 travel days at 75%" */
export function perDiemDaysLabel({
  fullDays,
  travelDays,
}: Pick<PerDiemSummary, 'fullDays' | 'travelDays'>): string {
  const percent = Math.round(TRAVEL_DAY_RATE * 100);
  return [
    ...(fullDays ? [plural(fullDays, 'full day')] : []),
    ...(travelDays ? [`${plural(travelDays, 'travel day')} at ${percent}%`] : []),
  ].join(' + ');
}

/** "GSA FY2026–FY2027 rates"; empty when all amounts are the user's own. */
export function gsaRatesCaption(rates: readonly MieRate[]): string {
  const years = [...new Set(rates.map(({ fiscalYear }) => fiscalYear))]
    .filter((year) => year !== undefined)
    .sort((a, b) => a - b);
  if (years.length === 0) return '';
  const latest = rates.some(({ isFallbackYear }) => isFallbackYear) ? ', latest published' : '';
  return `GSA ${years.map((year) => `FY${year}`).join('–')} rates${latest}`;
}

/** What is left of a range without the days of another. */
function daysOutside(range: DateRange, from: DateKey, to: DateKey): DateRange[] {
  if (to < range.from || range.to < from) return [range];
  return [
    ...(range.from < from ? [{ from: range.from, to: addDays(from, -1) }] : []),
    ...(to < range.to ? [{ from: addDays(to, 1), to: range.to }] : []),
  ];
}

function providedMealsCents({ providedMeals = {} }: PerDiemSettings, rate: MieRate): Cents {
  const meals = mieBreakdown(rate.dailyMieCents, rate.fiscalYear);
  return sumCents(
    MealSchema.options.map((meal) => timesCents(meals[meal], providedMeals[meal] ?? 0)),
  );
}

function perDiemAssignment(
  date: DateKey,
  assignments: readonly Assignment[],
): Assignment | undefined {
  return assignments.find(
    ({ perDiem, startDate, endDate }) => perDiem?.enabled && isWithin(date, startDate, endDate),
  );
}
