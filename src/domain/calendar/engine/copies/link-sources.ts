import { addDays, isValidDateKey } from '../../../dates/calendar-days';
import {
  eventKey,
  identityOf,
  type CalendarEvent,
  type EventKey,
} from '../../../records/calendar-event';
import type {
  CalendarMirror,
  CalendarSnapshot,
  MirroredEvent,
  SnapshotCalendar,
} from '../../../records/calendar-mirror';
import type { DateKey } from '../../../values/date-key';
import { once } from '../../../values/once';
import { mirroredEventKey, mirrorKeyOf, placedIn } from '../../calendar-mirror';
import { identityOfEvent } from '../../event-links';
import { CALENDAR_POLICY, type SourceDedupePolicy } from '../../policy';
import type { IdentityPort } from '../../reconcile-ports';
import type { PlacedEvent, SyncState } from '../../sync-records';
import { uniteByLooks } from './alike-events';
import { speaksBefore } from './event-groups';
import { IdentityGroups } from './identity-groups';
import {
  anchorOrder,
  anchorsOf,
  sourceRank,
  type Anchor,
  type StoredAnchor,
} from './group-names';

// Sources lag behind each other, so the old copy of one shift may look just like the new one of the
// next. What belongs together is therefore written down, in the links of a shift and in the mirror,
// and looks are asked only where nothing is.

/** `connected` lists every calendar that the user reads, also those that this run didn't. */
type LinkedState = SyncState & { connected?: readonly SnapshotCalendar[] };

/** All events that a run knows of, by their own identities. */
export type KnownEvents = {
  fetched: ReadonlyMap<string, CalendarEvent>;
  /** As the calendars held them when they were last read. */
  seen: ReadonlyMap<string, MirroredEvent>;
  /** What a calendar holds now; one that wasn't read is taken to hold what it held. */
  present: ReadonlySet<string>;
  /** What is missing from calendars that were read to their end. */
  vanished: ReadonlySet<string>;
  anchors: ReadonlyMap<string, StoredAnchor>;
};

/**
 * Recognises the copies of one event in several sources. All copies get one name: the identity of
 * the stored record that already stands for the event, or else that of the best copy.
 */
export function linkSources(
  events: readonly CalendarEvent[],
  state: LinkedState,
  dedupe: SourceDedupePolicy = CALENDAR_POLICY.sync.dedupe,
): IdentityPort {
  const known = knownEvents(events, state);
  const { anchors, present, seen } = known;
  const mirror = state.mirror ?? [];
  const groups = new IdentityGroups(
    (identity) => anchors.get(identity)?.tier === 0 && anchors.get(identity)?.ended === 0,
  );
  groups.isThere = (identity) => seen.has(identity) || present.has(identity);
  uniteLinked(groups, known, events, mirror);
  uniteByLooks(groups, known, mirror, firstDayOf(events, state.snapshot), dedupe);
  groups.isThere = (identity) => present.has(identity);

  const names = namesOf(groups, known, dedupe);
  const leaders = leadersOf(groups, known);
  const remains = remainsOf(groups, known, mirror);
  return {
    identityOf: (provider, externalId) => {
      const identity = identityOf(provider, externalId);
      return names.get(identity) ?? identity;
    },
    leaderOf: (identity) => leaders.get(identity) ?? identity,
    rank: ({ provider }) => sourceRank(provider, dedupe),
    heldElsewhere: (provider, externalId) => remains.has(identityOf(provider, externalId)),
    unreadCopiesOf: (provider, externalId) =>
      remains.get(identityOf(provider, externalId)) ?? [],
  };
}

/** Unites what the stored records and the mirror say belongs together. */
function uniteLinked(
  groups: IdentityGroups,
  { anchors, seen }: KnownEvents,
  events: readonly CalendarEvent[],
  mirror: readonly CalendarMirror[],
): void {
  seen.forEach(({ identity: leader }, identity) => {
    if (leader !== undefined) groups.unite(identity, leader);
  });
  // A shift of one link knows no other event than its own.
  const linked = [...anchors.values()].filter(({ links }) => links.length > 1);
  const byKey = new Map<EventKey, string>();
  for (const calendar of mirror) {
    const start = `${mirrorKeyOf(calendar)}:`;
    if (!linked.some(({ links }) => links.some((key) => key.startsWith(start)))) continue;
    for (const event of calendar.events) {
      const identity = identityOf(calendar.provider, event.externalId);
      byKey.set(mirroredEventKey(calendar, event), identity);
    }
  }
  if (linked.length > 0) {
    for (const event of events) byKey.set(eventKey(event), identityOfEvent(event));
  }
  const standing = linked.filter(({ ended }) => ended === 0);
  for (const { identity, links } of [...standing, ...linked]) {
    for (const key of links) groups.unite(identity, byKey.get(key) ?? identity);
  }
}

/** By the events that aren't called as their group: its name. */
function namesOf(
  groups: IdentityGroups,
  { anchors, fetched, vanished }: KnownEvents,
  dedupe: SourceDedupePolicy,
): Map<string, string> {
  const best = new Map<string, Anchor>();
  const offer = (anchor: Anchor) => {
    const root = groups.rootOf(anchor.identity);
    const other = best.get(root);
    if (other === undefined || anchorOrder(anchor, other, dedupe) < 0) best.set(root, anchor);
  };
  anchors.forEach(offer);
  fetched.forEach(({ provider }, identity) => {
    if (!anchors.has(identity)) offer({ identity, provider, tier: 3, ended: 0 });
  });
  const names = new Map<string, string>();
  const name = (identity: string) => {
    const group = best.get(groups.rootOf(identity))?.identity ?? identity;
    if (group !== identity) names.set(identity, group);
  };
  fetched.forEach((_event, identity) => name(identity));
  vanished.forEach((identity) => {
    // What vanished with a shift of its own is that shift's, whichever other one knows it too.
    const own = anchors.get(identity);
    if (own?.tier !== 0 || own.ended === 2) name(identity);
  });
  return names;
}

/** By the copies of an event: the one that the mirror names them after. */
function leadersOf(
  groups: IdentityGroups,
  { present, seen, vanished }: KnownEvents,
): Map<string, string> {
  const leaders = new Map<string, string>();
  const note = (identity: string) => {
    const leader = groups.leaderOf(identity);
    if (leader !== identity) leaders.set(identity, leader);
  };
  present.forEach(note);
  // The user may come back to a source that was left.
  seen.forEach((_event, identity) => {
    if (!present.has(identity) && !vanished.has(identity)) note(identity);
  });
  return leaders;
}

/** By the vanished events of which there are copies elsewhere: those that weren't fetched. */
function remainsOf(
  groups: IdentityGroups,
  { fetched, seen, vanished }: KnownEvents,
  mirror: readonly CalendarMirror[],
): Map<string, PlacedEvent[]> {
  const remains = new Map<string, PlacedEvent[]>();
  const calendars = once(() => calendarsByEvent(mirror));
  const placed = (identity: string) => {
    const event = fetched.has(identity) ? undefined : seen.get(identity);
    const calendar = event && calendars().get(event);
    return event === undefined || calendar === undefined ? [] : [placedIn(calendar, event)];
  };
  vanished.forEach((identity) => {
    const copies = groups.presentWith(identity);
    if (copies.length > 0) remains.set(identity, copies.flatMap(placed));
  });
  return remains;
}

function calendarsByEvent(
  mirror: readonly CalendarMirror[],
): ReadonlyMap<MirroredEvent, CalendarMirror> {
  return new Map(
    mirror.flatMap((calendar) => calendar.events.map((event) => [event, calendar] as const)),
  );
}

function knownEvents(
  events: readonly CalendarEvent[],
  { connected, mirror, snapshot, ...records }: LinkedState,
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

/** Safely before every event of the run, in whichever zone it is written. */
function firstDayOf(
  events: readonly CalendarEvent[],
  snapshot: CalendarSnapshot | undefined,
): DateKey {
  const starts = events.map(({ start }) => start.slice(0, 10));
  if (snapshot !== undefined) starts.push(snapshot.window.from.slice(0, 10));
  const first = starts.reduce((earliest, day) => (day < earliest ? day : earliest), '9999-12-31');
  return isValidDateKey(first) ? addDays(first, -3) : '';
}
