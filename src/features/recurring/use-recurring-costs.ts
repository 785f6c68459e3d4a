import { useEffect, useMemo, useState } from 'react';
import {
  deductionSuggestions,
  type DeductionSuggestion,
} from '@/domain/recurring/deduction-suggestions';
import { trackableRecurringCosts } from '@/domain/recurring/detect-recurring-costs';
import { statementCharge } from '@/domain/recurring/recurring-charge';
import { recurringSeriesRows, type RecurringSeriesRow } from '@/domain/recurring/recurring-series';
import { hasHealthPremiums } from '@/domain/tax/tax-adjustments';
import type { DateKey } from '@/domain/values/date-key';
import { clock } from '@/platform/clock';
import { idle } from '@/platform/idle';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { useToday } from '@/ui/now';

const SUGGESTION_RECORDS = [
  'credentials',
  'receipts',
  'transactions',
  'trips',
  'assignments',
  'hospitals',
  'shifts',
  'allocations',
  'taxHome',
  'dismissedDeductionIds',
] as const;

const selectSuggestions = selector(
  SUGGESTION_RECORDS,
  ({ dismissedDeductionIds, ...records }, year: number, today: DateKey) =>
    deductionSuggestions({ ...records, year, today, dismissedIds: dismissedDeductionIds }),
);

const selectRecurringCosts = selector(['receipts', 'transactions'], ({ receipts, transactions }) =>
  trackableRecurringCosts(receipts, transactions),
);

/** The costs that come back, by merchant; null while they are being looked for. */
export function useRecurringSeriesRows(): readonly RecurringSeriesRow[] | null {
  const today = useToday();
  const isReady = useKnownMerchants();
  const costs = useStore((state) => (isReady ? selectRecurringCosts(state) : null));
  const series = useStore((state) => state.recurringSeries);
  return useMemo(() => costs && recurringSeriesRows(costs, series, today), [costs, series, today]);
}

/** What the year's records may lack; nothing while it is being looked for. */
export function useDeductionSuggestions(year: number): readonly DeductionSuggestion[] {
  const today = useToday();
  const isReady = useKnownMerchants();
  const suggestions = useStore((state) => (isReady ? selectSuggestions(state, year, today) : NONE));
  // Apart from the rest, which takes a phone too long to be looked for after every figure typed.
  const hasPremiums = useStore(({ taxOptions }) => hasHealthPremiums(taxOptions.adjustments, year));
  return useMemo(
    () =>
      hasPremiums ? suggestions.filter(({ kind }) => kind !== 'health_insurance') : suggestions,
    [hasPremiums, suggestions],
  );
}

const NONE: readonly DeductionSuggestion[] = [];

/** So many lines take a phone a few milliseconds, if it has not seen them before. */
const LINES_AT_ONCE = 20;
/** Half a frame. */
const STEP_MS = 8;

/**
 * To tell the merchants of ten years' statements takes a phone seconds, but only the first time. So
 * it is done in steps, between which the screen answers.
 */
function useKnownMerchants(): boolean {
  const [isKnown, setKnown] = useState(false);
  useEffect(() => {
    const { transactions } = useStore.getState();
    let isWanted = true;
    const learn = async () => {
      let end = 0;
      for (const [position, line] of transactions.entries()) {
        if (position % LINES_AT_ONCE === 0 && clock.now().getTime() >= end) {
          await idle.next();
          if (!isWanted) return;
          end = clock.now().getTime() + STEP_MS;
        }
        statementCharge(line);
      }
      if (isWanted) setKnown(true);
    };
    void learn();
    return () => {
      isWanted = false;
    };
  }, []);
  return isKnown;
}
