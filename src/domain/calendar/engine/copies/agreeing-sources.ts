import type { CalendarEvent } from '../../../records/calendar-event';
import type { CalendarMirror, MirroredEvent } from '../../../records/calendar-mirror';
import { identityOf } from '../../../records/calendar-event';
import type { Shift } from '../../../records/shift';
import { appendTo } from '../../../values/append-to';
import { rememberedByText } from '../../../values/remembered';
import { mirroredEventOf } from '../../calendar-mirror';
import { identityOfShift, isStanding, sourceOf } from '../../event-links';
import type { SourceDedupePolicy } from '../../policy';
import type { SyncState } from '../../sync-records';
import { copyOf, pairsAtOneTime, sharedUids, type EventCopy } from './alike-events';
import { IdentityGroups, type LinkedPair } from './identity-groups';
import { identitiesByKey, knownEvents, linkedPairs, type KnownEvents } from './known-events';

// When one source lags behind, like shifts on one day after the other are taken for each other. As
// what belongs together is written down, that would hold for ever.

/**
 * Links anew what was linked while a source lagged behind, once all sources agree. Gives the shifts
 * too whose events turn out to be gone: they were kept by what is the copy of another event.
 */
export function settleLinks(
  events: readonly CalendarEvent[],
  state: SyncState,
  now: string,
  dedupe: SourceDedupePolicy,
): { state: SyncState; orphans: readonly Shift[] } {
  const { mirror = [], shifts } = state;
  const known = knownEvents(events, state);
  const agreement = findAgreement(known, linkedPairs(known, events, mirror), dedupe);
  if (agreement === undefined) return { state, orphans: [] };

  const byKey = identitiesByKey(
    shifts.flatMap(({ sourceLinks = [] }) => sourceLinks),
    events,
    mirror,
  );
  const orphans: Shift[] = [];
  const settled = (shift: Shift): Shift => {
    const { sourceLinks = [] } = shift;
    const eventsOf = (links: readonly string[]) => links.flatMap((key) => byKey.get(key) ?? []);
    const own = identityOfShift(shift);
    if (own === undefined || !eventsOf(sourceLinks).some(agreement.has)) return shift;
    const name = agreement.nameAmong(own, eventsOf(sourceLinks));
    const kept = sourceLinks.filter((key) => {
      const event = byKey.get(key);
      return event === undefined || !agreement.has(event) || agreement.nameOf(event) === name;
    });
    if (kept.length === sourceLinks.length) return shift;
    const after = { ...shift, sourceLinks: kept, updatedAt: now };
    const hasEvent = eventsOf(kept).some((event) => known.present.has(event) || known.seen.has(event));
    if (!hasEvent && isStanding(shift) && shift.start > now) orphans.push(after);
    return after;
  };
  return {
    state: { ...state, shifts: shifts.map(settled), mirror: mirror.map((calendar) => withNames(calendar, agreement)) },
    orphans,
  };
}

function withNames(calendar: CalendarMirror, { has, nameOf }: Agreement): CalendarMirror {
  const named = (event: MirroredEvent): MirroredEvent => {
    const own = identityOf(calendar.provider, event.externalId);
    if (!has(own)) return event;
    const { identity: _outdated, ...rest } = event;
    return nameOf(own) === own ? rest : { ...rest, identity: nameOf(own) };
  };
  return { ...calendar, events: calendar.events.map(named) };
}

/** Which events are copies of one, where all sources agree on that against older links. */
type Agreement = {
  has: (identity: string) => boolean;
  /** The same for all copies of one event. */
  nameOf: (identity: string) => string;
  /** The name of the one that a shift of this event stands for, if any of those is. */
  nameAmong: (own: string, linked: readonly string[]) => string | undefined;
};

function findAgreement(
  known: KnownEvents,
  links: readonly LinkedPair[],
  dedupe: SourceDedupePolicy,
): Agreement | undefined {
  const { fetched, present, seen } = known;
  const copies = [...present].map((identity) => {
    const event = fetched.get(identity);
    return copyOf(identity, event === undefined ? seen.get(identity)! : mirroredEventOf(event));
  });
  const alike = pairsAtOneTime(copies, copies, dedupe).map(
    ([a, b]): LinkedPair => [a.identity, b.identity],
  );
  const likes = groupsOf(alike, present, 'join');
  const isDoubtful = ([a, b]: LinkedPair) =>
    present.has(a) && present.has(b) && likes.rootOf(a) !== likes.rootOf(b);
  const doubtful = links.filter(isDoubtful);
  if (doubtful.length === 0) return undefined;

  const connected = groupsOf([...links, ...alike], present, 'join');
  const linked = groupsOf(links, present, 'unite');
  const isLikePair = likenessTest(copies, alike, known);
  const isAgreed = rememberedByText((root) => {
    const members = connected.presentWith(root);
    // Where the links pair them all too, like shifts may have traded days.
    const paired = members.filter((member) => linked.presentWith(member).length > 1);
    const linkedSources = new Set(paired.map(sourceOf));
    const ofLinked = members.filter((member) => linkedSources.has(sourceOf(member)));
    if (ofLinked.every((member) => linked.isFull(member, linkedSources.size))) return false;
    const sources = new Set(members.map(sourceOf)).size;
    return members.every((member) => isLikePair(member, sources - 1));
  });
  const agreed = new Set(doubtful.map(([a]) => connected.rootOf(a)).filter(isAgreed));
  if (agreed.size === 0) return undefined;
  const has = (identity: string) => present.has(identity) && agreed.has(connected.rootOf(identity));
  const nameOf = (identity: string) => likes.rootOf(identity);
  return {
    has,
    nameOf,
    nameAmong: (own, linked) => {
      if (has(own)) return nameOf(own);
      const isOwn = (event: string) => sourceOf(event) === sourceOf(own);
      const settled = linked.filter(has);
      const successor = settled.find(isOwn);
      if (successor !== undefined) return nameOf(successor);
      const [first] = settled;
      return first === undefined || connected.presentWith(first).some(isOwn) ? undefined : nameOf(first);
    },
  };
}

/** Tells whether an event has one like in each of so many other sources, and no other with its UID. */
function likenessTest(
  copies: readonly EventCopy[],
  alike: readonly LinkedPair[],
  known: KnownEvents,
): (identity: string, others: number) => boolean {
  const likesOf = new Map<string, string[]>();
  for (const [a, b] of alike) {
    appendTo(likesOf, a, b);
    appendTo(likesOf, b, a);
  }
  const isShared = sharedUids(copies, known);
  const named = copies.filter((copy) => copy.uid !== '' && !isShared(copy));
  const uidOf = new Map(named.map(({ identity, uid }) => [identity, uid]));
  const byUid = new Map<string, string[]>();
  for (const { identity, uid } of named) appendTo(byUid, uid, identity);
  return (identity, others) => {
    const likes = likesOf.get(identity) ?? [];
    const sources = new Set(likes.map(sourceOf)).size;
    const withUid = byUid.get(uidOf.get(identity) ?? '') ?? [];
    return (
      likes.length === others &&
      sources === others &&
      withUid.every((other) => other === identity || likes.includes(other))
    );
  };
}

function groupsOf(
  pairs: readonly LinkedPair[],
  present: ReadonlySet<string>,
  how: 'join' | 'unite',
): IdentityGroups {
  const groups = new IdentityGroups(() => false);
  groups.isThere = (identity) => present.has(identity);
  for (const [a, b] of pairs) groups[how](a, b);
  return groups;
}
