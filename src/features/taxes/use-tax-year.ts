import { useMemo, useState } from 'react';
import { yearOf } from '@/domain/dates/calendar-days';
import { yearPeriod } from '@/domain/dates/periods';
import { accountantPackageYears } from '@/domain/reports/accountant-package-years';
import type { previewTaxSummary } from '@/services/exports/tax-reports';
import { useStore } from '@/store/store';
import { selectTaxRecords } from '@/store/tax-selectors';
import { todayKey, useToday } from '@/ui/now';
import { useIncomeSummary } from '../income/use-income';

type TaxYearPreview<Value> = {
  /** Those to choose from, newest first. */
  years: readonly number[];
  year: number;
  setYear: (year: number) => void;
  value: Value;
};

/**
 * The year that a tax screen shows, the current one at first, and what `build` makes of it. Pass
 * the same function at every draw.
 */
export function useTaxYearPreview<Value>(
  build: (...year: Parameters<typeof previewTaxSummary>) => Value,
): TaxYearPreview<Value> {
  const records = useStore(selectTaxRecords);
  const currentYear = yearOf(useToday());
  const [year, setYear] = useState(() => yearOf(todayKey()));
  const years = useMemo(() => accountantPackageYears(records, currentYear), [currentYear, records]);
  const income = useIncomeSummary(useMemo(() => yearPeriod(year), [year]));
  const value = useMemo(
    () => build(year, records, income.generatedAt, income),
    [build, income, records, year],
  );
  return { years, year, setYear, value };
}
