import type {
  AllDayRange,
  CalendarEvent,
  CalendarProviderId,
  EventKey,
} from '../records/calendar-event';
import type { CalendarMirror, MirroredEvent, SnapshotCalendar } from '../records/calendar-mirror';
import { eventAllDayRange } from '../shifts/shift-days';
import { compareText } from '../text/compare-text';
import { remembered } from '../values/remembered';
import { CALENDAR_KINDS } from './providers/calendar-kinds';
import type { CalendarFailure, PlacedEvent } from './sync-records';

/**
 * Stands for all calendars of the phone on which records were made. In the mirror, it holds the
 * events that were not found in this phone's calendars yet.
 */
export const FORMER_PHONE = { provider: 'device', calendarId: 'former phone' } as const;

export function isFormerPhone({ calendarId }: SnapshotCalendar): boolean {
  return calendarId === FORMER_PHONE.calendarId;
}

export function mirrorKeyOf(record: SnapshotCalendar): string {
  return `${record.provider}:${record.calendarId}`;
}

/** The same text that `eventKey` gives the event itself. */
export function mirroredEventKey(
  calendar: SnapshotCalendar,
  event: Pick<MirroredEvent, 'externalId'>,
): string {
  return `${mirrorKeyOf(calendar)}:${event.externalId}`;
}

export function mirroredEventOf(event: CalendarEvent): MirroredEvent {
  const dates = eventAllDayRange(event);
  return {
    externalId: event.externalId,
    title: event.title,
    start: event.start,
    end: event.end,
    ...(dates !== undefined && { dates }),
    ...(event.clock !== undefined && { clock: event.clock }),
    ...(event.location !== undefined && { location: event.location }),
    ...(event.iCalUID !== undefined && { iCalUID: event.iCalUID }),
  };
}

/** The events of a calendar as the mirror keeps them: one for each id, the last one. */
export function byExternalId(events: Iterable<MirroredEvent>): MirroredEvent[] {
  const byId = new Map([...events].map((event) => [event.externalId, event]));
  return [...byId.values()].sort((a, b) => compareText(a.externalId, b.externalId));
}

export function eventEndMs(record: { end: string; dates?: AllDayRange | undefined }): number {
  return Date.parse(record.dates === undefined ? record.end : record.dates.endDateExclusive);
}

/** Every mirrored event by its event key. */
export const lastSeenByKey = remembered(
  (mirror: readonly CalendarMirror[]): ReadonlyMap<EventKey, MirroredEvent> => {
    const lastSeen = new Map<EventKey, MirroredEvent>();
    for (const calendar of mirror) {
      for (const event of calendar.events) lastSeen.set(mirroredEventKey(calendar, event), event);
    }
    return lastSeen;
  },
);

/** Whether an event that a source no longer lists is gone from the calendar. */
export function absenceMeansRemoval(provider: CalendarProviderId): boolean {
  return CALENDAR_KINDS[provider].absenceMeansRemoval;
}

/** The calendars that a source listed from beginning to end. */
export function completeCalendars(
  provider: CalendarProviderId,
  calendarIds: readonly string[],
  report: {
    failed: readonly CalendarFailure[];
    truncated: readonly string[];
    partial?: readonly string[] | undefined;
  },
): SnapshotCalendar[] {
  const incomplete = new Set([
    ...report.failed.map(({ calendarId }) => calendarId),
    ...report.truncated,
    ...(report.partial ?? []),
  ]);
  return calendarIds
    .filter((calendarId) => !incomplete.has(calendarId))
    .map((calendarId) => ({ provider, calendarId }));
}

/** One event as a calendar holds it. */
export function placedIn(calendar: SnapshotCalendar, event: MirroredEvent): PlacedEvent {
  const { provider, calendarId } = calendar;
  return { key: mirroredEventKey(calendar, event), provider, calendarId, event };
}

/** The calendars that are read in general, but that a run didn't read to their end. */
export function unreadCalendars(
  mirror: readonly CalendarMirror[],
  read: readonly SnapshotCalendar[],
  selectedIds: readonly string[],
): CalendarMirror[] {
  const readKeys = new Set(read.map(mirrorKeyOf));
  return mirror.filter(
    (calendar) =>
      !readKeys.has(mirrorKeyOf(calendar)) &&
      !isFormerPhone(calendar) &&
      isSelected(calendar, selectedIds),
  );
}

/** Whether the user reads a calendar; no choice means all. */
export function isSelected(
  { calendarId }: SnapshotCalendar,
  selectedIds: readonly string[],
): boolean {
  return selectedIds.length === 0 || selectedIds.includes(calendarId);
}

/** Takes a source's records out of the mirror, to be put back should its new link fail. */
export function retireMirror(
  mirror: readonly CalendarMirror[],
  provider: CalendarProviderId,
): { mirror: CalendarMirror[]; retired: CalendarMirror[] } {
  return {
    mirror: mirror.filter((record) => record.provider !== provider),
    retired: mirror.filter((record) => record.provider === provider),
  };
}

export function restoreRetiredMirror(
  mirror: readonly CalendarMirror[],
  retired: readonly CalendarMirror[],
): CalendarMirror[] {
  const mirrored = new Set(mirror.map(mirrorKeyOf));
  return [...mirror, ...retired.filter((record) => !mirrored.has(mirrorKeyOf(record)))].sort(
    (a, b) => compareText(mirrorKeyOf(a), mirrorKeyOf(b)),
  );
}
