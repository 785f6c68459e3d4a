import {
  eventKey,
  identityOf,
  type CalendarEvent,
  type EventKey,
} from '../../../records/calendar-event';
import type { Shift } from '../../../records/shift';
import { once } from '../../../values/once';
import {
  lastSeenByKey,
  mirroredEventOf,
  mirrorKeyOf,
  unreadCalendars,
} from '../../calendar-mirror';
import { identityOfEvent, isOfSource, mergeLinks } from '../../event-links';
import type { IdentityPort } from '../../reconcile-ports';
import { sameValues, valuesOf } from '../../review/source-conflicts';
import type { SyncState } from '../../sync-records';
import type { HeldCalendars } from '../mass-removals';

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

/**
 * Which of two copies to believe: one that says in which zone its times are, then the better
 * source, the living one and the newer one.
 */
export function speaksBefore(
  a: CalendarEvent,
  b: CalendarEvent,
  rank: IdentityPort['rank'],
): boolean {
  if ((a.clock === undefined) !== (b.clock === undefined)) return a.clock === undefined;
  const byRank = rank(b) - rank(a);
  if (byRank !== 0) return byRank > 0;
  // An event dragged to another calendar is cancelled in the one and lives in the other.
  if (a.status !== b.status) return b.status === 'cancelled';
  const byUpdate = Date.parse(a.updated) - Date.parse(b.updated);
  return byUpdate === 0 ? eventKey(a) < eventKey(b) : byUpdate > 0;
}

/** The copy of its event that a record follows now, or nothing when it stays as it is. */
export type SpeakingCopy = (
  record: Pick<Shift, 'sourceLinks' | 'sourceState'>,
  group: EventGroup,
) => CalendarEvent | undefined;

/**
 * Sources lag behind each other, and most runs fetch only the changes of one of them. So what a
 * copy says counts when it is new; a copy that is still as it was last seen must not undo what
 * another one brought in the meantime.
 */
export function speakingCopies(
  events: readonly CalendarEvent[],
  { mirror = [], rules, snapshot }: SyncState,
  held: HeldCalendars,
  rank: IdentityPort['rank'],
): SpeakingCopy {
  const lastSeen = lastSeenByKey(mirror);
  const fetched = new Set(events.map(eventKey));
  // The events that are taken to be where they were, for want of a calendar that says so or not.
  const unread = once(() => {
    const read = snapshot?.calendars.filter((calendar) => !held.has(mirrorKeyOf(calendar))) ?? [];
    return lastSeenByKey(unreadCalendars(mirror, read, rules.calendarIds));
  });
  const livesOn = (key: EventKey) => !fetched.has(key) && unread().has(key);
  const saysSame = (copy: CalendarEvent, other: CalendarEvent) =>
    sameValues(valuesOf(mirroredEventOf(copy)), valuesOf(mirroredEventOf(other)));
  const isNews = (copy: CalendarEvent) => {
    const seen = lastSeen.get(eventKey(copy));
    return seen === undefined || !sameValues(valuesOf(seen), valuesOf(mirroredEventOf(copy)));
  };

  return ({ sourceLinks: links = [], sourceState }, { copies, event }) => {
    const living = copies.filter(({ status }) => status !== 'cancelled');
    // A dragged event may be called off in its old calendar before the new one is read.
    if (living.length === 0) return links.some(livesOn) ? undefined : event;

    const [first, ...others] = living.filter(isNews);
    if (first !== undefined) {
      return others.reduce((best, copy) => (speaksBefore(copy, best, rank) ? copy : best), first);
    }

    const isCancelled = sourceState === 'cancelled';
    // The events that the record knew are gone, and this is what it goes on as.
    const isLeft = !links.some(livesOn) && !living.some((copy) => links.includes(eventKey(copy)));
    if (isLeft && !isCancelled) return event;
    // A source that is silent now may have told the record something newer, or called it off. One
    // that has just called its own copy off leaves the word to the others.
    const speaksNow = (key: EventKey) =>
      fetched.has(key) || living.some(({ provider }) => isOfSource(key, provider));
    if (!links.every(speaksNow)) return undefined;
    // Sources that disagree had their say when each of them had news.
    if (living.every((copy) => saysSame(copy, event))) {
      return living.find((copy) => links.includes(eventKey(copy))) ?? event;
    }
    const isAgreed = living.every(({ provider }) => provider === event.provider);
    return isCancelled || isAgreed ? event : undefined;
  };
}
