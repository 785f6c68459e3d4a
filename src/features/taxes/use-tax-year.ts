import { useMemo, useState } from 'react';
import { yearOf } from '@/domain/dates/calendar-days';
import { yearPeriod } from '@/domain/dates/periods';
import { accountantPackageYears } from '@/domain/reports/accountant-package-years';
import type { TaxSummary } from '@/domain/tax/tax-summary';
import { taxSummaryOfYear } from '@/services/exports/tax-reports';
import { useStore } from '@/store/store';
import { selectTaxRecords } from '@/store/tax-selectors';
import { todayKey, useToday } from '@/ui/now';
import { useIncomeSummary } from '../income/use-income';

type TaxYear = {
  /** Those to choose from, newest first. */
  years: readonly number[];
  year: number;
  setYear: (year: number) => void;
  summary: TaxSummary;
};

/** The year that a tax screen shows, the current one at first, and what it comes to. */
export function useTaxYear(): TaxYear {
  const records = useStore(selectTaxRecords);
  const currentYear = yearOf(useToday());
  const [year, setYear] = useState(() => yearOf(todayKey()));
  const years = useMemo(() => accountantPackageYears(records, currentYear), [currentYear, records]);
  const income = useIncomeSummary(useMemo(() => yearPeriod(year), [year]));
  const summary = useMemo(
    () => taxSummaryOfYear(year, records, income.generatedAt, income),
    [income, records, year],
  );
  return { years, year, setYear, summary };
}
