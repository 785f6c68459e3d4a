import { shiftState } from '../assignments/shift-state';
import type { WorkRecords } from '../billing/assignment-work';
import {
  countedDays,
  countedShiftsReachingInto,
  countedShiftsWithin,
  daysOfCountedYears,
  lastDaysOverNewYear,
  unansweredCounts,
  unansweredWithin,
  type UnansweredCounts,
} from '../billing/counted-shifts';
import { allDayCount, pricedShifts, workedHours, type PricedShift } from '../billing/priced-shifts';
import { dayCount, daysFrom, earlierDay, laterDay } from '../dates/calendar-days';
import type { DateRange } from '../dates/local-dates';
import type { Period } from '../dates/periods';
import { activityYears } from '../dates/report-years';
import type { CurrencyConversion } from '../money/currency-conversion';
import { sumCents } from '../money/sums';
import { US_STATES, type UsState } from '../places/us-states';
import type { Shift } from '../records/shift';
import type { TaxHome } from '../records/tax-settings';
import { shiftInstants } from '../shifts/shift-days';
import { compareNames } from '../text/compare-text';
import { appendTo } from '../values/append-to';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import { roundToTenth } from '../values/rounding';
import type { Timestamp } from '../values/timestamp';
import { isAwayFromTaxHome } from './away-from-tax-home';
import {
  conversionOf,
  costsOfShifts,
  receiptsOf,
  totalOf,
  type CostRecords,
  type Costs,
} from './own-costs';

// In which states a period's work was done. Each may want a return of its own.

export type StateFigures = {
  /** A night counts on the day on which it began; a day with work in two states counts in both. */
  days: number;
  awayDays: number;
  shifts: number;
  hours: number;
  incomeCents: Cents;
  receipts: number;
  expensesCents: Cents;
};

export type StateRow = StateFigures & {
  /** Absent for the shifts that no state is known of. */
  state?: UsState;
  label: string;
};

export type StateSummary = CurrencyConversion & {
  period: Period;
  /** The state with the most days comes first, and the shifts without one last. */
  rows: StateRow[];
  /** Here a receipt that several states share counts once. */
  totals: StateFigures;
  /** The shifts that aren't over: a year that has begun holds what is booked in it, too. */
  bookedShifts: number;
  /** The shifts that add nothing to the income, for want of a rate or of hours. */
  unpricedShifts: number;
  /** The shifts that add nothing to the hours. */
  allDayShifts: number;
  unanswered: UnansweredCounts;
  /** The assignments that were billed and have no shift, which would tell where they were worked. */
  billedWithoutShifts: number;
  taxHome?: TaxHome;
  generatedAt: Timestamp;
};

export type StateRecords = WorkRecords & CostRecords & { taxHome?: TaxHome };

/** The years with work, and the current one, newest first. */
export function stateSummaryYears(records: WorkRecords, currentYear: number): number[] {
  const days = [...daysOfCountedYears(records), ...lastDaysOverNewYear(records)];
  return activityYears(days, currentYear);
}

export function buildStateSummary(
  period: Period,
  records: StateRecords,
  generatedAt: Timestamp,
): StateSummary {
  const { taxHome, rates } = records;
  const work = worksOf(countedShiftsWithin(period, records), period, records);
  // What began before the period adds its days in it, and nothing else.
  const begunBefore = worksOf(countedShiftsReachingInto(period, records), period, records);
  const workByState = new Map<UsState | undefined, Work[]>();
  for (const each of work) appendTo(workByState, each.state, each);
  for (const { state } of begunBefore) if (!workByState.has(state)) workByState.set(state, []);

  const states = [...workByState].map(([state, own]) => {
    const costs = costsOfShifts(
      own.map(({ shift }) => shift),
      records,
    );
    const daysOnly = begunBefore.filter((each) => each.state === state);
    return { row: stateRow(state, own, daysOnly, costs, taxHome), costs };
  });
  const rows = states.map(({ row }) => row).sort(compareRows);
  const now = Date.parse(generatedAt);
  const counted = new Set(states.flatMap(({ costs }) => receiptsOf(costs.costs)));
  return {
    period,
    rows,
    totals: totalsOf(rows, work, counted.size),
    bookedShifts: work.filter(({ shift }) => shiftInstants(shift).end > now).length,
    unpricedShifts: work.filter(({ lacks }) => lacks).length,
    allDayShifts: allDayCount(work),
    unanswered: unansweredCounts(unansweredWithin(period, records)),
    billedWithoutShifts: billedWithoutShifts(period, records),
    ...conversionOf(
      states.map(({ costs }) => costs),
      rates,
    ),
    ...(taxHome && { taxHome }),
    generatedAt,
  };
}

function billedWithoutShifts({ from, to }: Period, { assignments, shifts }: StateRecords): number {
  const withShifts = new Set(shifts.map((shift) => !shift.deletedAt && shift.assignmentId));
  return assignments.filter(
    ({ id, startDate, endDate, invoices = [] }) =>
      invoices.length > 0 && !withShifts.has(id) && startDate <= to && endDate >= from,
  ).length;
}

/** A shift with what the summary says of it. */
type Work = PricedShift & {
  state?: UsState;
  /** Those in the period. */
  days: DateKey[];
  isAway: boolean;
};

function worksOf(shifts: readonly Shift[], period: Period, records: StateRecords): Work[] {
  return pricedShifts(shifts, records).map((priced) => {
    const { shift } = priced;
    const state = shiftState(shift, records);
    const choice = findById(records.assignments, shift.assignmentId)?.awayFromTaxHome;
    return {
      ...priced,
      state,
      days: daysWithin(period, countedDays(shift, records)),
      isAway: isAwayFromTaxHome(state, records.taxHome, choice) ?? false,
    };
  });
}

function daysWithin(period: Period, { from, to }: DateRange): DateKey[] {
  if (from === to) return [from];
  const first = laterDay(from, period.from);
  return daysFrom(first, dayCount(first, earlierDay(to, period.to)));
}

function stateRow(
  state: UsState | undefined,
  work: readonly Work[],
  daysOnly: readonly Work[],
  { costs }: Costs,
  taxHome: TaxHome | undefined,
): StateRow {
  const all = [...work, ...daysOnly];
  const daysOf = (shifts: readonly Work[]) => new Set(shifts.flatMap(({ days }) => days)).size;
  return {
    ...(state && { state }),
    label: labelOf(state, taxHome),
    days: daysOf(all),
    awayDays: daysOf(all.filter(({ isAway }) => isAway)),
    shifts: work.length,
    hours: hoursOf(work),
    incomeCents: sumCents(work.map(({ payCents = 0 }) => payCents)),
    receipts: costs.length,
    expensesCents: totalOf(costs),
  };
}

function labelOf(state: UsState | undefined, taxHome: TaxHome | undefined): string {
  if (!state) return 'Unknown location';
  return state === taxHome?.state ? `${US_STATES[state]} (tax home)` : US_STATES[state];
}

function compareRows(a: StateRow, b: StateRow): number {
  const unknownLast = Number(!a.state) - Number(!b.state);
  return unknownLast || b.days - a.days || compareNames(a.label, b.label);
}

function hoursOf(work: readonly Work[]): number {
  return roundToTenth(workedHours(work));
}

function totalsOf(
  rows: readonly StateRow[],
  work: readonly Work[],
  receipts: number,
): StateFigures {
  const sumOf = (figure: keyof StateFigures) => rows.reduce((sum, row) => sum + row[figure], 0);
  return {
    days: sumOf('days'),
    awayDays: sumOf('awayDays'),
    shifts: sumOf('shifts'),
    // Not the sum of the rows, each of which is rounded.
    hours: hoursOf(work),
    incomeCents: sumOf('incomeCents'),
    receipts,
    expensesCents: sumOf('expensesCents'),
  };
}
