import { identityOf, type CalendarEvent } from '../../records/calendar-event';
import type {
  CalendarMirror,
  CalendarSnapshot,
  MirroredEvent,
} from '../../records/calendar-mirror';
import { compareText } from '../../text/compare-text';
import { appendTo } from '../../values/append-to';
import { mirroredEventOf, mirrorKeyOf } from '../calendar-mirror';
import type { IdentityPort } from '../reconcile-ports';
import type { MissingEvent } from '../sync-records';
import type { HeldCalendars } from './mass-removals';

/**
 * The mirror after a run. A held calendar keeps its last complete read, so that the next run
 * compares with it again; `awaited` are vanished events that the next run must still see.
 */
export function nextMirror(
  mirror: readonly CalendarMirror[],
  events: readonly CalendarEvent[],
  snapshot: CalendarSnapshot,
  held: HeldCalendars,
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
  for (const calendar of snapshot.calendars) {
    const key = mirrorKeyOf(calendar);
    const record = records.get(key);
    const hold = held.get(key);
    if (record !== undefined && hold !== undefined) {
      records.set(key, { ...record, hold: { at: record.hold?.at ?? seenAt, ...hold } });
      continue;
    }
    const { provider, calendarId } = calendar;
    const stillAwaited = awaited.filter((missing) => mirrorKeyOf(missing) === key);
    const living = (fetched.get(key) ?? []).filter(({ status }) => status !== 'cancelled');
    const seen = [...stillAwaited.map(({ event }) => event), ...living.map(mirroredEventOf)];
    records.set(key, { provider, calendarId, seenAt, events: byExternalId(seen) });
  }
  return [...records]
    .sort(([a], [b]) => compareText(a, b))
    .map(([, record]) => record);
}

/** Writes down which events are copies of one, for when their looks no longer say so. */
export function withIdentities(
  mirror: readonly CalendarMirror[],
  leaderOf: NonNullable<IdentityPort['leaderOf']>,
): CalendarMirror[] {
  return mirror.map((calendar) => ({
    ...calendar,
    events: calendar.events.map((event) => {
      const own = identityOf(calendar.provider, event.externalId);
      const leader = leaderOf(own);
      if (leader === (event.identity ?? own)) return event;
      const { identity: _outdated, ...rest } = event;
      return leader === own ? rest : { ...rest, identity: leader };
    }),
  }));
}

/** What earlier runs wrote down; a run over a single source finds out nothing about copies. */
export function knownIdentities(
  mirror: readonly CalendarMirror[],
): NonNullable<IdentityPort['leaderOf']> {
  const names = new Map<string, string>();
  for (const { events, provider } of mirror) {
    for (const { externalId, identity } of events) {
      if (identity !== undefined) names.set(identityOf(provider, externalId), identity);
    }
  }
  return (own) => names.get(own) ?? own;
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
    events: byExternalId(living.values()),
    ...(cancelled.size > 0 && { cancelled: byExternalId(cancelled.values()) }),
  };
}

function eventsByCalendar(events: readonly CalendarEvent[]): Map<string, CalendarEvent[]> {
  const calendars = new Map<string, CalendarEvent[]>();
  for (const event of events) appendTo(calendars, mirrorKeyOf(event), event);
  return calendars;
}

/** One event for each id: the last one. */
function byExternalId(events: Iterable<MirroredEvent>): MirroredEvent[] {
  const byId = new Map([...events].map((event) => [event.externalId, event]));
  return [...byId.values()].sort((a, b) => compareText(a.externalId, b.externalId));
}
