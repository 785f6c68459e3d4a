import type { CalendarEvent } from '../../records/calendar-event';
import type { MirroredEvent } from '../../records/calendar-mirror';
import { appendTo } from '../../values/append-to';
import { mirroredEventOf } from '../calendar-mirror';
import { correctedEvents } from '../corrected-events';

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
  if (!events.some(({ externalId }) => known.has(externalId))) {
    const others = events.filter((event) => !formerOf.has(event));
    for (const [event, former] of correctedEvents([...missing.values()].flat(), others)) {
      formerOf.set(event, former);
    }
  }
  return events.map((event) => {
    const former = formerOf.get(event);
    return former ? withFormerIds(event, former) : event;
  });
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
