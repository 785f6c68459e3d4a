import type { CalendarEvent } from '../../records/calendar-event';
import type { MirroredEvent } from '../../records/calendar-mirror';
import { appendTo } from '../../values/append-to';
import { mirroredEventOf } from '../calendar-mirror';

/**
 * The events of a feed, each with the ids that it had when the feed was last read. Some feeds give
 * their events new ones at each download, which is no change of the schedule.
 */
export function familiarEvents(
  events: readonly CalendarEvent[],
  lastSeen: readonly MirroredEvent[],
): CalendarEvent[] {
  const listed = new Set(events.map(({ externalId }) => externalId));
  const known = new Set(lastSeen.map(({ externalId }) => externalId));
  const missing = new Map<string, MirroredEvent[]>();
  for (const event of lastSeen) {
    if (!listed.has(event.externalId)) appendTo(missing, contentOf(event), event);
  }
  const formerOf = new Map<CalendarEvent, MirroredEvent>();
  for (const event of events) {
    if (known.has(event.externalId)) continue;
    const { clock: _clock, ...withoutClock } = mirroredEventOf(event);
    const former =
      missing.get(contentOf(mirroredEventOf(event)))?.pop() ??
      // Those of an older version of the app have no clock times.
      missing.get(contentOf(withoutClock))?.pop();
    if (former) formerOf.set(event, former);
  }
  // Where all ids are new, so is that of an event whose hours were corrected.
  if (formerOf.size > 0 && !events.some(({ externalId }) => known.has(externalId))) {
    const others = events.filter((event) => !formerOf.has(event));
    for (const [event, former] of correctedEvents(others, [...missing.values()].flat())) {
      formerOf.set(event, former);
    }
  }
  return events.map((event) => {
    const former = formerOf.get(event);
    return former ? withFormerIds(event, former) : event;
  });
}

/** More events than that with one title are no corrections. */
const MOST_CORRECTED = 50;

/** Pairs events of one title and place that overlap, each with no other: nobody works both. */
function correctedEvents(
  events: readonly CalendarEvent[],
  missing: readonly MirroredEvent[],
): [CalendarEvent, MirroredEvent][] {
  if (events.length > MOST_CORRECTED || missing.length > MOST_CORRECTED) return [];
  return events.flatMap((event): [CalendarEvent, MirroredEvent][] => {
    const [former, ...others] = missing.filter((seen) => isCorrected(seen, event));
    if (!former || others.length > 0) return [];
    return events.some((other) => other !== event && isCorrected(former, other))
      ? []
      : [[event, former]];
  });
}

function isCorrected(seen: MirroredEvent, event: CalendarEvent): boolean {
  if (seen.title !== event.title || seen.location !== event.location) return false;
  if (seen.dates || event.dates) return false;
  const [before, after] = seen.clock && event.clock ? [seen.clock, event.clock] : [seen, event];
  const isBefore = (a: string, b: string) => Date.parse(a) < Date.parse(b);
  return isBefore(before.start, after.end) && isBefore(after.start, before.end);
}

/** Times without a zone are other instants after a flight, but clocks show the same. */
function contentOf({ title, location, start, end, dates, clock }: MirroredEvent): string {
  const times = dates ? [dates.startDate, dates.endDateExclusive] : [start, end];
  return JSON.stringify([title, location, ...(clock ? [clock.start, clock.end] : times)]);
}

function withFormerIds(event: CalendarEvent, former: MirroredEvent): CalendarEvent {
  const { externalId, iCalUID } = former;
  if (iCalUID === undefined) return { ...event, externalId };
  const series = event.recurringEventId !== undefined && { recurringEventId: iCalUID };
  return { ...event, externalId, iCalUID, ...series };
}
