import type { CalendarInfo, CalendarSyncCursor } from '../../records/calendar-connection';
import type { CalendarEvent, CalendarProviderId } from '../../records/calendar-event';
import type { CalendarMirror, MirroredEvent } from '../../records/calendar-mirror';
import type { CandidateShift } from '../../records/candidate-shift';
import { mirroredEventOf } from '../calendar-mirror';
import type { SourceError } from '../connection/source-errors';
import { sameValues, valuesOf } from '../review/source-conflicts';
import type { CalendarFailure } from '../sync-records';

/** What a source read of one calendar. */
export type CalendarFetch = {
  readonly events: readonly CalendarEvent[];
  /** The list was cut short at a page or size cap. */
  readonly truncated: boolean;
  /** False when an event that is missing here may still exist. */
  readonly complete?: boolean;
  /** Some entries could not be read. What is known of them is among the events. */
  readonly hasGaps?: boolean;
  /** Null drops the stored cursor; when absent, that one stays. */
  readonly cursor?: CalendarSyncCursor | null;
};

export type CursorChange = {
  readonly calendarId: string;
  readonly cursor: CalendarSyncCursor | null;
};

/** What a source read of all calendars that it was asked for. */
export type CalendarFetchReport = {
  readonly events: readonly CalendarEvent[];
  readonly failed: readonly CalendarFailure[];
  /** Ids of the calendars whose list was cut short. */
  readonly truncated: readonly string[];
  /** Ids of the calendars in which a missing event may still exist. */
  readonly partial?: readonly string[];
  /** Ids of the calendars of which some entries could not be read. */
  readonly withGaps?: readonly string[];
  readonly cursors?: readonly CursorChange[];
};

/** Reads every calendar by itself, so that one that fails doesn't hold up the others. */
export async function fetchCalendarsIsolated(
  calendarIds: readonly string[],
  fetchCalendar: (calendarId: string) => Promise<CalendarFetch>,
  toSourceError: (thrown: unknown) => SourceError,
): Promise<CalendarFetchReport> {
  const events: CalendarEvent[] = [];
  const failed: CalendarFailure[] = [];
  const truncated: string[] = [];
  const partial: string[] = [];
  const withGaps: string[] = [];
  const cursors: CursorChange[] = [];

  // Async, so that a fetch that throws at once fails alone as well.
  const results = await Promise.allSettled(calendarIds.map(async (id) => fetchCalendar(id)));
  results.forEach((result, index) => {
    const calendarId = calendarIds[index]!;
    if (result.status === 'rejected') {
      failed.push({ calendarId, error: toSourceError(result.reason) });
      return;
    }
    const { value } = result;
    for (const event of value.events) events.push(event);
    if (value.truncated) truncated.push(calendarId);
    if (value.complete === false) partial.push(calendarId);
    if (value.hasGaps) withGaps.push(calendarId);
    if (value.cursor !== undefined) cursors.push({ calendarId, cursor: value.cursor });
  });

  return {
    events,
    failed,
    truncated,
    ...(partial.length > 0 && { partial }),
    ...(withGaps.length > 0 && { withGaps }),
    ...(cursors.length > 0 && { cursors }),
  };
}

/** Notes with each stored calendar what went wrong with it, if anything. */
export function markCalendarIssues(
  calendars: readonly CalendarInfo[],
  report: Pick<CalendarFetchReport, 'failed' | 'truncated'>,
): CalendarInfo[] {
  const failed = new Set(report.failed.map(({ calendarId }) => calendarId));
  return calendars.map(({ issue: _issue, ...calendar }) => {
    if (failed.has(calendar.id)) return { ...calendar, issue: 'unavailable' };
    return report.truncated.includes(calendar.id) ? { ...calendar, issue: 'truncated' } : calendar;
  });
}

/** Takes over the cursors of a report. The calendars to reset are listed in full the next time. */
export function withCalendarCursors(
  calendars: readonly CalendarInfo[],
  cursors: readonly CursorChange[] = [],
  reset: ReadonlySet<string> = new Set(),
): CalendarInfo[] {
  const changes = new Map(cursors.map(({ calendarId, cursor }) => [calendarId, cursor]));
  return calendars.map((calendar) => {
    const change = reset.has(calendar.id) ? null : changes.get(calendar.id);
    if (change === undefined) return calendar;
    const { cursor: _cursor, ...rest } = calendar;
    return change ? { ...rest, cursor: change } : rest;
  });
}

/** What the app still knows of an event: a source may name a cancelled one by its id alone. */
export type KnownEvent = Pick<
  MirroredEvent,
  'title' | 'start' | 'end' | 'dates' | 'clock' | 'location'
> &
  Partial<Pick<CalendarEvent, 'updated'>>;
export type KnownEventLookup = (calendarId: string, externalId: string) => KnownEvent | undefined;

export function knownCalendarEvents(
  provider: CalendarProviderId,
  mirror: readonly CalendarMirror[],
  candidates: readonly Pick<CandidateShift, 'event'>[],
): KnownEventLookup {
  const known = new Map<string, KnownEvent>();
  const keyOf = (calendarId: string, externalId: string) =>
    JSON.stringify([calendarId, externalId]);
  for (const calendar of mirror) {
    if (calendar.provider !== provider) continue;
    for (const event of calendar.events) {
      known.set(keyOf(calendar.calendarId, event.externalId), event);
    }
  }
  for (const { event } of candidates) {
    if (event.provider !== provider) continue;
    const key = keyOf(event.calendarId, event.externalId);
    const seen = known.get(key);
    // What was decided about no longer follows its event: the mirror then knows better.
    const isCurrent = !seen || sameValues(valuesOf(seen), valuesOf(mirroredEventOf(event)));
    if (isCurrent) known.set(key, event);
  }
  return (calendarId, externalId) => known.get(keyOf(calendarId, externalId));
}
