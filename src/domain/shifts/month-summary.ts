import { monthOf } from '../dates/weeks-and-months';
import { formatCents } from '../money/format-cents';
import { sumCents } from '../money/sums';
import { compareText } from '../text/compare-text';
import { formatHours, plural } from '../text/phrases';
import { appendTo } from '../values/append-to';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { roundToTenth } from '../values/rounding';
import { entriesInMonth } from './agenda';
import { glanceKind, inOrderOfTime, needsReview, type CalendarEntry } from './calendar-entries';
import { shiftHours } from './shift-details';

/** What a month of the schedule comes to. A night counts in the month in which it starts. */
export type MonthSummary = {
  shifts: number;
  nights: number;
  hours: number;
  /** Entries that wait for the user: also shifts that changed, or were called off. */
  review: number;
  /** Absent when no shift has a known rate. */
  expectedCents?: Cents;
};

/** The expected pay of an entry, if it has one. */
export type PayFor = (entry: CalendarEntry) => Cents | undefined;

const noPay: PayFor = () => undefined;

export function monthSummary(
  entries: readonly CalendarEntry[],
  month: DateKey,
  payFor: PayFor = noPay,
): MonthSummary {
  const own = entriesInMonth(entries, month);
  const shifts = own.filter((entry) => glanceKind(entry) === 'shift');
  const hours = shifts.map((entry) => (entry.allDay ? 0 : shiftHours(entry)));
  const pay = shifts.map(payFor).filter((cents) => cents !== undefined);
  return {
    shifts: shifts.length,
    nights: shifts.filter(({ shiftType }) => shiftType === 'night').length,
    hours: hours.reduce((sum, each) => sum + each, 0),
    review: own.filter(({ verification }) => needsReview(verification)).length,
    ...(pay.length > 0 && { expectedCents: sumCents(pay) }),
  };
}

/** The parts of "12 shifts · 4 nights · 144 h · $21,600.00 expected". */
export function monthSummaryParts(summary: MonthSummary): string[] {
  const { shifts, nights, expectedCents } = summary;
  if (shifts === 0) return ['No shifts this month'];
  const hours = roundToTenth(summary.hours);
  return [
    plural(shifts, 'shift'),
    ...(nights > 0 ? [plural(nights, 'night')] : []),
    ...(hours > 0 ? [formatHours(hours)] : []),
    ...(expectedCents === undefined ? [] : [`${formatCents(expectedCents)} expected`]),
  ];
}

/** One month in the list of shifts. */
export type MonthSection = {
  month: DateKey;
  past: boolean;
  entries: CalendarEntry[];
  summary: MonthSummary;
};

/** This month and the coming ones from their first day on, then the past ones, newest first. */
export function monthSections(
  entries: readonly CalendarEntry[],
  today: DateKey,
  payFor: PayFor = noPay,
): MonthSection[] {
  const months = new Map<DateKey, CalendarEntry[]>();
  for (const entry of inOrderOfTime(entries)) {
    appendTo(months, monthOf(entry.from), entry);
  }
  const sections = [...months]
    .sort(([a], [b]) => compareText(a, b))
    .map(([month, own]) => {
      const past = month < monthOf(today);
      const summary = monthSummary(own, month, payFor);
      return { month, past, entries: past ? own.reverse() : own, summary };
    });
  return [
    ...sections.filter(({ past }) => !past),
    ...sections.filter(({ past }) => past).reverse(),
  ];
}
