import { addDays } from '../dates/calendar-days';
import { compareText } from '../text/compare-text';
import { appendTo } from '../values/append-to';
import type { DateKey } from '../values/date-key';
import type { CalendarEntry, Verification } from './calendar-entries';
import { groupConsecutiveBlocks } from './schedule-runs';

/** A bar of the month grid: a run of entries of one title, place and state of review. */
export type CalendarSpan = {
  key: string;
  title: string;
  verification: Verification;
  from: DateKey;
  to: DateKey;
  entries: CalendarEntry[];
  /** The row of bars that it lies in, from 0. */
  lane: number;
};

/** Gives each span the first lane that is free on all its days. */
export function layoutCalendarSpans(entries: readonly CalendarEntry[]): CalendarSpan[] {
  const blocks = groupConsecutiveBlocks(entries, ({ verification }) => verification).sort(
    (a, b) => compareText(a.from, b.from) || compareText(b.to, a.to),
  );
  const lastDays: DateKey[] = [];
  return blocks.map(({ key, title, from, to, events }) => {
    const free = lastDays.findIndex((lastDay) => lastDay < from);
    const lane = free === -1 ? lastDays.length : free;
    lastDays[lane] = to;
    const verification = events[0]?.verification ?? 'verified';
    return { key, title, verification, from, to, entries: events, lane };
  });
}

/** The piece of a span on one day. */
export type SpanSegment = {
  span: CalendarSpan;
  position: 'single' | 'start' | 'middle' | 'end';
};

/** The pieces on each day of a range, by lane. A span that began before it goes on in it. */
export function bucketSpansByDay(
  spans: readonly CalendarSpan[],
  from: DateKey,
  to: DateKey,
): Map<DateKey, SpanSegment[]> {
  const days = new Map<DateKey, SpanSegment[]>();
  for (const span of [...spans].sort((a, b) => a.lane - b.lane)) {
    // An all-day event may last years: only the days of the range are walked.
    const last = span.to < to ? span.to : to;
    for (let day = span.from > from ? span.from : from; day <= last; day = addDays(day, 1)) {
      appendTo(days, day, { span, position: positionOn(day, span) });
    }
  }
  return days;
}

function positionOn(day: DateKey, { from, to }: CalendarSpan): SpanSegment['position'] {
  if (from === to) return 'single';
  if (day === from) return 'start';
  return day === to ? 'end' : 'middle';
}

// Of a bar's label: how wide a capital is for its font size, and the gap after the glyph.
export const MONTH_BAR_LABEL = { capitalEm: 0.76, glyphGap: 2 } as const;

export function monthBarCodeWidth(code: string, fontSize: number): number {
  return code.length * fontSize * MONTH_BAR_LABEL.capitalEm;
}

/** Whether a bar has room for a glyph before its code; a width of 0 is not measured yet. */
export function monthBarShowsGlyph(bar: {
  width: number;
  code: string;
  fontSize: number;
  glyphSize: number;
}): boolean {
  const needed =
    bar.glyphSize + MONTH_BAR_LABEL.glyphGap + monthBarCodeWidth(bar.code, bar.fontSize);
  return bar.width <= 0 || needed <= bar.width;
}
