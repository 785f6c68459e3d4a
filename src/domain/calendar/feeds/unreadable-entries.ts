import type { CalendarEvent } from '../../records/calendar-event';
import type { MirroredEvent } from '../../records/calendar-mirror';
import { firstProperty } from './components';
import { writtenFields, type FeedEntry } from './feed-event';
import type { IcsFeed } from './parse-feed';

/** An event of a feed whose times can't be read. */
export type UnreadableEntry = {
  readonly entry: FeedEntry;
  /** What the ids of its events begin with. */
  readonly id: string;
  /** Whether it may lie in the window. */
  readonly isNear: boolean;
};

/**
 * Whether an entry calls its events off, for which it needs no times. One that names no readable
 * occurrence of its series must not take along the others.
 */
export function callsOff({ component, replaces }: FeedEntry): boolean {
  const isUnclear = firstProperty(component, 'RECURRENCE-ID') !== undefined && !replaces;
  return !isUnclear && writtenFields(component).status === 'cancelled';
}

/**
 * The events that stand in a feed, but can't be read there any more. They are taken to be as they
 * were last seen, unless the feed says that they are called off.
 */
export function eventsSeenBefore(
  { events, unreadable }: Pick<IcsFeed, 'events' | 'unreadable'>,
  lastSeen: readonly MirroredEvent[],
  place: Pick<CalendarEvent, 'provider' | 'calendarId' | 'updated'>,
): CalendarEvent[] {
  if (unreadable.length === 0) return [];
  const listed = new Set(events.map(({ externalId }) => externalId));
  const entries = new Map(unreadable.map(({ entry, id }) => [id, entry]));
  return lastSeen.flatMap(({ identity: _linked, ...seen }) => {
    const { externalId } = seen;
    // An occurrence has the id of its series, and its start behind that.
    const entry = entries.get(externalId) ?? entries.get(externalId.replace(/#[^#]*$/, ''));
    if (!entry || listed.has(externalId)) return [];
    // What it says beside its times decides whether it is taken for a shift, now as before.
    const { location: _known, ...said } = writtenFields(entry.component);
    const isOccurrence = entry.repeats || entry.replaces !== undefined;
    const event: CalendarEvent = {
      ...place,
      ...said,
      ...seen,
      allDay: seen.dates !== undefined,
      status: callsOff(entry) ? 'cancelled' : 'confirmed',
      ...(isOccurrence && { recurringEventId: entry.uid }),
    };
    return [event];
  });
}
