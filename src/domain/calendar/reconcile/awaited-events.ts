import { placedIn } from './calendar-mirror';
import type { EventGroup } from './event-groups';
import { mirrorKeyOf, type CalendarMirror, type SnapshotCalendar } from './mirror-records';
import type { MissingEvent } from './sync-records';

/**
 * Finds the events that went on as events of held calendars. The mirror doesn't take those in yet,
 * so the old ones must stay there: else nobody would notice should both be gone when the hold ends.
 */
export function awaitedEvents(
  isHeld: (calendar: SnapshotCalendar) => boolean,
  mirror: readonly CalendarMirror[],
  read: readonly SnapshotCalendar[],
  groups: readonly EventGroup[],
  groupOf: (missing: MissingEvent) => EventGroup | undefined,
): MissingEvent[] {
  const fetched = new Set(groups.flatMap(({ keys }) => keys));
  const known = new Set(read.filter((calendar) => !isHeld(calendar)).map(mirrorKeyOf));
  return mirror
    .filter((calendar) => known.has(mirrorKeyOf(calendar)))
    .flatMap((calendar) => calendar.events.map((event) => placedIn(calendar, event)))
    .filter((event) => !fetched.has(event.key) && groupOf(event)?.copies.every(isHeld) === true);
}
