import { HOUR_MS, MINUTE_MS } from '../../../dates/durations';
import { identityOf, type CalendarEvent } from '../../../records/calendar-event';
import type { CalendarMirror, MirroredEvent } from '../../../records/calendar-mirror';
import { appendTo } from '../../../values/append-to';
import type { DateKey } from '../../../values/date-key';
import { mirroredEventOf } from '../../calendar-mirror';
import { matchWords } from '../../detection/event-words';
import { sourceOf } from '../../event-links';
import type { SourceDedupePolicy } from '../../policy';
import { MOST_ALIKE } from '../followed-events';
import { looksOf } from './group-names';
import type { IdentityGroups } from './identity-groups';
import type { KnownEvents } from './known-events';

/** What an event says that it may be recognised by. */
export type EventLooks = Omit<MirroredEvent, 'externalId'>;

/** What one event is compared by with those of other sources. */
export type EventCopy = {
  identity: string;
  source: string;
  uid: string;
  looks: EventLooks;
};

/** Decides about the events that aren't linked yet. */
export function uniteByLooks(
  groups: IdentityGroups,
  known: KnownEvents,
  mirror: readonly CalendarMirror[],
  since: DateKey,
  dedupe: SourceDedupePolicy,
): void {
  const { present, seen } = known;
  const { changed, copies } = presentCopies(groups, known);
  const isShared = sharedUids(copies, known);

  // What was seen belongs to the event that it looked like then, not now.
  if (changed.length > 0) {
    const before = (identity: string) => copyOf(identity, seen.get(identity)!);
    // The own event of a shift counts also when it is gone and only a copy is left: else that copy
    // could be taken for another event of the same source.
    const earlier = groups.among(
      (identity) => seen.has(identity) || present.has(identity) || groups.isAccepted(identity),
    );
    const beside = seenBeside(changed, seen, mirror).map(before);
    uniteAlike(earlier, changed.map(before), beside, isShared, dedupe);
  }

  const current = groups.among((identity) => present.has(identity));
  uniteAlike(current, copies, copies, isShared, dedupe);

  const unknown = copies.filter(({ identity }) =>
    current.presentWith(identity).every((copy) => !seen.has(copy)),
  );
  if (unknown.length === 0) return;
  const lost = lostRecords(current, known, since);
  const isLost = new Set(lost.map(({ identity }) => identity));
  const withLost = groups.among((identity) => present.has(identity) || isLost.has(identity));
  uniteAlike(withLost, lost, unknown, isShared, dedupe);
}

/** The events that are there, and the identities of those that changed or vanished. */
function presentCopies(
  groups: IdentityGroups,
  { anchors, fetched, present, seen, vanished }: KnownEvents,
): { copies: EventCopy[]; changed: string[] } {
  // An event that wasn't fetched matters as long as a record stands for it.
  const recorded = new Set<string>();
  anchors.forEach((_anchor, identity) => recorded.add(groups.rootOf(identity)));
  const changed = [...vanished];
  const copies: EventCopy[] = [];
  present.forEach((identity) => {
    const event = fetched.get(identity);
    const last = seen.get(identity);
    if (event !== undefined) {
      copies.push(copyOf(identity, mirroredEventOf(event)));
      if (last !== undefined && !isAsSeen(event, last)) changed.push(identity);
    } else if (last !== undefined && recorded.has(groups.rootOf(identity))) {
      copies.push(copyOf(identity, last));
    }
  });
  return { copies, changed };
}

/** The records whose events are all gone, as when the user left their source. */
function lostRecords(
  groups: IdentityGroups,
  { anchors, seen }: KnownEvents,
  since: DateKey,
): EventCopy[] {
  const lost: EventCopy[] = [];
  anchors.forEach((anchor, identity) => {
    if (groups.presentWith(identity).length > 0) return;
    for (const looks of looksOf(anchor, seen.get(identity), since)) {
      lost.push(copyOf(identity, looks));
    }
  });
  return lost;
}

/** What other sources had at the times of the events: only that can have looked like them. */
function seenBeside(
  identities: readonly string[],
  seen: ReadonlyMap<string, MirroredEvent>,
  mirror: readonly CalendarMirror[],
): string[] {
  const hourOf = ({ dates, start }: MirroredEvent) =>
    dates?.startDate ?? Math.round(Date.parse(start) / HOUR_MS);
  const hours = new Set<string | number>();
  for (const identity of identities) {
    const hour = hourOf(seen.get(identity)!);
    hours.add(hour);
    if (typeof hour === 'number') hours.add(hour - 1).add(hour + 1);
  }
  const sources = new Set(identities.map(sourceOf));
  return mirror
    .filter(({ provider }) => sources.size > 1 || !sources.has(`${provider}:`))
    .flatMap(({ events, provider }) =>
      events
        .filter((event) => hours.has(hourOf(event)))
        .map(({ externalId }) => identityOf(provider, externalId)),
    );
}

/** Whether an event still says all that it is recognised by. */
function isAsSeen(event: CalendarEvent, seen: MirroredEvent): boolean {
  return (
    event.title === seen.title &&
    event.start === seen.start &&
    event.end === seen.end &&
    event.iCalUID === seen.iCalUID &&
    event.allDay === (seen.dates !== undefined)
  );
}

/** Tells the copies whose UIDs don't say which event is meant, as occurrences share theirs. */
export function sharedUids(
  copies: readonly EventCopy[],
  { fetched }: KnownEvents,
): (copy: EventCopy) => boolean {
  const shared = new Set<string>();
  const found = new Set<string>();
  for (const { source, uid } of copies) {
    const key = `${source}${uid}`;
    if (found.has(key)) shared.add(uid);
    found.add(key);
  }
  fetched.forEach(({ iCalUID, recurringEventId }) => {
    if (iCalUID !== undefined && recurringEventId !== undefined) shared.add(iCalUID.trim());
  });
  return ({ uid }) => shared.has(uid);
}

export function copyOf(identity: string, looks: EventLooks): EventCopy {
  return { identity, source: sourceOf(identity), uid: looks.iCalUID?.trim() ?? '', looks };
}

function startOf({ looks: { dates, start } }: EventCopy): string | number {
  return dates?.startDate ?? Date.parse(start);
}

/** The same for events at about one time. */
function timeKey({ looks: { dates, end, start } }: EventCopy, roundMs: number): string {
  if (dates !== undefined) return `d:${dates.startDate}/${dates.endDateExclusive}`;
  const rounded = (time: string) => Math.round(Date.parse(time) / roundMs);
  return `t:${rounded(start)}/${rounded(end)}`;
}

type AlikePair = readonly [EventCopy, EventCopy];

/**
 * Unites the events that look alike. A common UID says more than a like title at one time; and what
 * looks like one event only comes before what looks like several, whose choice it narrows.
 * `isShared` tells the copies whose UID alone doesn't say which event is meant.
 */
function uniteAlike(
  groups: IdentityGroups,
  copies: readonly EventCopy[],
  others: readonly EventCopy[],
  isShared: (copy: EventCopy) => boolean,
  dedupe: SourceDedupePolicy,
): void {
  const sources = new Set([...copies, ...others].map(({ source }) => source)).size;
  if (sources < 2) return;
  const uniteAll = (pairs: readonly AlikePair[]) => {
    for (const [a, b] of pairs) groups.uniteAlike(a.identity, b.identity);
  };
  const uidKeyOf = (copy: EventCopy) => {
    if (copy.uid === '') return undefined;
    return isShared(copy) ? `${copy.uid}@${startOf(copy)}` : copy.uid;
  };
  uniteAll(alikePairs(copies, others, uidKeyOf, dedupe));

  const single = (copy: EventCopy) => !groups.isFull(copy.identity, sources);
  const rest = copies.filter(single);
  const otherRest = copies === others ? rest : others.filter(single);
  let open = pairsAtOneTime(rest, otherRest, dedupe);
  for (;;) {
    open = open.filter(([a, b]) => groups.mayUnite(a.identity, b.identity));
    if (open.length === 0) return;
    const onlyChoice = new Map<string, string | undefined>();
    const note = (root: string, choice: string) => {
      const isOnly = !onlyChoice.has(root) || onlyChoice.get(root) === choice;
      onlyChoice.set(root, isOnly ? choice : undefined);
    };
    const rootsOf = ([a, b]: AlikePair) =>
      [groups.rootOf(a.identity), groups.rootOf(b.identity)] as const;
    for (const [a, b] of open.map(rootsOf)) {
      note(a, b);
      note(b, a);
    }
    const clear = open.filter((pair) =>
      rootsOf(pair).some((root) => onlyChoice.get(root) !== undefined),
    );
    uniteAll(clear.length > 0 ? clear : open);
  }
}

/** The copies of like titles at about one time. */
export function pairsAtOneTime(
  copies: readonly EventCopy[],
  others: readonly EventCopy[],
  dedupe: SourceDedupePolicy,
): AlikePair[] {
  const roundMs = dedupe.fingerprint.roundMinutes * MINUTE_MS;
  return alikePairs(copies, others, (copy) => timeKey(copy, roundMs), dedupe);
}

/** The copies that are alike and have a key in common: nothing else is ever compared. */
function alikePairs(
  copies: readonly EventCopy[],
  others: readonly EventCopy[],
  keyOf: (copy: EventCopy) => string | undefined,
  dedupe: SourceDedupePolicy,
): AlikePair[] {
  const byKey = (list: readonly EventCopy[]) => {
    const found = new Map<string, EventCopy[]>();
    for (const copy of list) {
      const key = keyOf(copy);
      if (key !== undefined) appendTo(found, key, copy);
    }
    return found;
  };
  const own = byKey(copies);
  const beside = copies === others ? own : byKey(others);
  const pairs: AlikePair[] = [];
  own.forEach((withKey, key) => {
    const matches = beside.get(key) ?? [];
    if (withKey.length > MOST_ALIKE || matches.length > MOST_ALIKE) return;
    for (const copy of withKey) {
      for (const other of matches) {
        // Among themselves, each pair would come twice.
        const isTwin = copies === others && copy.source > other.source;
        if (!isTwin && sameCopy(copy, other, dedupe)) pairs.push([copy, other]);
      }
    }
  });
  return pairs;
}

/** Two events of one source are never the same event, however alike they are. */
function sameCopy(a: EventCopy, b: EventCopy, dedupe: SourceDedupePolicy): boolean {
  if (a.source === b.source) return false;
  if (a.uid !== '' && a.uid === b.uid && startOf(a) === startOf(b)) return true;
  const [title, other] = [a.looks.title, b.looks.title];
  return (
    title === other ||
    jaccard(new Set(matchWords(title)), new Set(matchWords(other))) >=
      dedupe.fingerprint.minTitleJaccard
  );
}

/** The share of words that two titles have in common. */
function jaccard(a: ReadonlySet<string>, b: ReadonlySet<string>): number {
  const all = new Set([...a, ...b]).size;
  return all === 0 ? 1 : (a.size + b.size - all) / all;
}
