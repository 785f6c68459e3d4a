import { monthDays, weekDays, type WeekStartDay } from '@/domain/dates/weeks-and-months';
import type { AgendaView } from '@/domain/records/calendar-view';
import { agendaByDay, collapseFreeDays, entriesOnDay } from '@/domain/shifts/agenda';
import type { CalendarEntry } from '@/domain/shifts/calendar-entries';
import type { DateKey } from '@/domain/values/date-key';

/** A line of the list below the month grid. */
export type AgendaLine =
  | { readonly kind: 'day'; readonly day: DateKey }
  | { readonly kind: 'free'; readonly from: DateKey; readonly to: DateKey }
  /** `day` is the one that it is listed under. */
  | { readonly kind: 'entry'; readonly entry: CalendarEntry; readonly day: DateKey };

export function agendaLineKey(line: AgendaLine): string {
  if (line.kind === 'entry') return line.entry.id;
  return line.kind === 'day' ? `day:${line.day}` : `free:${line.from}`;
}

/** The selected day, or the week or the month around it. */
export function agendaLines(
  view: AgendaView,
  entries: readonly CalendarEntry[],
  day: DateKey,
  weekStart: WeekStartDay,
): AgendaLine[] {
  switch (view) {
    case 'day':
      return entriesOnDay(entries, day).map((entry) => ({ kind: 'entry', entry, day }));
    case 'week':
      return weekLines(entries, weekDays(day, weekStart));
    case 'month':
      return agendaByDay(entries, monthDays(day)).flatMap(dayLines);
  }
}

function weekLines(entries: readonly CalendarEntry[], week: readonly DateKey[]): AgendaLine[] {
  // A shift of several days is listed where it begins. Its other days are not free.
  const days = agendaByDay(entries, week).filter(
    (each) => each.entries.length > 0 || entriesOnDay(entries, each.day).length === 0,
  );
  return collapseFreeDays(days).flatMap((item): AgendaLine[] =>
    item.kind === 'free' ? [item] : dayLines(item),
  );
}

function dayLines({ day, entries }: { day: DateKey; entries: CalendarEntry[] }): AgendaLine[] {
  if (entries.length === 0) return [];
  return [
    { kind: 'day', day },
    ...entries.map((entry): AgendaLine => ({ kind: 'entry', entry, day })),
  ];
}
