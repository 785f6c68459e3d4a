import {
  eventKey,
  identityOf,
  type CalendarEvent,
  type EventKey,
} from '../../../records/calendar-event';
import type { CalendarMirror, MirroredEvent } from '../../../records/calendar-mirror';
import { mirroredEventKey, mirrorKeyOf } from '../../calendar-mirror';
import { identityOfEvent } from '../../event-links';
import type { SyncState } from '../../sync-records';
import { speaksBefore } from './event-groups';
import { anchorsOf, type AnchorEntry } from './group-names';
import type { LinkedPair } from './identity-groups';

/** All events that a run knows of, by their own identities. */
export type KnownEvents = {
  fetched: ReadonlyMap<string, CalendarEvent>;
  /** As the calendars held them when they were last read. */
  seen: ReadonlyMap<string, MirroredEvent>;
  /** What a calendar holds now; one that wasn't read is taken to hold what it held. */
  present: ReadonlySet<string>;
  /** What is missing from calendars that were read to their end. */
  vanished: ReadonlySet<string>;
  anchors: ReadonlyMap<string, AnchorEntry>;
};

export function knownEvents(
  events: readonly CalendarEvent[],
  { connected, mirror, snapshot, ...records }: SyncState,
): KnownEvents {
  const present = new Set<string>();
  const fetched = new Map<string, CalendarEvent>();
  for (const event of events) {
    const identity = identityOfEvent(event);
    const other = fetched.get(identity);
    // An event that was dragged may be told of by two calendars: one of them speaks.
    if (other !== undefined && !speaksBefore(event, other, () => 0)) continue;
    fetched.set(identity, event);
    if (event.status === 'cancelled') present.delete(identity);
    else present.add(identity);
  }

  const read = new Set(snapshot?.calendars.map(mirrorKeyOf));
  const readable = new Set(connected?.map(mirrorKeyOf));
  const seen = new Map<string, MirroredEvent>();
  const vanished = new Set<string>();
  for (const calendar of mirror ?? []) {
    const wasRead = read.has(mirrorKeyOf(calendar));
    const isUnread = !wasRead && readable.has(mirrorKeyOf(calendar));
    for (const event of calendar.events) {
      const identity = identityOf(calendar.provider, event.externalId);
      if (!seen.has(identity) || isUnread) seen.set(identity, event);
      if (fetched.has(identity)) continue;
      if (wasRead) vanished.add(identity);
      if (isUnread) present.add(identity);
    }
  }
  // What was dragged to a calendar that wasn't read is only gone from its old one.
  present.forEach((identity) => vanished.delete(identity));
  return { anchors: anchorsOf(records), fetched, present, seen, vanished };
}

/** What the mirror and the stored records say belongs together, the surest first. */
export function linkedPairs(
  { anchors, seen }: KnownEvents,
  events: readonly CalendarEvent[],
  mirror: readonly CalendarMirror[],
): LinkedPair[] {
  const pairs: LinkedPair[] = [];
  seen.forEach(({ identity: leader }, identity) => {
    if (leader !== undefined) pairs.push([identity, leader]);
  });
  // A shift of one link knows no other event than its own.
  const linked = [...anchors.values()].filter(({ links }) => links.length > 1);
  const byKey = identitiesByKey(
    linked.flatMap(({ links }) => links),
    events,
    mirror,
  );
  const standing = linked.filter(({ ended }) => ended === 0);
  for (const { identity, links } of [...standing, ...linked]) {
    for (const key of links) pairs.push([identity, byKey.get(key) ?? identity]);
  }
  return pairs;
}

/** The identities of the events that the links name, as far as calendars have or had them. */
export function identitiesByKey(
  links: readonly EventKey[],
  events: readonly CalendarEvent[],
  mirror: readonly CalendarMirror[],
): ReadonlyMap<EventKey, string> {
  const wanted = new Set(links);
  const byKey = new Map<EventKey, string>();
  const note = (key: EventKey, identity: string) => {
    if (wanted.has(key)) byKey.set(key, identity);
  };
  if (wanted.size === 0) return byKey;
  for (const calendar of mirror) {
    for (const event of calendar.events) {
      note(mirroredEventKey(calendar, event), identityOf(calendar.provider, event.externalId));
    }
  }
  for (const event of events) note(eventKey(event), identityOfEvent(event));
  return byKey;
}
