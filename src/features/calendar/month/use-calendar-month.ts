/*
 * Gathers in one hook what a month view needs from the stored entries. The full list is cut to the
 * month's grid first, and conflicts and facts are worked out from that cut before the filter is
 * applied, so a change of filter recomputes neither of them.
 */
import { useMemo } from 'react';
import {
  matchesCalendarFilter,
  type CalendarEntry,
  type CalendarFilter,
} from '@/domain/shifts/calendar-entries';
import type { DateKey } from '@/domain/values/date-key';
import { useStore } from '@/store/store';
import { useEntryConflicts } from '../../time-off/use-booking-conflicts';
import { useCalendarEntries, usePlaceBadges } from '../use-calendar-entries';
import { useExpectedPay } from '../use-expected-pay';
import { LOCALE_WEEK_START } from '../week-start';
import { entriesOfGrid, monthFacts } from './calendar-month';

/**
 * What the calendar shows, and says about a month. The filter narrows only what grid and list show.
 */
export function useCalendarMonth(month: DateKey, filter: CalendarFilter) {
  const showIgnored = useStore((state) => state.showIgnoredEntries);
  const all = useCalendarEntries(showIgnored);
  const badges = usePlaceBadges(all);
  const payFor = useExpectedPay();

  const unfiltered = useMemo(() => entriesOfGrid(all, month, LOCALE_WEEK_START), [all, month]);
  const conflicts = useEntryConflicts(unfiltered);
  const facts = useMemo(() => monthFacts(unfiltered, month, payFor), [month, unfiltered, payFor]);
  // `entries` is the whole list after the filter, `listed` only what entriesOfGrid kept for this
  // month. Both go through `passing`, so they cannot disagree on what the filter lets through.
  const entries = useMemo(() => passing(all, filter), [all, filter]);
  const listed = useMemo(() => passing(unfiltered, filter), [filter, unfiltered]);
  return { ...facts, badges, conflicts, entries, unfiltered, listed };
}

function passing(entries: readonly CalendarEntry[], filter: CalendarFilter): CalendarEntry[] {
  return entries.filter(({ verification }) => matchesCalendarFilter(verification, filter));
}
