import { addDays, isValidDateKey } from '../../dates/calendar-days';
import type { CalendarEvent } from '../../records/calendar-event';
import { compareText } from '../../text/compare-text';
import { appendTo } from '../../values/append-to';
import type { DateKey } from '../../values/date-key';
import { CALENDAR_POLICY, type SourceDedupePolicy } from '../policy';
import { eventKey, identityOf, type EventKey } from '../records';
import { matcherOf, copyOf, type EventCopy } from './event-copies';
import { speaksBefore } from './event-groups';
import { identityOfPlaced } from './event-identity';
import { IdentityGroups } from './identity-groups';
import { mirroredEventOf, type CalendarSnapshot, type SnapshotCalendar } from './mirror-records';
import type { IdentityPort } from './ports';
import { anchorOrder, storedAnchorsOf, type Anchor, type StoredAnchor } from './stored-anchors';
import type { SyncState } from './sync-records';
import { vanishedEvents } from './vanished-events';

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
  const rankOf = providerRank(dedupe);
  const anchors = storedAnchorsOf(state, firstDayOf(events, state.snapshot), dedupe);
  const copies = copiesOf(events, rankOf, dedupe);
  const names = namesOf(events, copies, anchors, rankOf, dedupe);
  const vanished = vanishedEvents(
    state,
    events,
    (living) => copiesOf(living, rankOf, dedupe),
    (identity) => copies.has(identity),
    anchors,
    rankOf,
    dedupe,
  );
  return {
    identityOf: (provider, externalId) => {
      const identity = identityOf(provider, externalId);
      return names.get(identity) ?? vanished.nameOf(identity) ?? identity;
    },
    rank: ({ provider }) => rankOf(provider),
    heldElsewhere: (provider, externalId) =>
      vanished.copiesOf(identityOf(provider, externalId)).length > 0,
    unreadCopiesOf: (provider, externalId) =>
      vanished
        .copiesOf(identityOf(provider, externalId))
        .filter((copy) => !copies.has(identityOfPlaced(copy))),
  };
}

/** A day before every event of the run, in whichever zone it is written. */
function firstDayOf(
  events: readonly CalendarEvent[],
  snapshot: CalendarSnapshot | undefined,
): DateKey {
  const starts = events.map(({ start }) => start.slice(0, 10));
  if (snapshot !== undefined) starts.push(snapshot.window.from.slice(0, 10));
  const first = starts.reduce((earliest, day) => (day < earliest ? day : earliest), '9999-12-31');
  return isValidDateKey(first) ? addDays(first, -3) : '';
}

/** The better a source, the smaller its rank. */
function providerRank({ precedence }: SourceDedupePolicy): (provider: string) => number {
  const ranks = new Map<string, number>(
    precedence.flatMap((tier, rank) => tier.map((provider) => [provider, rank] as const)),
  );
  return (provider) => ranks.get(provider) ?? precedence.length;
}

/** One copy for each fetched identity, made from the event that speaks for it. */
function copiesOf(
  events: readonly CalendarEvent[],
  rankOf: (provider: string) => number,
  dedupe: SourceDedupePolicy,
): Map<string, EventCopy> {
  const speakers = new Map<string, CalendarEvent>();
  for (const event of events) {
    const identity = identityOf(event.provider, event.externalId);
    const other = speakers.get(identity);
    if (other === undefined || speaksBefore(event, other, ({ provider }) => rankOf(provider))) {
      speakers.set(identity, event);
    }
  }
  return new Map(
    [...speakers].map(([identity, event]) => [
      identity,
      copyOf(identity, event.provider, mirroredEventOf(event), dedupe),
    ]),
  );
}

/** Gives every fetched identity the name of its group. */
function namesOf(
  events: readonly CalendarEvent[],
  copies: ReadonlyMap<string, EventCopy>,
  anchors: ReadonlyMap<string, StoredAnchor>,
  rankOf: (provider: string) => number,
  dedupe: SourceDedupePolicy,
): Map<string, string> {
  const matchesOf = matcherOf(copies.values(), dedupe);
  const groups = new IdentityGroups();
  for (const [identity, copy] of copies) {
    groups.unite(identity, identity);
    for (const match of matchesOf(copy)) groups.unite(identity, match.identity);
  }
  const identityByKey = new Map(
    events.map((event) => [eventKey(event), identityOf(event.provider, event.externalId)]),
  );
  joinLinkedEvents(groups, identityByKey, anchors, rankOf);

  const members = new Map<string, Anchor[]>();
  for (const { identity, provider } of copies.values()) {
    appendTo(members, groups.rootOf(identity), { identity, provider, tier: 3 });
  }
  const fetchedFrom = (root: string, provider: string) =>
    members.get(root)?.some((member) => member.tier === 3 && member.provider === provider) === true;
  for (const anchor of anchors.values()) {
    const root = groups.has(anchor.identity)
      ? groups.rootOf(anchor.identity)
      : [
          ...anchor.links
            .flatMap((key) => identityByKey.get(key) ?? [])
            .map((identity) => groups.rootOf(identity)),
          ...anchor
            .copies()
            .flatMap(matchesOf)
            .map(({ identity }) => groups.rootOf(identity))
            .filter((found) => !fetchedFrom(found, anchor.provider)),
        ].sort(compareText)[0];
    if (root !== undefined) members.get(root)?.push(anchor);
  }

  const nameByRoot = new Map(
    [...members].map(([root, group]) => [root, group.sort(anchorOrder(rankOf))[0]?.identity]),
  );
  return new Map(
    [...copies.keys()].map((identity) => [
      identity,
      nameByRoot.get(groups.rootOf(identity)) ?? identity,
    ]),
  );
}

/**
 * An event that a shift is known to be belongs to it, also when its title and times have changed
 * so much that it no longer looks like it. An event with a shift of its own stays with that.
 */
function joinLinkedEvents(
  groups: IdentityGroups,
  identityByKey: ReadonlyMap<EventKey, string>,
  anchors: ReadonlyMap<string, StoredAnchor>,
  rankOf: (provider: string) => number,
): void {
  const inOrder = anchorOrder(rankOf);
  const owners = new Map<string, StoredAnchor>();
  for (const anchor of anchors.values()) {
    for (const key of anchor.links) {
      const identity = identityByKey.get(key);
      const own = identity === undefined ? undefined : anchors.get(identity);
      if (identity === undefined || (own?.tier === 0 && stands(own, anchor))) continue;
      const other = owners.get(identity);
      if (other === undefined || inOrder(anchor, other) < 0) owners.set(identity, anchor);
    }
  }
  for (const [identity, owner] of owners) groups.unite(identity, owner.identity);
}

function stands(own: StoredAnchor, other: StoredAnchor): boolean {
  return (own.ended ?? 0) <= (other.ended ?? 0);
}
