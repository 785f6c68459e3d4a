import { identityOf, type CalendarEvent, type EventKey } from '../../records/calendar-event';
import type {
  CalendarMirror,
  CalendarSnapshot,
  MirroredEvent,
  SnapshotCalendar,
} from '../../records/calendar-mirror';
import { compareText } from '../../text/compare-text';
import { appendTo } from '../../values/append-to';
import { remembered } from '../../values/remembered';
import {
  byExternalId,
  lastSeenByKey,
  mirroredEventKey,
  mirroredEventOf,
  mirrorKeyOf,
} from '../calendar-mirror';
import { identityOfEvent, identityOfPlaced } from '../event-links';
import type { IdentityPort } from '../reconcile-ports';
import { sameValues, valuesOf } from '../review/source-conflicts';
import type { Succession } from './followed-events';
import type { HeldCalendars } from './mass-removals';

/**
 * The mirror after a run. A held calendar keeps its last complete read, so that the next run
 * compares with it again.
 */
export function nextMirror(
  mirror: readonly CalendarMirror[],
  events: readonly CalendarEvent[],
  snapshot: CalendarSnapshot,
  held: HeldCalendars,
  seenAt: string,
): CalendarMirror[] {
  const records = new Map(mirror.map((record) => [mirrorKeyOf(record), record]));
  const fetched = changesByCalendar(events);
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
    const living = (fetched.get(key) ?? []).filter(({ status }) => status !== 'cancelled');
    const seen = byExternalId(living.map(mirroredEventOf));
    records.set(key, { provider, calendarId, seenAt, events: seen });
  }
  return [...records].sort(([a], [b]) => compareText(a, b)).map(([, record]) => record);
}

/** The mirror with each lost event where its successor is, but as it was last seen. */
export function withMovedEntries(
  mirror: readonly CalendarMirror[],
  read: readonly SnapshotCalendar[],
  successions: readonly Succession[],
): CalendarMirror[] {
  const left = new Set(successions.map(({ from }) => from.key));
  const names = new Map(
    successions.map(({ from, to }) => [identityOfPlaced(from), identityOfEvent(to)]),
  );
  const arrived = new Map<string, MirroredEvent[]>();
  for (const { from, to } of successions) {
    appendTo(arrived, mirrorKeyOf(to), { ...from.event, externalId: to.externalId });
  }
  const known = new Set(mirror.map(mirrorKeyOf));
  const added = read
    .filter((calendar) => !known.has(mirrorKeyOf(calendar)))
    .map((calendar) => ({ ...calendar, seenAt: '', events: [] }));
  return [...mirror, ...added].map((calendar) => {
    const stayed = calendar.events.filter((event) => !left.has(mirroredEventKey(calendar, event)));
    const events = [...stayed, ...(arrived.get(mirrorKeyOf(calendar)) ?? [])].map((event) => {
      const name = event.identity && names.get(event.identity);
      return name ? { ...event, identity: name } : event;
    });
    return { ...calendar, events: byExternalId(events) };
  });
}

/**
 * Writes down which events are copies of one, for when their looks no longer say so. `leaderOf` is
 * also told which name was written down before.
 */
export function withIdentities(
  mirror: readonly CalendarMirror[],
  leaderOf: (identity: string, known: string) => string,
): CalendarMirror[] {
  return mirror.map((calendar) => ({
    ...calendar,
    events: calendar.events.map((event) => {
      const own = identityOf(calendar.provider, event.externalId);
      const known = event.identity ?? own;
      const leader = leaderOf(own, known);
      if (leader === known) return event;
      const { identity: _outdated, ...rest } = event;
      return leader === own ? rest : { ...rest, identity: leader };
    }),
  }));
}

/**
 * Notes with each event which copy of it another calendar removed. Once it is missing here too, it
 * was called off, and not only left out because it has begun.
 */
export function withRemovedCopies(
  next: CalendarMirror[],
  before: readonly CalendarMirror[],
  leaderOf: NonNullable<IdentityPort['leaderOf']>,
): CalendarMirror[] {
  const present = new Set(next.flatMap(identitiesIn));
  const removed = new Map<string, EventKey>();
  for (const calendar of before) {
    // The user said that nothing was removed there.
    if (calendar.hold?.release === 'keep') continue;
    for (const event of calendar.events) {
      const own = identityOf(calendar.provider, event.externalId);
      if (!present.has(own)) removed.set(leaderOf(own), mirroredEventKey(calendar, event));
    }
  }
  const isNoted = before.some(({ events }) => events.some((event) => event.removedCopy));
  if (removed.size === 0 && !isNoted) return next;
  const [known, living] = [lastSeenByKey(before), lastSeenByKey(next)];

  const removedCopyOf = (calendar: CalendarMirror, event: MirroredEvent): EventKey | undefined => {
    const copy = removed.get(leaderOf(identityOf(calendar.provider, event.externalId)));
    if (copy !== undefined) return copy;
    const last = known.get(mirroredEventKey(calendar, event));
    if (last?.removedCopy === undefined || living.has(last.removedCopy)) return undefined;
    // A calendar with news of it doesn't lag behind.
    return sameValues(valuesOf(last), valuesOf(event)) ? last.removedCopy : undefined;
  };
  return next.map((calendar) => ({
    ...calendar,
    events: calendar.events.map((event) => {
      const removedCopy = removedCopyOf(calendar, event);
      if (removedCopy === event.removedCopy) return event;
      const { removedCopy: _outdated, ...rest } = event;
      return removedCopy === undefined ? rest : { ...rest, removedCopy };
    }),
  }));
}

function identitiesIn({ events, provider }: CalendarMirror): string[] {
  return events.map(({ externalId }) => identityOf(provider, externalId));
}

/** What earlier runs wrote down; a run over a single source finds out nothing about copies. */
export const knownIdentities = remembered(
  (mirror: readonly CalendarMirror[]): NonNullable<IdentityPort['leaderOf']> => {
    const names = new Map<string, string>();
    for (const { events, provider } of mirror) {
      for (const { externalId, identity } of events) {
        if (identity !== undefined) names.set(identityOf(provider, externalId), identity);
      }
    }
    return (own) => names.get(own) ?? own;
  },
);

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

function changesByCalendar(events: readonly CalendarEvent[]): Map<string, CalendarEvent[]> {
  const calendars = new Map<string, CalendarEvent[]>();
  for (const event of events) appendTo(calendars, mirrorKeyOf(event), event);
  return calendars;
}
