import { HOUR_MS } from '../../dates/durations';
import type { CalendarProviderId } from '../../records/calendar-event';
import type {
  CalendarMirror,
  CalendarSnapshot,
  MirroredEvent,
  SnapshotCalendar,
  SyncWindow,
} from '../../records/calendar-mirror';
import { assertNever } from '../../values/result';
import { eventEndMs, mirroredEventKey, mirrorKeyOf } from './mirror-records';
import type { CalendarDiff, CalendarFailure, PlacedEvent } from './sync-records';

/** Whether an event that a source no longer lists is gone from the calendar. */
export function absenceMeansRemoval(provider: CalendarProviderId): boolean {
  switch (provider) {
    case 'google':
    case 'outlook':
    case 'demo':
    case 'device':
    case 'ics':
      return true;
    case 'apple':
      return false;
    default:
      return assertNever(provider, `Unknown calendar provider ${String(provider)}`);
  }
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

/**
 * Whether the window covers the event whole. Sources differ on events that reach over its edges,
 * and an all-day event may be read in any time zone, so both are never taken for removed.
 */
export function insideWindow(event: MirroredEvent, window: SyncWindow): boolean {
  const { dates } = event;
  const startMs =
    dates === undefined ? Date.parse(event.start) : Date.parse(dates.startDate) - 14 * HOUR_MS;
  const endMs = dates === undefined ? Date.parse(event.end) : eventEndMs(event) + 12 * HOUR_MS;
  return startMs >= Date.parse(window.from) && endMs <= Date.parse(window.to);
}

/** One event as a calendar holds it. */
export function placedIn(calendar: SnapshotCalendar, event: MirroredEvent): PlacedEvent {
  const { provider, calendarId } = calendar;
  return { key: mirroredEventKey(calendar, event), provider, calendarId, event };
}

/** Finds what the completely read calendars held before and no longer hold. */
export function diffSnapshot(
  mirror: readonly CalendarMirror[],
  snapshot: CalendarSnapshot,
  isPresent: (provider: CalendarProviderId, externalId: string) => boolean,
  takesPart: (event: MirroredEvent, calendar: CalendarMirror) => boolean,
): CalendarDiff[] {
  const read = new Set(
    snapshot.calendars.filter(({ provider }) => absenceMeansRemoval(provider)).map(mirrorKeyOf),
  );
  return mirror
    .filter((calendar) => read.has(mirrorKeyOf(calendar)))
    .map((calendar) => {
      const compared = calendar.events.filter(
        (event) => insideWindow(event, snapshot.window) && takesPart(event, calendar),
      );
      const missing = compared
        .filter((event) => !isPresent(calendar.provider, event.externalId))
        .map((event) => placedIn(calendar, event));
      return { mirror: calendar, mirrored: compared.length, missing };
    });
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
      (selectedIds.length === 0 || selectedIds.includes(calendar.calendarId)),
  );
}
