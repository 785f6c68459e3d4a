import { addDays, isValidDateKey } from '../../dates/calendar-days';
import { eventKey, identityOf, type CalendarEvent } from '../../records/calendar-event';
import type { CalendarSnapshot, SnapshotCalendar } from '../../records/calendar-mirror';
import { compareText } from '../../text/compare-text';
import { appendTo } from '../../values/append-to';
import type { DateKey } from '../../values/date-key';
import { identityOfEvent, identityOfPlaced } from '../event-links';
import { CALENDAR_POLICY, type SourceDedupePolicy } from '../policy';
import type { IdentityPort } from '../reconcile-ports';
import type { SyncState } from '../sync-records';
import { copiesOf, matcherOf, sourceRank, type EventCopy } from './event-copies';
import { anchorOrder, anchorsOf, type Anchor, type StoredAnchor } from './stored-anchors';
import { vanishedEvents } from './vanished-copies';

/** `connected` lists every calendar that the user reads, also those that this run didn't. */
type LinkedState = SyncState & { connected?: readonly SnapshotCalendar[] };

/**
 * Recognises the copies of one event in several sources. All copies get one name: the identity of
 * the stored record that already stands for the event, or else that of the best copy.
 */
export function linkSources(
  events: readonly CalendarEvent[],
  state: LinkedState,
  dedupe: SourceDedupePolicy = CALENDAR_POLICY.sync.dedupe,
): IdentityPort {
  const anchors = anchorsOf(state, firstDayOf(events, state.snapshot), dedupe);
  const copies = copiesOf(events, dedupe);
  const names = namesOf(events, copies, anchors, dedupe);
  const vanished = vanishedEvents(state, events, copies, anchors, dedupe);
  return {
    identityOf: (provider, externalId) => {
      const identity = identityOf(provider, externalId);
      return names.get(identity) ?? vanished.nameOf(identity) ?? identity;
    },
    rank: ({ provider }) => sourceRank(provider, dedupe),
    heldElsewhere: (provider, externalId) =>
      vanished.copiesOf(identityOf(provider, externalId)).length > 0,
    unreadCopiesOf: (provider, externalId) =>
      vanished
        .copiesOf(identityOf(provider, externalId))
        .filter((copy) => !copies.has(identityOfPlaced(copy))),
  };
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

/**
 * Gives every fetched identity the name of its group: the identity of the record that stands for
 * the event, or else of the best copy.
 */
function namesOf(
  events: readonly CalendarEvent[],
  copies: ReadonlyMap<string, EventCopy>,
  anchors: ReadonlyMap<string, StoredAnchor>,
  dedupe: SourceDedupePolicy,
): Map<string, string> {
  const identityByKey = new Map(events.map((event) => [eventKey(event), identityOfEvent(event)]));
  const linkedTo = ({ links }: StoredAnchor) =>
    links.flatMap((key) => identityByKey.get(key) ?? []);
  const matchesOf = matcherOf(copies.values(), dedupe);
  const groups = linkCopies(copies, matchesOf);
  joinLinkedEvents(groups, linkedTo, anchors, dedupe);
  const members = membersOf(groups, copies, anchors, linkedTo, matchesOf);
  const nameByRoot = new Map(
    [...members].map(([root, group]) => [
      root,
      group.sort((a, b) => anchorOrder(a, b, dedupe))[0]?.identity,
    ]),
  );
  return new Map(
    [...copies.keys()].map((identity) => [
      identity,
      nameByRoot.get(groups.rootOf(identity)) ?? identity,
    ]),
  );
}

/** What may give each group its name, by the group's root. */
function membersOf(
  groups: IdentityGroups,
  copies: ReadonlyMap<string, EventCopy>,
  anchors: ReadonlyMap<string, StoredAnchor>,
  linkedTo: (anchor: StoredAnchor) => string[],
  matchesOf: (copy: EventCopy) => EventCopy[],
): Map<string, Anchor[]> {
  const members = new Map<string, Anchor[]>();
  for (const { identity, provider } of copies.values()) {
    appendTo(members, groups.rootOf(identity), { identity, provider, tier: 3, ended: 0 });
  }
  const isFetchedFrom = (provider: string, root: string) =>
    members.get(root)?.some((member) => member.tier === 3 && member.provider === provider) === true;
  const rootFor = (anchor: StoredAnchor) => {
    if (groups.has(anchor.identity)) return groups.rootOf(anchor.identity);
    // A linked event may have a shift of its own; both shifts follow it then.
    const linked = linkedTo(anchor).map((identity) => groups.rootOf(identity));
    const alike = anchor
      .copies()
      .flatMap(matchesOf)
      .map(({ identity }) => groups.rootOf(identity))
      // Events of one source are never the same, however alike a third one is to both.
      .filter((found) => !isFetchedFrom(anchor.provider, found));
    return [...linked, ...alike].sort(compareText)[0];
  };
  for (const anchor of anchors.values()) {
    const root = rootFor(anchor);
    if (root !== undefined) members.get(root)?.push(anchor);
  }
  return members;
}

/** Copies of a third one are copies of each other, though they may not look it. */
function linkCopies(
  copies: ReadonlyMap<string, EventCopy>,
  matchesOf: (copy: EventCopy) => EventCopy[],
): IdentityGroups {
  const groups = new IdentityGroups();
  for (const [identity, copy] of copies) {
    groups.unite(identity, identity);
    for (const match of matchesOf(copy)) groups.unite(identity, match.identity);
  }
  return groups;
}

/**
 * An event that a shift is known to be belongs to it, also when its title and times have changed
 * so much that it no longer looks like it. An event with a shift of its own stays with that.
 */
function joinLinkedEvents(
  groups: IdentityGroups,
  linkedTo: (anchor: StoredAnchor) => string[],
  anchors: ReadonlyMap<string, StoredAnchor>,
  dedupe: SourceDedupePolicy,
): void {
  const owners = new Map<string, StoredAnchor>();
  for (const anchor of anchors.values()) {
    for (const identity of linkedTo(anchor)) {
      const own = anchors.get(identity);
      if (own?.tier === 0 && stands(own, anchor)) continue;
      const other = owners.get(identity);
      if (other !== undefined && anchorOrder(other, anchor, dedupe) <= 0) continue;
      owners.set(identity, anchor);
    }
  }
  for (const [identity, owner] of owners) groups.unite(identity, owner.identity);
}

/** While a shift was cancelled, a copy of its event may have been accepted in its place. */
function stands(own: StoredAnchor, other: StoredAnchor): boolean {
  return own.ended <= other.ended;
}

/** Unites identities into groups; the smallest identity of a group is its root. */
class IdentityGroups {
  private readonly parents = new Map<string, string>();

  has(identity: string): boolean {
    return this.parents.has(identity);
  }

  rootOf(identity: string): string {
    let root = identity;
    for (let up = this.parents.get(root); up !== undefined && up !== root; ) {
      root = up;
      up = this.parents.get(root);
    }
    this.parents.set(identity, root);
    return root;
  }

  unite(a: string, b: string): void {
    const rootOfA = this.rootOf(a);
    const rootOfB = this.rootOf(b);
    if (rootOfA < rootOfB) this.parents.set(rootOfB, rootOfA);
    else this.parents.set(rootOfA, rootOfB);
  }
}
