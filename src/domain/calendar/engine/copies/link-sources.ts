import { addDays } from '../../../dates/calendar-days';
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
} from '../../../records/calendar-mirror';
import type { DateKey } from '../../../values/date-key';
import { once } from '../../../values/once';
import { isValidDateKey } from '../../../values/valid-date-key';
import { mirroredEventKey, mirrorKeyOf, placedIn } from '../../calendar-mirror';
import { identityOfEvent, sourceOf } from '../../event-links';
import { CALENDAR_POLICY, type SourceDedupePolicy } from '../../policy';
import type { IdentityPort } from '../../reconcile-ports';
import type { PlacedEvent, SyncState } from '../../sync-records';
import { uniteByLooks } from './alike-events';
import { speaksBefore } from './event-groups';
import { anchorsOf, leadersOf, namesOf, sourceRank, type StoredAnchor } from './group-names';

// Sources lag behind each other, so the old copy of one shift may look just like the new one of the
// next. What belongs together is therefore written down, in the links of a shift and in the mirror,
// and looks are asked only where nothing is.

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
  state: SyncState,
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
    unreadCopiesOf: (provider, externalId) => remains.get(identityOf(provider, externalId)) ?? [],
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

/** Which events are one. Two that a source shows at the same time never are. */
export class IdentityGroups {
  private readonly parents = new Map<string, string>();
  /** The events of each group, by its root; an event that is alone has no entry. */
  private readonly members = new Map<string, readonly string[]>();

  /** Which events are there at the time that is looked at. */
  isThere: (identity: string) => boolean = () => true;

  /** `isAccepted` tells the events of which there is a shift that is to take place. */
  constructor(private readonly isAccepted: (identity: string) => boolean) {}

  rootOf(identity: string): string {
    let root = identity;
    for (let up = this.parents.get(root); up !== undefined; up = this.parents.get(root)) root = up;
    if (root !== identity) this.parents.set(identity, root);
    return root;
  }

  /** The events that are there and are one with this one, itself included. */
  presentWith(identity: string): string[] {
    return this.membersOf(identity).filter(this.isThere);
  }

  /** The event that stands for all copies of one: any, but the same for each of them. */
  leaderOf(identity: string): string {
    return this.members.get(this.rootOf(identity))?.find(this.isThere) ?? identity;
  }

  /** Whether each of so many sources has its copy already. */
  isFull(identity: string, sources: number): boolean {
    const members = this.members.get(this.rootOf(identity));
    return members !== undefined && members.filter(this.isThere).length === sources;
  }

  /** Looks never make one event of two that the user accepted as two shifts. */
  mayUnite(a: string, b: string): boolean {
    if (this.rootOf(a) === this.rootOf(b)) return false;
    const events = this.presentWith(a);
    const others = this.presentWith(b);
    return (
      !clash(events, others) && !(events.some(this.isAccepted) && others.some(this.isAccepted))
    );
  }

  /** Unites what looks like one. */
  uniteAlike(a: string, b: string): void {
    if (this.mayUnite(a, b)) this.join(a, b);
  }

  /** Unites what is known to be one, unless that can't be. */
  unite(a: string, b: string): void {
    if (this.rootOf(a) === this.rootOf(b)) return;
    if (!clash(this.presentWith(a), this.presentWith(b))) this.join(a, b);
  }

  private join(a: string, b: string): void {
    const root = this.rootOf(a);
    const joining = this.rootOf(b);
    this.members.set(root, [...this.membersOf(root), ...this.membersOf(joining)]);
    this.parents.set(joining, root);
  }

  private membersOf(identity: string): readonly string[] {
    const root = this.rootOf(identity);
    return this.members.get(root) ?? [root];
  }
}

function clash(events: readonly string[], others: readonly string[]): boolean {
  return events.some((event) => others.some((other) => sourceOf(other) === sourceOf(event)));
}
