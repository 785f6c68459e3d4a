/*
 * Derives the years to choose from and the summary of a period from the same selected income
 * records. Both results are memoised, so a render that changes neither records, year, period nor
 * moment returns the same object.
 */
import { useMemo } from 'react';
import { incomeYears, type IncomeSummary } from '@/domain/billing/income-summary';
import { yearOf } from '@/domain/dates/calendar-days';
import type { Period } from '@/domain/dates/periods';
import { previewIncomeSummary } from '@/services/exports/income-summary';
import { selectIncomeRecords } from '@/store/income-selectors';
import { useStore } from '@/store/store';
import { useToday } from '@/ui/now';
import { useWorkNow } from '../reports/use-work-now';

/** The years of which there is income to show, newest first. */
export function useIncomeYears(): readonly number[] {
  const records = useStore(selectIncomeRecords);
  const currentYear = yearOf(useToday());
  return useMemo(() => incomeYears(records, currentYear), [currentYear, records]);
}

/** What a period brings, at every moment. */
export function useIncomeSummary(period: Period): IncomeSummary {
  const records = useStore(selectIncomeRecords);
  // The moment is a dependency of the summary below, so the figures follow the clock even while no
  // record changes.
  const now = useWorkNow(records.shifts);
  return useMemo(() => previewIncomeSummary(period, records, now), [now, period, records]);
}
