import { shiftState } from '../assignments/shift-state';
import {
  countedDay,
  countedShiftsWithin,
  daysOfCountedYears,
  workedHours,
  type ShiftRecords,
} from '../billing/counted-shifts';
import { expectedShiftPay } from '../billing/pay';
import type { Period } from '../dates/periods';
import { activityYears } from '../dates/report-years';
import type { CurrencyConversion } from '../money/currency-conversion';
import { sumCents } from '../money/sums';
import { US_STATES, type UsState } from '../places/us-states';
import type { Shift } from '../records/shift';
import type { TaxHome } from '../records/tax-settings';
import { shiftInstants, wholeDays } from '../shifts/shift-days';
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
  /** The days on which work began; a day with work in two states counts in both. */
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
  taxHome?: TaxHome;
  generatedAt: Timestamp;
};

export type StateRecords = ShiftRecords & CostRecords & { taxHome?: TaxHome };

/** The years with work, and the current one, newest first. */
export function stateSummaryYears(records: ShiftRecords, currentYear: number): number[] {
  return activityYears(daysOfCountedYears(records), currentYear);
}

export function buildStateSummary(
  period: Period,
  records: StateRecords,
  generatedAt: Timestamp,
): StateSummary {
  const { taxHome, rates } = records;
  const work = countedShiftsWithin(period, records).map((shift) => workOf(shift, records));
  const workByState = new Map<UsState | undefined, Work[]>();
  for (const each of work) appendTo(workByState, each.state, each);

  const states = [...workByState].map(([state, own]) => {
    const costs = costsOfShifts(own.map(({ shift }) => shift), records);
    return { row: stateRow(state, own, costs, taxHome), costs };
  });
  const rows = states.map(({ row }) => row).sort(compareRows);
  const now = Date.parse(generatedAt);
  const counted = new Set(states.flatMap(({ costs }) => receiptsOf(costs.costs)));
  return {
    period,
    rows,
    totals: totalsOf(rows, counted.size),
    bookedShifts: work.filter(({ shift }) => shiftInstants(shift).end > now).length,
    unpricedShifts: work.filter(({ payCents }) => payCents === undefined).length,
    allDayShifts: work.filter(({ shift }) => wholeDays(shift)).length,
    ...conversionOf(states.map(({ costs }) => costs), rates),
    ...(taxHome && { taxHome }),
    generatedAt,
  };
}

/** A shift with what the summary says of it. */
type Work = { shift: Shift; state?: UsState; day: DateKey; isAway: boolean; payCents?: Cents };

function workOf(shift: Shift, records: StateRecords): Work {
  const { assignments, hospitals, taxHome } = records;
  const state = shiftState(shift, records);
  const choice = findById(assignments, shift.assignmentId)?.awayFromTaxHome;
  return {
    shift,
    state,
    day: countedDay(shift, records),
    isAway: isAwayFromTaxHome(state, taxHome, choice) ?? false,
    payCents: expectedShiftPay(shift, assignments, hospitals),
  };
}

function stateRow(
  state: UsState | undefined,
  work: readonly Work[],
  { costs }: Costs,
  taxHome: TaxHome | undefined,
): StateRow {
  const daysOf = (shifts: readonly Work[]) => new Set(shifts.map(({ day }) => day)).size;
  return {
    ...(state && { state }),
    label: labelOf(state, taxHome),
    days: daysOf(work),
    awayDays: daysOf(work.filter(({ isAway }) => isAway)),
    shifts: work.length,
    hours: roundToTenth(workedHours(work.map(({ shift }) => shift))),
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

function totalsOf(rows: readonly StateRow[], receipts: number): StateFigures {
  const sumOf = (figure: keyof StateFigures) => rows.reduce((sum, row) => sum + row[figure], 0);
  return {
    days: sumOf('days'),
    awayDays: sumOf('awayDays'),
    shifts: sumOf('shifts'),
    hours: roundToTenth(sumOf('hours')),
    incomeCents: sumOf('incomeCents'),
    receipts,
    expensesCents: sumOf('expensesCents'),
  };
}
