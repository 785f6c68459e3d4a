import { HOUR_MS } from '../../dates/durations';
import type { CalendarEvent, CalendarProviderId } from '../../records/calendar-event';
import { compareText } from '../../text/compare-text';
import { appendTo } from '../../values/append-to';
import { assertNever } from '../../values/result';
import {
  eventEndMs,
  mirroredEventKey,
  mirroredEventOf,
  mirrorKeyOf,
  type CalendarMirror,
  type CalendarSnapshot,
  type MirroredEvent,
  type MirrorHold,
  type SnapshotCalendar,
  type SyncWindow,
} from './mirror-records';
import type { CalendarDiff, CalendarFailure, MissingEvent, PlacedEvent } from './sync-records';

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

/**
 * The mirror after a run. A held calendar keeps its last complete read, so that the next run
 * compares with it again; `awaited` are vanished events that the next run must still see.
 */
export function nextMirror(
  mirror: readonly CalendarMirror[],
  events: readonly CalendarEvent[],
  snapshot: CalendarSnapshot,
  held: ReadonlyMap<string, Pick<MirrorHold, 'missing' | 'mirrored'>>,
  seenAt: string,
  awaited: readonly MissingEvent[] = [],
): CalendarMirror[] {
  const records = new Map(mirror.map((record) => [mirrorKeyOf(record), record]));
  const fetched = eventsByCalendar(events);
  const complete = new Set(snapshot.calendars.map(mirrorKeyOf));

  for (const [key, changes] of fetched) {
    const record = records.get(key);
    if (record === undefined || record.hold !== undefined || complete.has(key)) continue;
    records.set(key, mergeChanges(record, changes));
  }
  for (const { provider, calendarId } of snapshot.calendars) {
    const key = mirrorKeyOf({ provider, calendarId });
    const record = records.get(key);
    const hold = held.get(key);
    if (record !== undefined && hold !== undefined) {
      const { missing, mirrored } = hold;
      records.set(key, { ...record, hold: { at: record.hold?.at ?? seenAt, missing, mirrored } });
      continue;
    }
    const seen = new Map(
      awaited
        .filter((missing) => mirrorKeyOf(missing) === key)
        .map(({ event }) => [event.externalId, event]),
    );
    for (const event of fetched.get(key) ?? []) {
      if (event.status !== 'cancelled') seen.set(event.externalId, mirroredEventOf(event));
    }
    records.set(key, { provider, calendarId, seenAt, events: byExternalId(seen) });
  }
  return [...records]
    .sort(([a], [b]) => compareText(a, b))
    .map(([, record]) => record);
}

/** The record of a calendar of which only a part was read: what came is new, the rest stays. */
export function mergeChanges(
  record: CalendarMirror,
  events: readonly CalendarEvent[],
): CalendarMirror {
  const living = new Map(record.events.map((event) => [event.externalId, event]));
  const cancelled = new Map((record.cancelled ?? []).map((event) => [event.externalId, event]));
  for (const event of events) {
    const { externalId } = event;
    if (event.status !== 'cancelled') {
      living.set(externalId, mirroredEventOf(event));
      cancelled.delete(externalId);
      continue;
    }
    const lastSeen = living.get(externalId);
    if (lastSeen === undefined) continue;
    living.delete(externalId);
    cancelled.set(externalId, lastSeen);
  }
  const { cancelled: _replaced, ...rest } = record;
  return {
    ...rest,
    events: byExternalId(living),
    ...(cancelled.size > 0 && { cancelled: byExternalId(cancelled) }),
  };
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

function eventsByCalendar(events: readonly CalendarEvent[]): Map<string, CalendarEvent[]> {
  const calendars = new Map<string, CalendarEvent[]>();
  for (const event of events) appendTo(calendars, mirrorKeyOf(event), event);
  return calendars;
}

function byExternalId(events: ReadonlyMap<string, MirroredEvent>): MirroredEvent[] {
  return [...events.values()].sort((a, b) => compareText(a.externalId, b.externalId));
}
