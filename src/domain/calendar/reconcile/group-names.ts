import type { CalendarEvent } from '../../records/calendar-event';
import { compareText } from '../../text/compare-text';
import { appendTo } from '../../values/append-to';
import type { SourceDedupePolicy } from '../policy';
import { eventKey, type EventKey } from '../records';
import { matcherOf, type EventCopy } from './event-copies';
import { identityOfEvent } from './event-identity';
import { IdentityGroups } from './identity-groups';
import { anchorOrder, type Anchor, type StoredAnchor } from './stored-anchors';

/** Gives every fetched identity the name of its group: the identity of the record that it is. */
export function namesOf(
  events: readonly CalendarEvent[],
  copies: ReadonlyMap<string, EventCopy>,
  anchors: ReadonlyMap<string, StoredAnchor>,
  dedupe: SourceDedupePolicy,
): Map<string, string> {
  const identityByKey = new Map(events.map((event) => [eventKey(event), identityOfEvent(event)]));
  const matchesOf = matcherOf(copies.values(), dedupe);
  const groups = linkCopies(copies, matchesOf);
  joinLinkedEvents(groups, identityByKey, anchors, dedupe);

  const members = new Map<string, Anchor[]>();
  for (const { identity, provider } of copies.values()) {
    appendTo(members, groups.rootOf(identity), { identity, provider, tier: 3, ended: 0 });
  }
  const isFetchedFrom = (provider: string, root: string) =>
    members.get(root)?.some((member) => member.tier === 3 && member.provider === provider) === true;
  const rootFor = (anchor: StoredAnchor) => {
    if (groups.has(anchor.identity)) return groups.rootOf(anchor.identity);
    const linked = anchor.links.flatMap((key) => identityByKey.get(key) ?? []);
    const alike = anchor.copies().flatMap(matchesOf).map(({ identity }) => identity);
    return [
      ...linked.map((identity) => groups.rootOf(identity)),
      // Of one source, the anchor's own event would have been fetched too.
      ...alike
        .map((identity) => groups.rootOf(identity))
        .filter((root) => !isFetchedFrom(anchor.provider, root)),
    ].sort(compareText)[0];
  };
  for (const anchor of anchors.values()) {
    const root = rootFor(anchor);
    if (root !== undefined) members.get(root)?.push(anchor);
  }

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
  identityByKey: ReadonlyMap<EventKey, string>,
  anchors: ReadonlyMap<string, StoredAnchor>,
  dedupe: SourceDedupePolicy,
): void {
  const owners = new Map<string, StoredAnchor>();
  for (const anchor of anchors.values()) {
    for (const identity of anchor.links.flatMap((key) => identityByKey.get(key) ?? [])) {
      const own = anchors.get(identity);
      if (own?.tier === 0 && stands(own, anchor)) continue;
      const other = owners.get(identity);
      if (other !== undefined && anchorOrder(other, anchor, dedupe) <= 0) continue;
      owners.set(identity, anchor);
    }
  }
  for (const [identity, owner] of owners) groups.unite(identity, owner.identity);
}

function stands(own: StoredAnchor, other: StoredAnchor): boolean {
  return own.ended <= other.ended;
}
