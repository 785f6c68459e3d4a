import { useMemo } from 'react';
import { buildIncomeSummary, incomeYears, type IncomeSummary } from '@/domain/billing/income-summary';
import type { Period } from '@/domain/dates/periods';
import type { Shift } from '@/domain/records/shift';
import { yearOf } from '@/domain/reports/report-years';
import type { Timestamp } from '@/domain/values/timestamp';
import { selectIncomeRecords } from '@/store/income-selectors';
import { useStore } from '@/store/store';
import { useNow, useNowMovesAt, useToday } from '@/ui/now';

/** The years of which there is income to show, newest first. */
export function useIncomeYears(): readonly number[] {
  const records = useStore(selectIncomeRecords);
  const currentYear = yearOf(useToday());
  return useMemo(() => incomeYears(records, currentYear), [currentYear, records]);
}

/** What a period brings, at every moment: a shift counts as earned as soon as it ends. */
export function useIncomeSummary(period: Period): IncomeSummary {
  const records = useStore(selectIncomeRecords);
  const now = useNow().toISOString();
  useNowMovesAt(useMemo(() => nextEnd(records.shifts, now), [now, records]));
  return useMemo(() => buildIncomeSummary(period, records, now), [now, period, records]);
}

function nextEnd(shifts: readonly Shift[], now: Timestamp): Timestamp | undefined {
  let next: Timestamp | undefined;
  for (const { end } of shifts) if (end > now && (!next || end < next)) next = end;
  return next;
}
