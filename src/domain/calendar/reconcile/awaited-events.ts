import type { CalendarMirror, SnapshotCalendar } from '../../records/calendar-mirror';
import type { EventGroup } from './event-groups';
import type { HeldCalendars } from './mass-removal';
import { placedIn } from './mirror-diff';
import { mirrorKeyOf } from './mirror-records';
import type { MissingEvent } from './sync-records';

/**
 * Finds the events that went on as events of held calendars. The mirror doesn't take those in yet,
 * so the old ones must stay there: else nobody would notice should both be gone when the hold ends.
 */
export function awaitedEvents(
  held: HeldCalendars,
  mirror: readonly CalendarMirror[],
  read: readonly SnapshotCalendar[],
  groups: readonly EventGroup[],
  groupOf: (missing: MissingEvent) => EventGroup | undefined,
): MissingEvent[] {
  if (held.size === 0) return [];
  const isHeld = (calendar: SnapshotCalendar) => held.has(mirrorKeyOf(calendar));
  const fetched = new Set(groups.flatMap(({ keys }) => keys));
  const known = new Set(read.filter((calendar) => !isHeld(calendar)).map(mirrorKeyOf));
  return mirror
    .filter((calendar) => known.has(mirrorKeyOf(calendar)))
    .flatMap((calendar) => calendar.events.map((event) => placedIn(calendar, event)))
    .filter((event) => !fetched.has(event.key) && groupOf(event)?.copies.every(isHeld) === true);
}
