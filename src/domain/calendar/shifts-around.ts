import { daysBetween } from '../dates/calendar-days';
import { DAY_MS } from '../dates/durations';
import type { Shift } from '../records/shift';
import type { DateKey } from '../values/date-key';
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
    .map(({ shift }) => ({ shift, days: daysOffShift(date, shift) }))
    .filter(({ days }) => Math.abs(days) <= daysOff);
}

/** The shifts to which something of that day may belong, with a day to spare on either side. */
export function shiftsOnDate(date: DateKey, shifts: readonly Shift[]): Shift[] {
  return shiftsAround(date, 1, shifts).map(({ shift }) => shift);
}

function daysOffShift(date: DateKey, shift: Shift): number {
  const { from, to } = shiftTouchedDays(shift);
  if (date < from) return -daysBetween(date, from);
  return date > to ? daysBetween(to, date) : 0;
}

type Span = {
  shift: Shift;
  place: number;
  from: number;
  to: number;
  /** The latest end so far: no shift up to this one reaches further. */
  reach: number;
};

/**
 * The shifts in the order of their starts. Lists of receipts ask for the shifts around thousands of
 * dates, and the days of a shift are slow to tell: they depend on where the phone is.
 */
const spansByStart = remembered((shifts: readonly Shift[]) => {
  const spans = shifts.flatMap((shift, place): Span[] => {
    if (shift.deletedAt) return [];
    const { start, end, sourceDates: days } = shift;
    const ends = [start, end, ...(days ? [days.startDate, days.endDateExclusive] : [])]
      .map((text) => Date.parse(text))
      .filter((time) => !Number.isNaN(time));
    return [{ shift, place, from: Math.min(...ends), to: Math.max(...ends), reach: 0 }];
  });
  spans.sort((a, b) => a.from - b.from);
  let reach = -Infinity;
  for (const span of spans) span.reach = reach = Math.max(reach, span.to);
  return spans;
});

/** All shifts that can lie near the date in any time zone, in the order given. */
function candidates(date: DateKey, daysOff: number, shifts: readonly Shift[]): Span[] {
  const spans = spansByStart(shifts);
  // Somewhere on earth a date begins 14 hours before it does in UTC, or ends 12 hours after.
  const earliest = Date.parse(date) - (daysOff + 1) * DAY_MS;
  const latest = Date.parse(date) + (daysOff + 2) * DAY_MS;
  const found: Span[] = [];
  for (let i = countUpTo(spans, latest) - 1; i >= 0; i -= 1) {
    const span = spans[i];
    if (!span || span.reach < earliest) break;
    if (span.to >= earliest) found.push(span);
  }
  return found.sort((a, b) => a.place - b.place);
}

/** How many of the sorted spans start at that time or before. */
function countUpTo(spans: readonly Span[], time: number): number {
  let low = 0;
  let high = spans.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((spans[middle]?.from ?? Infinity) <= time) low = middle + 1;
    else high = middle;
  }
  return low;
}
