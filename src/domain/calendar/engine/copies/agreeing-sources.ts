import type { CalendarEvent } from '../../../records/calendar-event';
import type { Shift } from '../../../records/shift';
import { appendTo } from '../../../values/append-to';
import { rememberedByText } from '../../../values/remembered';
import { mirroredEventOf } from '../../calendar-mirror';
import { identityOfShift, isStanding, sourceOf } from '../../event-links';
import type { SourceDedupePolicy } from '../../policy';
import type { SyncState } from '../../sync-records';
import { withIdentities } from '../next-mirror';
import { copyOf, pairsAtOneTime, sharedUids, type EventCopy } from './alike-events';
import { IdentityGroups, type LinkedPair } from './identity-groups';
import { identitiesByKey, knownEvents, linkedPairs, type KnownEvents } from './known-events';

// When one source lags behind, like shifts on one day after the other are taken for each other.
// What belongs together is written down, and that would outweigh for ever what all sources say.

/**
 * Links anew what was linked while a source lagged behind, once all sources agree. Gives also the
 * shifts that are left without an event: theirs is gone, and what kept them is the copy of another.
 */
export function settleLinks(
  events: readonly CalendarEvent[],
  state: SyncState,
  now: string,
  dedupe: SourceDedupePolicy,
): { state: SyncState; orphans: readonly Shift[] } {
  const { mirror = [], shifts } = state;
  const known = knownEvents(events, state);
  const agreement = findAgreement(known, linkedPairs(known, events, mirror), now, dedupe);
  if (agreement === undefined) return { state, orphans: [] };

  const { isMeant, nameOf, nameAmong } = agreement;
  const links = shifts.flatMap(({ sourceLinks = [] }) => sourceLinks);
  const byKey = identitiesByKey(links, events, mirror);
  const orphans: Shift[] = [];
  const settled = (shift: Shift): Shift => {
    const { sourceLinks = [], start } = shift;
    const own = identityOfShift(shift);
    const linked = sourceLinks.flatMap((key) => byKey.get(key) ?? []);
    if (own === undefined || !linked.some(isMeant)) return shift;

    const name = nameAmong(own, linked);
    const isOther = (event: string) => isMeant(event) && nameOf(event) !== name;
    if (!linked.some(isOther)) return shift;
    const after = {
      ...shift,
      sourceLinks: sourceLinks.filter((key) => !isOther(byKey.get(key) ?? own)),
      updatedAt: now,
    };
    const isLeft = linked.every((event) => isOther(event) || !known.seen.has(event));
    // What has begun may only be left out.
    if (isLeft && name === undefined && isStanding(shift) && start > now) orphans.push(after);
    return after;
  };
  return {
    state: {
      ...state,
      shifts: shifts.map(settled),
      mirror: withIdentities(mirror, (event, known) => (isMeant(event) ? nameOf(event) : known)),
    },
    orphans,
  };
}

/** Which events are copies of one, where all sources agree on that and older links don't. */
type Agreement = {
  isMeant: (identity: string) => boolean;
  /** The same for all copies of one event. */
  nameOf: (identity: string) => string;
  /** The name of what a shift stands for, given its own event and all that it was linked with. */
  nameAmong: (own: string, linked: readonly string[]) => string | undefined;
};

function findAgreement(
  known: KnownEvents,
  links: readonly LinkedPair[],
  now: string,
  dedupe: SourceDedupePolicy,
): Agreement | undefined {
  const { fetched, present, seen } = known;
  if (links.length === 0) return undefined;
  const copies = [...present].map((identity) => {
    const event = fetched.get(identity);
    return copyOf(identity, event === undefined ? seen.get(identity)! : mirroredEventOf(event));
  });
  const alike = pairsAtOneTime(copies, copies, dedupe).map(([a, b]): LinkedPair => [
    a.identity,
    b.identity,
  ]);
  const likes = groupsOf(alike, present, 'join');
  const doubtful = links.filter(
    ([a, b]) => present.has(a) && present.has(b) && likes.rootOf(a) !== likes.rootOf(b),
  );
  if (doubtful.length === 0) return undefined;

  const linked = groupsOf(links, present, 'unite');
  const connected = groupsOf([...links, ...alike], present, 'join');
  const isLikePair = likenessTest(copies, alike, known);
  const isLeftOut = leftOutTest(copies, known, connected, now);
  const isAgreed = rememberedByText((root) => {
    const members = connected.presentWith(root);
    // Where the links pair them all too, like shifts may have traded days.
    const paired = members.filter((member) => linked.presentWith(member).length > 1);
    const pairing = new Set(paired.map(sourceOf));
    const isPaired = (member: string) => linked.isFull(member, pairing.size);
    if (members.every((member) => !pairing.has(sourceOf(member)) || isPaired(member))) return false;
    const sources = new Set(members.map(sourceOf)).size;
    return members.every(
      (member) =>
        isLikePair(member, sources - 1) ||
        (isLeftOut(member) && likes.presentWith(member).length === 1),
    );
  });
  const agreed = new Set(doubtful.map(([a]) => connected.rootOf(a)).filter(isAgreed));
  if (agreed.size === 0) return undefined;

  const isMeant = (identity: string) =>
    present.has(identity) && agreed.has(connected.rootOf(identity));
  const nameOf = (identity: string) => likes.rootOf(identity);
  return {
    isMeant,
    nameOf,
    nameAmong: (own, events) => {
      if (isMeant(own)) return nameOf(own);
      const isOfSource = (event: string) => sourceOf(event) === sourceOf(own);
      const meant = events.filter(isMeant);
      const successor = meant.find(isOfSource);
      if (successor !== undefined) return nameOf(successor);
      // Where its source has others, they are what those copies show.
      const [first] = meant;
      const isFree = first !== undefined && !connected.presentWith(first).some(isOfSource);
      return isFree ? nameOf(first) : undefined;
    },
  };
}

/** Tells whether an event has one like in each of so many other sources, and its UID only there. */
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

/**
 * Tells which events other sources may leave out because they have begun, as many schedules do.
 * Where one lost the copy of an event that another still has, that one lags behind instead.
 */
function leftOutTest(
  copies: readonly EventCopy[],
  { present, seen }: KnownEvents,
  connected: IdentityGroups,
  now: string,
): (identity: string) => boolean {
  const begun = new Set(
    copies.filter(({ looks }) => looks.start <= now).map(({ identity }) => identity),
  );
  const lagging = new Set<string>();
  seen.forEach(({ removedCopy }, identity) => {
    const isLagging = removedCopy !== undefined || !present.has(identity);
    if (isLagging) lagging.add(connected.rootOf(identity));
  });
  return (identity) => begun.has(identity) && !lagging.has(connected.rootOf(identity));
}

function groupsOf(
  pairs: readonly LinkedPair[],
  present: ReadonlySet<string>,
  how: 'join' | 'unite',
): IdentityGroups {
  const groups = new IdentityGroups(() => false).among((identity) => present.has(identity));
  for (const [a, b] of pairs) groups[how](a, b);
  return groups;
}
