/*
 * Builds the records and text keys by which stored calendars and fetched events are matched. An
 * event key is its calendar's key plus the external id, so both come from one place and stay in
 * step.
 */
import type { AllDayRange, CalendarEvent } from '../../records/calendar-event';
import type {
  CalendarMirror,
  MirroredEvent,
  SnapshotCalendar,
} from '../../records/calendar-mirror';
import { eventAllDayRange } from '../shift-days';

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

/**
 * Optional fields are left out rather than set to undefined, so a timed event has no dates key at
 * all.
 */
export function mirroredEventOf(event: CalendarEvent): MirroredEvent {
  const dates = eventAllDayRange(event);
  return {
    externalId: event.externalId,
    title: event.title,
    start: event.start,
    end: event.end,
    ...(dates !== undefined && { dates }),
    ...(event.location !== undefined && { location: event.location }),
    ...(event.iCalUID !== undefined && { iCalUID: event.iCalUID }),
  };
}

/**
 * An all-day end is the day after the last one, read as midnight UTC: an event on 1 March ends at
 * 2 March 00:00Z.
 */
export function eventEndMs(record: { end: string; dates?: AllDayRange | undefined }): number {
  return Date.parse(record.dates === undefined ? record.end : record.dates.endDateExclusive);
}

/** Every mirrored event by its event key. */
export function lastSeenByKey(mirror: readonly CalendarMirror[]): Map<string, MirroredEvent> {
  // If a key occurs twice, the later event replaces the earlier one.
  const lastSeen = new Map<string, MirroredEvent>();
  for (const calendar of mirror) {
    for (const event of calendar.events) lastSeen.set(mirroredEventKey(calendar, event), event);
  }
  return lastSeen;
}
