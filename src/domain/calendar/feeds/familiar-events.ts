import { DAY_MS } from '../../dates/durations';
import type { CalendarEvent } from '../../records/calendar-event';
import type { MirroredEvent } from '../../records/calendar-mirror';
import { appendTo } from '../../values/append-to';
import { mirroredEventOf } from '../calendar-mirror';
import type { IcsFeed } from './parse-feed';

/**
 * The events of a feed, each as the one that it was when the feed was last read. Some feeds give
 * their events new ids at each download, and a flight moves all times that have no zone: neither is
 * a change of the schedule.
 */
export function familiarEvents(
  { events, unzoned }: Pick<IcsFeed, 'events' | 'unzoned'>,
  lastSeen: readonly MirroredEvent[],
  now: string,
): CalendarEvent[] {
  const seenById = new Map(lastSeen.map((event) => [event.externalId, event]));
  const listed = new Set(events.map(({ externalId }) => externalId));
  const missing = new Map<string, MirroredEvent[]>();
  for (const event of lastSeen) {
    if (!listed.has(event.externalId)) appendTo(missing, contentOf(event), event);
  }
  return events.map((event) => {
    const seen = seenById.get(event.externalId);
    if (seen) return unzoned.has(event.externalId) ? withPastTimes(event, seen, now) : event;
    const former = missing.get(contentOf(mirroredEventOf(event)))?.pop();
    return former ? withFormerIds(event, former) : event;
  });
}

function contentOf({ title, location, start, end, dates }: MirroredEvent): string {
  const times = dates ? [dates.startDate, dates.endDateExclusive] : [start, end];
  return JSON.stringify([title, location, ...times]);
}

function withFormerIds(event: CalendarEvent, former: MirroredEvent): CalendarEvent {
  const { externalId, iCalUID } = former;
  if (iCalUID === undefined) return { ...event, externalId };
  const series = event.recurringEventId !== undefined && { recurringEventId: iCalUID };
  return { ...event, externalId, iCalUID, ...series };
}

/** The shifts ahead begin by the clocks of where the phone is now, those that are over did not. */
function withPastTimes(event: CalendarEvent, seen: MirroredEvent, now: string): CalendarEvent {
  const { start, end } = seen;
  const startMovedBy = Date.parse(event.start) - Date.parse(start);
  const endMovedBy = Date.parse(event.end) - Date.parse(end);
  const isFlight = startMovedBy === endMovedBy && Math.abs(startMovedBy) < DAY_MS;
  return isFlight && end < now && event.end < now ? { ...event, start, end } : event;
}
