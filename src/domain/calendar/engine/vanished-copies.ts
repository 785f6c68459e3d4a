import { identityOf, type CalendarEvent, type EventKey } from '../../records/calendar-event';
import type { CalendarMirror, SnapshotCalendar } from '../../records/calendar-mirror';
import { appendTo } from '../../values/append-to';
import { once } from '../../values/once';
import { mirroredEventOf, mirrorKeyOf, placedIn } from '../calendar-mirror';
import { identityOfPlaced } from '../event-links';
import type { SourceDedupePolicy } from '../policy';
import type { PlacedEvent, SyncState } from '../sync-records';
import { copiesOf, copyOf, matcherOf, type EventCopy } from './event-copies';
import { anchorOrder, type StoredAnchor } from './stored-anchors';

type KnownEvent = PlacedEvent & { copy: EventCopy };

/** What is known of events that completely read calendars no longer hold. */
type VanishedEvents = {
  /** The identity of the stored record that a vanished event stood for. */
  nameOf: (identity: string) => string | undefined;
  /** The copies of the event that other sources still have. */
  copiesOf: (identity: string) => PlacedEvent[];
};

/** Most runs lose no event, so everything here is made when first asked for. */
export function vanishedEvents(
  state: Pick<SyncState, 'mirror' | 'snapshot'> & { connected?: readonly SnapshotCalendar[] },
  events: readonly CalendarEvent[],
  fetched: ReadonlyMap<string, EventCopy>,
  anchors: ReadonlyMap<string, StoredAnchor>,
  dedupe: SourceDedupePolicy,
): VanishedEvents {
  const read = new Set(state.snapshot?.calendars.map(mirrorKeyOf));
  const connected = new Set(state.connected?.map(mirrorKeyOf));
  const unfetchedOf = (isWanted: (calendar: string) => boolean): KnownEvent[] =>
    (state.mirror ?? [])
      .filter((calendar) => isWanted(mirrorKeyOf(calendar)))
      .flatMap((calendar) => unfetchedIn(calendar, fetched, dedupe));

  const vanished = once(
    () =>
      new Map(
        unfetchedOf((calendar) => read.has(calendar)).map((one) => [one.copy.identity, one]),
      ),
  );
  const anchorsFor = once(() => anchorFinder(anchors, dedupe));
  // A calendar that this run didn't read is taken to hold what it held before.
  const unread = () => unfetchedOf((calendar) => connected.has(calendar) && !read.has(calendar));
  const remains = once(() => remainsFinder(events, unread(), dedupe));

  const nameOf = remember((identity) => {
    const event = vanished().get(identity);
    const own = anchors.get(identity);
    // An event with a shift of its own is that shift's, however like another one it looks.
    if (event === undefined || (own?.tier === 0 && own.ended !== 2)) return undefined;
    return anchorsFor()(event)
      .filter((anchor) => anchor.identity !== identity)
      .sort((a, b) => anchorOrder(a, b, dedupe))[0]?.identity;
  });
  return {
    nameOf,
    copiesOf: remember((identity) => {
      const event = vanished().get(identity);
      return event === undefined
        ? []
        : remains()(event, anchors.get(nameOf(identity) ?? identity));
    }),
  };
}

function unfetchedIn(
  calendar: CalendarMirror,
  fetched: ReadonlyMap<string, EventCopy>,
  dedupe: SourceDedupePolicy,
): KnownEvent[] {
  const { events, provider } = calendar;
  return events.flatMap((event) => {
    const identity = identityOf(provider, event.externalId);
    if (fetched.has(identity)) return [];
    return [{ ...placedIn(calendar, event), copy: copyOf(identity, provider, event, dedupe) }];
  });
}

/** Finds the stored records that an event is linked to or looks like. */
function anchorFinder(
  anchors: ReadonlyMap<string, StoredAnchor>,
  dedupe: SourceDedupePolicy,
): (event: KnownEvent) => StoredAnchor[] {
  const byKey = new Map<EventKey, string[]>();
  for (const { identity, links } of anchors.values()) {
    for (const key of links) appendTo(byKey, key, identity);
  }
  const matchesOf = matcherOf(
    [...anchors.values()].flatMap((anchor) => anchor.copies()),
    dedupe,
  );
  return ({ key, copy }) => {
    const found = new Set([
      ...(byKey.get(key) ?? []),
      ...matchesOf(copy).map(({ identity }) => identity),
    ]);
    return [...found].flatMap((identity) => anchors.get(identity) ?? []);
  };
}

/** Finds what is left of an event, by its looks and by what its record is linked to. */
function remainsFinder(
  events: readonly CalendarEvent[],
  unread: readonly KnownEvent[],
  dedupe: SourceDedupePolicy,
): (event: KnownEvent, record: StoredAnchor | undefined) => PlacedEvent[] {
  const living = events.filter(({ status }) => status !== 'cancelled');
  const present: PlacedEvent[] = [
    ...living.map((event) => placedIn(event, mirroredEventOf(event))),
    ...unread,
  ];
  const byKey = new Map(present.map((event) => [event.key, event]));
  const byIdentity = new Map(present.map((event) => [identityOfPlaced(event), event]));
  const matchesOf = matcherOf(
    [...copiesOf(living, dedupe).values(), ...unread.map(({ copy }) => copy)],
    dedupe,
  );
  return ({ copy, key: ownKey }, record) => [
    // Another event of the record's own source is none of its copies, however alike it is.
    ...matchesOf(copy)
      .filter(({ provider }) => provider !== record?.provider)
      .flatMap(({ identity }) => byIdentity.get(identity) ?? []),
    ...(record?.links ?? [])
      .filter((key) => key !== ownKey)
      .flatMap((key) => byKey.get(key) ?? []),
  ];
}

function remember<Value>(make: (key: string) => Value): (key: string) => Value {
  const made = new Map<string, { value: Value }>();
  return (key) => {
    const known = made.get(key) ?? { value: make(key) };
    made.set(key, known);
    return known.value;
  };
}
