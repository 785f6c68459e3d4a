import { isWithin } from '../dates/calendar-days';
import { monthOf } from '../dates/weeks-and-months';
import type { DateKey } from '../values/date-key';
import type { CalendarEntry } from './calendar-entries';

/** The entries that begin in the month of a day. */
export function entriesInMonth(entries: readonly CalendarEntry[], day: DateKey): CalendarEntry[] {
  const month = monthOf(day);
  return entries.filter(({ from }) => monthOf(from) === month);
}

export function entriesOnDay(entries: readonly CalendarEntry[], day: DateKey): CalendarEntry[] {
  return entries.filter(({ from, to }) => isWithin(day, from, to));
}

export type AgendaDay = { day: DateKey; entries: CalendarEntry[] };

/** An entry of several days is listed once: where it begins, or on the first day shown. */
export function agendaByDay(
  entries: readonly CalendarEntry[],
  days: readonly DateKey[],
): AgendaDay[] {
  return days.map((day, index) => ({
    day,
    entries: index === 0 ? entriesOnDay(entries, day) : entries.filter(({ from }) => from === day),
  }));
}

/** A line of the agenda: a day with its entries, or a stretch without any. */
export type AgendaItem =
  | { kind: 'day'; day: DateKey; entries: CalendarEntry[] }
  | { kind: 'free'; from: DateKey; to: DateKey };

export function collapseFreeDays(days: readonly AgendaDay[]): AgendaItem[] {
  const items: AgendaItem[] = [];
  for (const { day, entries } of days) {
    const previous = items.at(-1);
    if (entries.length > 0) items.push({ kind: 'day', day, entries });
    else if (previous?.kind === 'free') previous.to = day;
    else items.push({ kind: 'free', from: day, to: day });
  }
  return items;
}

/** Whether the row of an entry under a day needs no date beside its times. */
export function showsTimeOnly(
  entry: { readonly from: DateKey; readonly allDay?: boolean },
  day: DateKey,
): boolean {
  return !entry.allDay && entry.from === day;
}
