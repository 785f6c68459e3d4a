import { addDays } from '@/domain/dates/calendar-days';
import { monthOf, monthWeeks, type WeekStartDay } from '@/domain/dates/weeks-and-months';
import { entriesInMonth } from '@/domain/shifts/agenda';
import {
  countByCalendarFilter,
  needsReview,
  type CalendarEntry,
  type CalendarFilter,
  type Verification,
} from '@/domain/shifts/calendar-entries';
import {
  bucketSpansByDay,
  layoutCalendarSpans,
  type SpanSegment,
} from '@/domain/shifts/calendar-spans';
import { monthSummary, type MonthSummary, type PayFor } from '@/domain/shifts/month-summary';
import type { DateKey } from '@/domain/values/date-key';

// What the calendar shows of one month. Out of ten years of shifts, only those that its grid can
// show are looked at closely, so that turning the page stays quick.

function gridDays(month: DateKey, weekStart: WeekStartDay): [from: DateKey, to: DateKey] {
  const days = monthWeeks(month, weekStart).flat();
  return [days[0] ?? month, days.at(-1) ?? month];
}

/** The entries of the month's grid, and those of the days beside it: a run may go on there. */
export function entriesOfGrid(
  entries: readonly CalendarEntry[],
  month: DateKey,
  weekStart: WeekStartDay,
): CalendarEntry[] {
  const [from, to] = gridDays(month, weekStart);
  const [first, last] = [addDays(from, -1), addDays(to, 1)];
  return entries.filter((entry) => entry.from <= last && entry.to >= first);
}

export type MonthFacts = {
  readonly counts: Readonly<Record<CalendarFilter, number>>;
  readonly summary: MonthSummary;
  /** The states that the grid's key has to explain. */
  readonly states: ReadonlySet<Verification>;
};

export function monthFacts(
  entries: readonly CalendarEntry[],
  month: DateKey,
  payFor: PayFor,
): MonthFacts {
  const own = entriesInMonth(entries, month);
  const states = own.map(({ verification }) => verification);
  return {
    counts: countByCalendarFilter(own),
    summary: monthSummary(own, month, payFor),
    states: new Set(states.filter((state) => state !== 'verified')),
  };
}

/** The day to look at for what waits for the user: this one or the next such day of the month. */
export function dayToReview(entries: readonly CalendarEntry[], selected: DateKey): DateKey {
  const days = entriesInMonth(entries, monthOf(selected))
    .filter(({ verification }) => needsReview(verification))
    .map(({ from, to }) => (from < selected && to >= selected ? selected : from))
    .sort();
  return days.find((day) => day >= selected) ?? days[0] ?? selected;
}

/** The bars of the grid, cut into days. */
export function gridSegments(
  entries: readonly CalendarEntry[],
  month: DateKey,
  weekStart: WeekStartDay,
): ReadonlyMap<DateKey, readonly SpanSegment[]> {
  return bucketSpansByDay(layoutCalendarSpans(entries), ...gridDays(month, weekStart));
}
