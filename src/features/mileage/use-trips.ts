/*
 * Gives screens the trips that aren't deleted, and this month's totals over those same trips. Both
 * go through one selection, so a trip that is missing from the log doesn't count in the totals
 * either.
 */
import { addDays } from '@/domain/dates/calendar-days';
import { addMonths, monthOf } from '@/domain/dates/weeks-and-months';
import type { Trip } from '@/domain/records/trip';
import { mileageTotals, type MileageTotals } from '@/domain/tax/mileage';
import { compareText } from '@/domain/text/compare-text';
import type { DateKey } from '@/domain/values/date-key';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { useToday } from '@/ui/now';

/**
 * Sorting works in place, but on the new array that filter returns, so the stored trips keep their
 * order. Trips of the same date fall back on createdAt, the later one first.
 */
const selectTrips = selector(['trips'], ({ trips }): readonly Trip[] =>
  trips
    .filter(({ deletedAt }) => !deletedAt)
    .sort((a, b) => compareText(b.date, a.date) || compareText(b.createdAt, a.createdAt)),
);

/** The mileage log, the last trip first. */
export function useTrips(): readonly Trip[] {
  return useStore(selectTrips);
}

/**
 * The day comes in as an argument because the range depends on it as well as on the trips.
 */
const selectMileage = selector(['trips'], (state, today: DateKey) => {
  const to = addDays(addMonths(today, 1), -1);
  return mileageTotals(selectTrips(state), { from: monthOf(today), to });
});

/** What was driven this month, and what that deducts. */
export function useMileageThisMonth(): MileageTotals {
  const today = useToday();
  return useStore((state) => selectMileage(state, today));
}
