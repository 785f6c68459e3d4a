/*
 * Compares the mirror of earlier runs with what this run fetched, to tell which stored record a
 * lost event stood for and where it lives on. Mirrored events that were not fetched fall into two
 * groups by their calendar: those of read calendars count as vanished, those of connected but
 * unread ones as still present. Vanished events are matched against stored anchors to find a name,
 * and that name then decides which present events count as copies. The lookups are shared by both
 * answers and filled on demand.
 */
import type { CalendarEvent } from '../../records/calendar-event';
import type { SourceDedupePolicy } from '../policy';
import { identityOf, type EventKey } from '../records';
import { placedIn } from './calendar-mirror';
import { matcherOf, copyOf, type EventCopy } from './event-copies';
import {
  mirroredEventOf,
  mirrorKeyOf,
  type CalendarMirror,
  type SnapshotCalendar,
} from './mirror-records';
import { once } from './once';
import { anchorOrder, type StoredAnchor } from './stored-anchors';
import type { PlacedEvent, SyncState } from './sync-records';

type KnownEvent = PlacedEvent & { copy: EventCopy };

/** What is known of events that completely read calendars no longer hold. */
export type VanishedEvents = {
  /** The identity of the stored record that a vanished event stood for. */
  nameOf: (identity: string) => string | undefined;
  /** The copies of the event that other sources still have. */
  copiesOf: (identity: string) => PlacedEvent[];
};

/** Most runs lose no event, so everything here is made when first asked for. */
export function vanishedEvents(
  state: Pick<SyncState, 'mirror' | 'snapshot'> & { connected?: readonly SnapshotCalendar[] },
  events: readonly CalendarEvent[],
  recognised: (events: readonly CalendarEvent[]) => ReadonlyMap<string, EventCopy>,
  isFetched: (identity: string) => boolean,
  anchors: ReadonlyMap<string, StoredAnchor>,
  rankOf: (provider: string) => number,
  dedupe: SourceDedupePolicy,
): VanishedEvents {
  // Without a snapshot this set is empty, so no event can count as vanished.
  const read = new Set(state.snapshot?.calendars.map(mirrorKeyOf));
  const connected = new Set(state.connected?.map(mirrorKeyOf));
  const unfetchedOf = (isWanted: (calendar: string) => boolean): KnownEvent[] =>
    (state.mirror ?? [])
      .filter((calendar) => isWanted(mirrorKeyOf(calendar)))
      .flatMap((calendar) => unfetchedIn(calendar, isFetched, dedupe));

  // Keyed by identity, so an event mirrored in two read calendars of one source leaves one entry,
  // the later calendar's.
  const vanished = once(
    () =>
      new Map(
        unfetchedOf((calendar) => read.has(calendar)).map((one) => [one.copy.identity, one]),
      ),
  );
  const present = once(() => {
    // A calendar that this run didn't read is taken to hold what it held before.
    const unread = unfetchedOf((calendar) => connected.has(calendar) && !read.has(calendar));
    // A cancelled event must not pass for a surviving copy, so it is dropped before matching.
    const living = events.filter(({ status }) => status !== 'cancelled');
    const copies = [...recognised(living).values(), ...unread.map(({ copy }) => copy)];
    const placed: PlacedEvent[] = [
      ...living.map((event) => placedIn(event, mirroredEventOf(event))),
      ...unread,
    ];
    // The matcher yields identities while stored links hold keys, hence one index for each.
    return {
      byKey: new Map(placed.map((one) => [one.key, one])),
      byIdentity: new Map(
        placed.map((one) => [identityOf(one.provider, one.event.externalId), one]),
      ),
      matchesOf: matcherOf(copies, dedupe),
    };
  });
  const anchorsOf = once(() => anchorFinder(anchors, dedupe));
  const inOrder = anchorOrder(rankOf);

  const nameOf = remember((identity) => {
    const event = vanished().get(identity);
    const own = anchors.get(identity);
    // An own anchor of tier 0 keeps its name unless `ended` is 2. Undefined means no other record
    // was found, and `copiesOf` then falls back on the identity itself.
    if (event === undefined || (own?.tier === 0 && own.ended !== 2)) return undefined;
    return anchorsOf()(event)
      .filter((anchor) => anchor.identity !== identity)
      .sort(inOrder)[0]?.identity;
  });
  return {
    nameOf,
    copiesOf: remember((identity) => {
      const event = vanished().get(identity);
      // Returning here spares building `present` for an event that didn't vanish.
      if (event === undefined) return [];
      const { byKey, byIdentity, matchesOf } = present();
      const record = anchors.get(nameOf(identity) ?? identity);
      // Lookalikes come first, then linked events, so an event found both ways is listed twice.
      // The provider filter applies to lookalikes only: a link within the record's own source
      // still counts, except the one to the vanished event itself.
      return [
        // Another event of the record's own source is none of its copies, however alike it is.
        ...matchesOf(event.copy)
          .filter(({ provider }) => provider !== record?.provider)
          .flatMap((copy) => byIdentity.get(copy.identity) ?? []),
        ...(record?.links ?? [])
          .filter((key) => key !== event.key)
          .flatMap((key) => byKey.get(key) ?? []),
      ];
    }),
  };
}

function unfetchedIn(
  calendar: CalendarMirror,
  isFetched: (identity: string) => boolean,
  dedupe: SourceDedupePolicy,
): KnownEvent[] {
  const { events, provider } = calendar;
  return events.flatMap((event) => {
    // The identity leaves out the calendar, so an event that moved from calendar c1 to c2 of one
    // source counts as fetched and not as vanished.
    const identity = identityOf(provider, event.externalId);
    if (isFetched(identity)) return [];
    return [{ ...placedIn(calendar, event), copy: copyOf(identity, provider, event, dedupe) }];
  });
}

/** Finds the stored records that an event is linked to or looks like. */
function anchorFinder(
  anchors: ReadonlyMap<string, StoredAnchor>,
  dedupe: SourceDedupePolicy,
): (event: KnownEvent) => StoredAnchor[] {
  // Several records may link to one key, so each key holds a set of identities.
  const byKey = new Map<EventKey, Set<string>>();
  for (const { identity, links } of anchors.values()) {
    for (const key of links) byKey.set(key, (byKey.get(key) ?? new Set()).add(identity));
  }
  const matchesOf = matcherOf(
    [...anchors.values()].flatMap((anchor) => anchor.copies()),
    dedupe,
  );
  return ({ key, copy }) => {
    // The set makes a record that is both linked and alike count once.
    const found = new Set([
      ...(byKey.get(key) ?? []),
      ...matchesOf(copy).map(({ identity }) => identity),
    ]);
    return [...found].flatMap((identity) => anchors.get(identity) ?? []);
  };
}

function remember<Value>(make: (key: string) => Value): (key: string) => Value {
  // The value is wrapped so that a remembered undefined differs from a key not asked for yet;
  // otherwise each unnamed event would be searched again.
  const made = new Map<string, { value: Value }>();
  return (key) => {
    const known = made.get(key) ?? { value: make(key) };
    made.set(key, known);
    return known.value;
  };
}
