/*
 * Stores which recurring costs the user wants added automatically, and joins those choices with
 * the costs detected now into one sorted list. `setRecurringAutoAdd` turns a cost into a series
 * whose `id` is the cost's `merchantKey`; `recurringSeriesRows` finds it again by that key, and
 * `costOf` goes the other way for a series that is no longer detected. The lists passed in are
 * never changed.
 */
import { z } from 'zod';
import { timestampToDateKey } from '../dates/local-dates';
import type { RecurringSeries } from '../records/recurring-series';
import { isOwnMoney } from '../statements/own-money';
import { compareNames } from '../text/compare-text';
import { DateKeySchema, type DateKey } from '../values/date-key';
import type { Id } from '../values/id';
import type { Timestamp } from '../values/timestamp';
import { nextRecurringDueDate } from './due-dates';
import { RecurringCostSchema, type RecurringCost } from './recurring-cost';

/** Switching on again takes the latest findings over; switching off keeps the series. */
export function setRecurringAutoAdd(
  series: RecurringSeries[],
  cost: RecurringCost,
  on: boolean,
  now: Timestamp,
): RecurringSeries[] {
  const stored = series.find((each) => each.id === cost.merchantKey);
  if (!on) {
    // Nothing to switch off: the same array goes back, so a caller can tell by identity that
    // nothing changed.
    if (!stored) return series;
    return series.map((each) =>
      each === stored ? { ...each, autoAdd: false, updatedAt: now } : each,
    );
  }

  // The spread comes first, so the fields named below win over the stored ones. `createdAt` keeps
  // the first time, while `autoAddFrom` moves to the local day of `now` at each switching on.
  const next: RecurringSeries = {
    ...stored,
    id: cost.merchantKey,
    merchant: cost.merchant,
    cadence: cost.cadence,
    category: cost.category,
    typicalCents: cost.typicalCents,
    anchorDate: cost.lastDate,
    autoAdd: true,
    autoAddFrom: timestampToDateKey(now),
    createdAt: stored?.createdAt ?? now,
    updatedAt: now,
  };
  return stored ? series.map((each) => (each === stored ? next : each)) : [...series, next];
}

/**
 * A series that was switched off stays in the list, so finding the id is not enough.
 */
export function isAutoAddOn(series: readonly RecurringSeries[], seriesId: Id): boolean {
  return series.some(({ id, autoAdd }) => id === seriesId && autoAdd);
}

/** One line of the list of recurring costs. */
export const RecurringSeriesRowSchema = z.object({
  cost: RecurringCostSchema,
  autoAdd: z.boolean(),
  nextDueDate: DateKeySchema,
});
export type RecurringSeriesRow = z.infer<typeof RecurringSeriesRowSchema>;

/** The costs found now, and those that the user once switched on, by merchant. */
export function recurringSeriesRows(
  costs: readonly RecurringCost[],
  series: readonly RecurringSeries[],
  today: DateKey,
): RecurringSeriesRow[] {
  const nextDue = ({ anchorDate, cadence }: RecurringSeries) =>
    nextRecurringDueDate(anchorDate, cadence, today);
  const detected = costs.map((cost) => {
    // Only a series that is on sets the due date; otherwise the detected one stands.
    const own = series.find(({ id, autoAdd }) => id === cost.merchantKey && autoAdd);
    return { cost, autoAdd: !!own, nextDueDate: own ? nextDue(own) : cost.nextDueDate };
  });
  // Taken from all costs, also those with auto-add off; otherwise a detected cost with a
  // switched-off series would get two rows.
  const known = new Set(costs.map(({ merchantKey }) => merchantKey));
  const others = series
    // Earlier versions offered the bills of cards, too.
    .filter((each) => !known.has(each.id) && !isOwnMoney(each))
    .map((each) => {
      const cost = costOf(each, nextDue(each));
      return { cost, autoAdd: each.autoAdd, nextDueDate: cost.nextDueDate };
    });
  return [...detected, ...others].sort((a, b) => compareNames(a.cost.merchant, b.cost.merchant));
}

function costOf(series: RecurringSeries, nextDueDate: DateKey): RecurringCost {
  return {
    merchantKey: series.id,
    merchant: series.merchant,
    cadence: series.cadence,
    category: series.category,
    typicalCents: series.typicalCents,
    count: 0,
    lastDate: series.anchorDate,
    nextDueDate,
  };
}
