import { timestampToDateKey } from '../dates/local-dates';
import type { RecurringSeries } from '../records/recurring-series';
import type { Timestamp } from '../values/timestamp';
import type { RecurringCost } from './recurring-cost';

/** Switching on again takes the latest findings over; switching off keeps the series. */
export function setRecurringAutoAdd(
  series: RecurringSeries[],
  cost: RecurringCost,
  on: boolean,
  now: Timestamp,
): RecurringSeries[] {
  const stored = series.find((each) => each.id === cost.merchantKey);
  if (!on) {
    if (!stored) return series;
    return series.map((each) =>
      each === stored ? { ...each, autoAdd: false, updatedAt: now } : each,
    );
  }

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
