import { addDays } from '../../../dates/calendar-days';
import { identityOf, type CalendarEvent } from '../../../records/calendar-event';
import type {
  CalendarMirror,
  CalendarSnapshot,
  MirroredEvent,
} from '../../../records/calendar-mirror';
import type { DateKey } from '../../../values/date-key';
import { once } from '../../../values/once';
import { isValidDateKey } from '../../../values/valid-date-key';
import { placedIn } from '../../calendar-mirror';
import { CALENDAR_POLICY, type SourceDedupePolicy } from '../../policy';
import type { IdentityPort } from '../../reconcile-ports';
import type { PlacedEvent, SyncState } from '../../sync-records';
import { uniteByLooks } from './alike-events';
import { leadersOf, namesOf, sourceRank } from './group-names';
import { IdentityGroups } from './identity-groups';
import { knownEvents, linkedPairs, type KnownEvents } from './known-events';

// Sources lag behind each other, so the old copy of one shift may look just like the new one of the
// next. What belongs together is therefore written down, in the links of a shift and in the mirror,
// and looks are asked only where nothing is.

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
  const everSeen = groups.among((identity) => seen.has(identity) || present.has(identity));
  for (const [a, b] of linkedPairs(known, events, mirror)) everSeen.unite(a, b);
  uniteByLooks(groups, known, mirror, firstDayOf(events, state.snapshot), dedupe);

  const current = groups.among((identity) => present.has(identity));
  const names = namesOf(current, known, dedupe);
  const leaders = leadersOf(current, known);
  const remains = remainsOf(current, known, mirror);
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
