import { useMemo } from 'react';
import { addDays } from '@/domain/dates/calendar-days';
import { monthWeeks } from '@/domain/dates/weeks-and-months';
import { entriesInMonth } from '@/domain/shifts/agenda';
import {
  countByCalendarFilter,
  matchesCalendarFilter,
  type CalendarEntry,
  type CalendarFilter,
} from '@/domain/shifts/calendar-entries';
import { bucketSpansByDay, layoutCalendarSpans } from '@/domain/shifts/calendar-spans';
import { monthSummary } from '@/domain/shifts/month-summary';
import type { DateKey } from '@/domain/values/date-key';
import { useStore } from '@/store/store';
import { useEntryConflicts } from '../time-off/use-booking-conflicts';
import { useCalendarEntries, useExpectedPay, usePlaceBadges } from './use-calendar-entries';
import { LOCALE_WEEK_START } from './week-start';

/**
 * What the calendar shows of a month. Out of ten years of shifts, only those that the grid can show
 * are looked at closely, so that turning the page stays quick.
 */
export function useCalendarMonth(month: DateKey, filter: CalendarFilter) {
  const showIgnored = useStore((state) => state.showIgnoredEntries);
  const entries = useCalendarEntries(showIgnored);
  const badges = usePlaceBadges(entries);
  const payFor = useExpectedPay();

  const [from, to] = useMemo(() => {
    const days = monthWeeks(month, LOCALE_WEEK_START).flat();
    return [days[0] ?? month, days.at(-1) ?? month];
  }, [month]);
  const near = useMemo(() => entriesAround(entries, from, to), [entries, from, to]);
  const conflicts = useEntryConflicts(near);
  const ofMonth = useMemo(() => {
    const own = entriesInMonth(near, month);
    const toLookAt = own.map(({ verification }) => verification).filter((each) => each !== 'verified');
    return {
      counts: countByCalendarFilter(own),
      summary: monthSummary(near, month, payFor),
      /** The states that the key has to explain. */
      states: new Set(toLookAt),
    };
  }, [month, near, payFor]);

  const filtered = useMemo(
    () => near.filter(({ verification }) => matchesCalendarFilter(verification, filter)),
    [filter, near],
  );
  const segments = useMemo(
    () => bucketSpansByDay(layoutCalendarSpans(filtered), from, to),
    [filtered, from, to],
  );
  return { ...ofMonth, badges, conflicts, entries: filtered, segments };
}

/** The entries between two days, and those of the days beside them: a run may go on there. */
function entriesAround(
  entries: readonly CalendarEntry[],
  from: DateKey,
  to: DateKey,
): CalendarEntry[] {
  const [first, last] = [addDays(from, -1), addDays(to, 1)];
  return entries.filter((entry) => entry.from <= last && entry.to >= first);
}
