import { useMemo, useState } from 'react';
import { yearOf } from '@/domain/dates/calendar-days';
import { yearPeriod } from '@/domain/dates/periods';
import { taxYearToShow } from '@/domain/dates/report-years';
import { yearOfPath } from '@/domain/paths';
import { accountantPackageYears } from '@/domain/reports/accountant-package-years';
import type { previewTaxSummary } from '@/services/exports/tax-reports';
import { useStore } from '@/store/store';
import { selectTaxRecords } from '@/store/tax-selectors';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { todayKey, useToday } from '@/ui/now';
import { useIncomeSummary } from '../income/use-income';

/**
 * The year that a tax screen shows, and the function that changes it. At first it is the one that
 * the path names, or else the one being filed. It is chosen once: a year must not change under the
 * reader's eyes at midnight, or when a sync brings older records.
 */
export function useTaxYear(
  offered: readonly number[],
): [year: number, set: (year: number) => void] {
  const named = yearOfPath(usePathParams().year);
  const [first] = useState(() => taxYearToShow(todayKey(), offered));
  const [choice, setChoice] = useState<{ named?: number; year: number }>();
  // An alert may open the screen that shows already, with another year.
  const year = choice && choice.named === named ? choice.year : (named ?? first);
  return [year, (chosen) => setChoice({ named, year: chosen })];
}

type TaxYearPreview<Value> = {
  /** Those to choose from, newest first. */
  years: readonly number[];
  year: number;
  setYear: (year: number) => void;
  value: Value;
};

/**
 * The year that a tax screen shows, and what `build` makes of it. Pass the same function at every
 * draw.
 */
export function useTaxYearPreview<Value>(
  build: (...year: Parameters<typeof previewTaxSummary>) => Value,
): TaxYearPreview<Value> {
  const records = useStore(selectTaxRecords);
  const currentYear = yearOf(useToday());
  const years = useMemo(() => accountantPackageYears(records, currentYear), [currentYear, records]);
  const [year, setYear] = useTaxYear(years);
  const income = useIncomeSummary(useMemo(() => yearPeriod(year), [year]));
  const value = useMemo(
    () => build(year, records, income.generatedAt, income),
    [build, income, records, year],
  );
  return { years, year, setYear, value };
}
