import { useMemo } from 'react';
import type { Period } from '@/domain/dates/periods';
import {
  buildEarningsProjection,
  type EarningsProjection,
} from '@/domain/earnings/earnings-projection';
import {
  buildEarningsSummary,
  netAfterAllCosts,
  periodExpenseCurrencies,
  type EarningsGrouping,
  type EarningsSummary,
} from '@/domain/earnings/earnings-summary';
import { costsWithin } from '@/domain/tax/own-costs';
import type { Cents } from '@/domain/values/cents';
import { useStore } from '@/store/store';
import { selectTaxRecords } from '@/store/tax-selectors';
import { useWorkNow } from '../reports/use-work-now';

type Earnings = {
  summary: EarningsSummary;
  projection: EarningsProjection | undefined;
  /** After all that was spent in the period, as the shared PDF has it. */
  netAfterAllCents: Cents;
  /** Those of all receipts that any figure of the period counts, or would count with a rate. */
  currencies: readonly string[];
};

/** What the work of a period brought and, for a whole year, what it will have brought in the end. */
export function useEarnings(
  period: Period,
  grouping: EarningsGrouping,
  year: number | undefined,
): Earnings {
  const records = useStore(selectTaxRecords);
  const now = useWorkNow(records.shifts);
  const summary = useMemo(
    () => buildEarningsSummary(period, grouping, records, now),
    [grouping, now, period, records],
  );
  const projection = useMemo(
    () => (year === undefined ? undefined : buildEarningsProjection(year, records, now)),
    [now, records, year],
  );
  const { grossCents } = summary.totals;
  const netAfterAllCents = useMemo(
    () => netAfterAllCosts(grossCents, costsWithin(period, records)),
    [grossCents, period, records],
  );
  const currencies = useMemo(() => {
    const all = [...summary.currencies, ...periodExpenseCurrencies(period, records)];
    return [...new Set(all)].sort();
  }, [period, records, summary]);
  return { summary, projection, netAfterAllCents, currencies };
}
