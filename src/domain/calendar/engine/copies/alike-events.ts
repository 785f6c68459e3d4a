import { HOUR_MS, MINUTE_MS } from '../../../dates/durations';
import { identityOf, type CalendarEvent } from '../../../records/calendar-event';
import type { CalendarMirror, MirroredEvent } from '../../../records/calendar-mirror';
import { appendTo } from '../../../values/append-to';
import type { DateKey } from '../../../values/date-key';
import { mirroredEventOf } from '../../calendar-mirror';
import { matchWords } from '../../detection/event-words';
import type { SourceDedupePolicy } from '../../policy';
import type { KnownEvents } from './link-sources';
import { sourceOf, type IdentityGroups } from './identity-groups';
import { looksOf } from './group-names';

/** What an event says that it may be recognised by. */
export type EventLooks = Omit<MirroredEvent, 'externalId'>;

/** What one event is compared by with those of other sources. */
type EventCopy = {
  identity: string;
  source: string;
  title: string;
  start: string | number;
  timeKey: string;
  uid: string;
};

/** Decides about the events that aren't linked yet. */
export function uniteByLooks(
  groups: IdentityGroups,
  known: KnownEvents,
  mirror: readonly CalendarMirror[],
  since: DateKey,
  dedupe: SourceDedupePolicy,
): void {
  const { anchors, fetched, present, seen, vanished } = known;
  const lastCopies = new Map<string, EventCopy>();
  const lastCopyOf = (identity: string): EventCopy => {
    const copy = lastCopies.get(identity) ?? copyOf(identity, seen.get(identity)!, dedupe);
    lastCopies.set(identity, copy);
    return copy;
  };
  // An event that wasn't fetched matters as long as a record stands for it.
  const recorded = new Set<string>();
  anchors.forEach((_anchor, identity) => recorded.add(groups.rootOf(identity)));
  const changed = [...vanished];
  const copies: EventCopy[] = [];
  present.forEach((identity) => {
    const event = fetched.get(identity);
    const last = seen.get(identity);
    if (event === undefined) {
      if (recorded.has(groups.rootOf(identity))) copies.push(lastCopyOf(identity));
    } else if (last !== undefined && isAsSeen(event, last)) {
      copies.push(lastCopyOf(identity));
    } else {
      copies.push(copyOf(identity, mirroredEventOf(event), dedupe));
      if (last !== undefined) changed.push(identity);
    }
  });
  const isShared = sharedUids(copies, known);

  // What was seen belongs to the event that it looked like then, not now.
  if (changed.length > 0) {
    const beside = seenBeside(changed, seen, mirror);
    uniteAlike(groups, changed.map(lastCopyOf), beside.map(lastCopyOf), isShared, dedupe);
  }

  groups.isThere = (identity) => present.has(identity);
  uniteAlike(groups, copies, copies, isShared, dedupe);

  // A record whose events are all gone, as when the user left their source, goes on with new ones.
  const unknown = copies.filter(({ identity }) =>
    groups.presentWith(identity).every((copy) => !seen.has(copy)),
  );
  if (unknown.length === 0) return;
  const lost = new Map(
    [...anchors].filter(([identity]) => groups.presentWith(identity).length === 0),
  );
  const records = [...lost].flatMap(([identity, anchor]) =>
    looksOf(anchor, seen.get(identity), since).map((looks) => copyOf(identity, looks, dedupe)),
  );
  groups.isThere = (identity) => present.has(identity) || lost.has(identity);
  uniteAlike(groups, records, unknown, isShared, dedupe);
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

/**
 * Tells the copies whose UIDs don't say which event is meant: the occurrences of a series share
 * theirs, and an event that was made anew in its source is followed as such.
 */
function sharedUids(
  copies: readonly EventCopy[],
  { fetched, seen, vanished }: KnownEvents,
): (copy: EventCopy) => boolean {
  const shared = new Set<string>();
  const found = new Set<string>();
  for (const { source, uid } of copies) {
    if (uid === '') continue;
    const key = `${source}${uid}`;
    if (found.has(key)) shared.add(uid);
    found.add(key);
  }
  fetched.forEach(({ iCalUID, recurringEventId }) => {
    if (iCalUID !== undefined && recurringEventId !== undefined) shared.add(iCalUID.trim());
  });
  const lost = new Set<string>();
  vanished.forEach((identity) => {
    const uid = seen.get(identity)?.iCalUID?.trim();
    if (uid !== undefined) lost.add(`${sourceOf(identity)}${uid}`);
  });
  return ({ identity, source, uid }) =>
    shared.has(uid) || (lost.has(`${source}${uid}`) && !seen.has(identity));
}

function copyOf(
  identity: string,
  looks: EventLooks,
  dedupe: SourceDedupePolicy,
): EventCopy {
  const { dates, end, iCalUID = '', title } = looks;
  const roundMs = dedupe.fingerprint.roundMinutes * MINUTE_MS;
  const start = dates?.startDate ?? instantOf(looks.start);
  const timeKey =
    dates === undefined
      ? `t:${rounded(start, roundMs)}/${rounded(instantOf(end), roundMs)}`
      : `d:${start}/${dates.endDateExclusive}`;
  return { identity, source: sourceOf(identity), title, start, timeKey, uid: iCalUID.trim() };
}

function instantOf(text: string): number | string {
  const ms = Date.parse(text);
  return Number.isNaN(ms) ? text : ms;
}

function rounded(instant: number | string, roundMs: number): number | string {
  return typeof instant === 'string' ? instant : Math.round(instant / roundMs) * roundMs;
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
  const uniteAll = (pairs: readonly AlikePair[]) => {
    for (const [a, b] of pairs) {
      if (groups.mayUnite(a.identity, b.identity)) groups.unite(a.identity, b.identity);
    }
  };
  const uidKeyOf = (copy: EventCopy) => {
    if (copy.uid === '') return undefined;
    return isShared(copy) ? `${copy.uid}@${copy.start}` : copy.uid;
  };
  uniteAll(alikePairs(copies, others, uidKeyOf, dedupe));

  const sources = new Set([...copies, ...others].map(({ source }) => source)).size;
  const single = (copy: EventCopy) => !groups.isFull(copy.identity, sources);
  const timeKeyOf = ({ timeKey }: EventCopy) => timeKey;
  let open = alikePairs(copies.filter(single), others.filter(single), timeKeyOf, dedupe);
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

/** The copies that are alike and have a key in common: nothing else is ever compared. */
function alikePairs(
  copies: readonly EventCopy[],
  others: readonly EventCopy[],
  keyOf: (copy: EventCopy) => string | undefined,
  dedupe: SourceDedupePolicy,
): AlikePair[] {
  const byKey = new Map<string | undefined, EventCopy[]>();
  for (const other of others) appendTo(byKey, keyOf(other), other);
  const pairs: AlikePair[] = [];
  for (const copy of copies) {
    const key = keyOf(copy);
    if (key === undefined) continue;
    for (const other of byKey.get(key) ?? []) {
      if (sameCopy(copy, other, dedupe)) pairs.push([copy, other]);
    }
  }
  return pairs;
}

/** Two events of one source are never the same event, however alike they are. */
function sameCopy(a: EventCopy, b: EventCopy, dedupe: SourceDedupePolicy): boolean {
  if (a.source === b.source) return false;
  if (a.uid !== '' && a.uid === b.uid && a.start === b.start) return true;
  return (
    a.title === b.title ||
    jaccard(new Set(matchWords(a.title)), new Set(matchWords(b.title))) >=
      dedupe.fingerprint.minTitleJaccard
  );
}

/** The share of words that two titles have in common. */
function jaccard(a: ReadonlySet<string>, b: ReadonlySet<string>): number {
  const all = new Set([...a, ...b]).size;
  return all === 0 ? 1 : (a.size + b.size - all) / all;
}
