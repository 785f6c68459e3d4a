import { daysBetween } from '../dates/calendar-days';
import { DAY_MS } from '../dates/durations';
import type { DateRange } from '../dates/local-dates';
import type { Shift } from '../records/shift';
import type { DateKey } from '../values/date-key';
import { firstIndex } from '../values/first-index';
import { remembered } from '../values/remembered';
import { shiftTouchedDays } from './shift-days';

/** A shift near a date: `days` is 0 on its own days, below 0 before them and above 0 after them. */
export type NearShift = { shift: Shift; days: number };

/** The shifts that are not deleted and whose days the date misses by at most so many. */
export function shiftsAround(
  date: DateKey,
  daysOff: number,
  shifts: readonly Shift[],
): NearShift[] {
  return candidates(date, daysOff, shifts)
    .map((span) => ({ shift: span.shift, days: daysFrom(touchedDays(span), date) }))
    .filter(({ days }) => Math.abs(days) <= daysOff);
}

/** The shifts to which something of that day may belong, with a day to spare on either side. */
export function shiftsOnDate(date: DateKey, shifts: readonly Shift[]): Shift[] {
  return shiftsAround(date, 1, shifts).map(({ shift }) => shift);
}

function daysFrom({ from, to }: DateRange, date: DateKey): number {
  if (date < from) return daysBetween(from, date);
  return date > to ? daysBetween(to, date) : 0;
}

// Lists of receipts ask for the shifts around thousands of dates. So the shifts are sorted once,
// and the few near a date are found without looking at the others.

type Span = {
  shift: Shift;
  place: number;
  from: number;
  to: number;
  /** The latest end so far: no shift up to this one reaches further. */
  reach: number;
  start: Date;
  end: Date;
  touched?: { offsets: string; days: DateRange };
};

const spansByStart = remembered((shifts: readonly Shift[]) => {
  const spans = shifts.flatMap((shift, place): Span[] => {
    if (shift.deletedAt) return [];
    const start = new Date(shift.start);
    const end = new Date(shift.end);
    const { startDate = shift.start, endDateExclusive = shift.end } = shift.sourceDates ?? {};
    const from = Math.min(start.getTime(), Date.parse(startDate));
    const to = Math.max(end.getTime(), Date.parse(endDateExclusive));
    return [{ shift, place, from, to, reach: to, start, end }];
  });
  spans.sort((a, b) => a.from - b.from);
  let reach = -Infinity;
  for (const span of spans) span.reach = reach = Math.max(reach, span.to);
  return spans;
});

/**
 * The days of a shift depend on where the phone is, and are slow to tell. They stay what they were
 * while the local time is as far from UTC as it was.
 */
function touchedDays(span: Span): DateRange {
  const offsets = `${span.start.getTimezoneOffset()} ${span.end.getTimezoneOffset()}`;
  if (span.touched?.offsets !== offsets) {
    span.touched = { offsets, days: shiftTouchedDays(span.shift) };
  }
  return span.touched.days;
}

/** All shifts that can lie near the date in any time zone, in the order given. */
function candidates(date: DateKey, daysOff: number, shifts: readonly Shift[]): Span[] {
  const spans = spansByStart(shifts);
  // Somewhere on earth a date begins 14 hours before it does in UTC, or ends 12 hours after.
  const earliest = Date.parse(date) - (daysOff + 1) * DAY_MS;
  const latest = Date.parse(date) + (daysOff + 2) * DAY_MS;
  const found: Span[] = [];
  for (let i = firstIndex(spans, ({ from }) => from > latest) - 1; i >= 0; i -= 1) {
    const span = spans[i];
    if (!span || span.reach < earliest) break;
    if (span.to >= earliest) found.push(span);
  }
  return found.sort((a, b) => a.place - b.place);
}
