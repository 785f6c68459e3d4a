import {
  eventKey,
  identityOf,
  type CalendarEvent,
  type EventKey,
} from '../../records/calendar-event';
import { identityOfEvent } from './event-identity';
import { mergeLinks } from './event-links';
import type { IdentityPort } from './ports';

/** All fetched copies of one event. */
export type EventGroup = {
  identity: string;
  /** The copy that speaks for the others. */
  event: CalendarEvent;
  keys: EventKey[];
  copies: CalendarEvent[];
};

/** The identities of an event in all its sources, first the one that names the group. */
export function identitiesOf({ identity, copies }: EventGroup): string[] {
  return [...new Set([identity, ...copies.map(identityOfEvent)])];
}

/** Every event is itself: for runs over a single source. */
export const PLAIN_IDENTITY: IdentityPort = {
  identityOf,
  rank: () => 0,
  heldElsewhere: () => false,
};

export function groupEvents(
  events: readonly CalendarEvent[],
  identity: IdentityPort,
): EventGroup[] {
  const groups = new Map<string, EventGroup>();
  for (const event of events) {
    const name = identity.identityOf(event.provider, event.externalId);
    const group = groups.get(name);
    if (group === undefined) {
      groups.set(name, { identity: name, event, keys: [eventKey(event)], copies: [event] });
      continue;
    }
    group.keys = mergeLinks(group.keys, [eventKey(event)]);
    group.copies.push(event);
    if (speaksBefore(event, group.event, identity.rank)) group.event = event;
  }
  return [...groups.values()];
}

/** Which of two copies to believe: the better source, then the living one, then the newer one. */
export function speaksBefore(
  a: CalendarEvent,
  b: CalendarEvent,
  rank: IdentityPort['rank'],
): boolean {
  const byRank = rank(b) - rank(a);
  if (byRank !== 0) return byRank > 0;
  // An event dragged to another calendar is cancelled in the one and lives in the other.
  if (a.status !== b.status) return b.status === 'cancelled';
  const byUpdate = Date.parse(a.updated) - Date.parse(b.updated);
  return byUpdate === 0 ? eventKey(a) < eventKey(b) : byUpdate > 0;
}
