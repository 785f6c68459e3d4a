/*
 * Groups the given shifts into titled months. The grouping and the totals are made from calendar
 * entries, and each entry is then traced back to its shift by id.
 */
import { useMemo } from 'react';
import { monthName, monthTitle } from '@/domain/dates/format-dates';
import type { Shift } from '@/domain/records/shift';
import { monthSections, monthSummaryParts } from '@/domain/shifts/month-summary';
import type { DateKey } from '@/domain/values/date-key';
import { findById } from '@/domain/values/find-by-id';
import { useToday } from '@/ui/now';
import { useCalendarEntries } from '../calendar/use-calendar-entries';
import { useExpectedPay } from '../calendar/use-expected-pay';

/** A month in the list of shifts. */
export type ShiftMonth = {
  readonly month: DateKey;
  readonly past: boolean;
  readonly title: string;
  readonly shifts: readonly Shift[];
};

/** The given shifts by month: this one and the coming ones, then the past ones, newest first. */
export function useShiftMonthSections(shifts: readonly Shift[]): readonly ShiftMonth[] {
  const entries = useCalendarEntries();
  const payFor = useExpectedPay();
  const today = useToday();
  return useMemo(() => {
    // Entries that belong to none of the given shifts are left out before the totals are made, so
    // they add nothing to a month's summary.
    const own = entries.filter(({ shiftId }) => findById(shifts, shiftId));
    return monthSections(own, today, payFor).map(({ month, past, entries: within, summary }) => {
      // With today in 2026, a month of 2026 goes by monthName and one of 2025 by monthTitle.
      const isThisYear = month.slice(0, 4) === today.slice(0, 4);
      const name = isThisYear ? monthName(month) : monthTitle(month);
      // MonthHeader splits the title at this same separator.
      return {
        month,
        past,
        title: [name, ...monthSummaryParts(summary)].join(' · '),
        shifts: within.flatMap(({ shiftId }) => findById(shifts, shiftId) ?? []),
      };
    });
  }, [entries, payFor, shifts, today]);
}
