import type { CalendarEvent } from '../../records/calendar-event';
import type { Shift } from '../../records/shift';
import { eventKey } from '../records';
import type { EventGroup } from './event-groups';
import { bringsLinks, ownEventKey } from './event-links';
import {
  mirroredEventOf,
  mirrorKeyOf,
  type CalendarMirror,
  type MirroredEvent,
  type SnapshotCalendar,
} from './mirror-records';
import type { IdentityPort } from './ports';
import { SAME, sameValues, shiftValues, SOURCE_FIELDS, valuesOf } from './source-fields';

/** Whether the copy that speaks for a shift's event has nothing new to say. */
export type StaleCopyTest = (
  shift: Shift,
  group: EventGroup,
  lastSeen: MirroredEvent | undefined,
) => boolean;

/**
 * Sources lag behind each other, and most runs fetch only the changes of one of them. A copy that
 * is still as it was last seen must not undo what another copy brought in the meantime.
 */
export function staleCopyTest(
  events: readonly CalendarEvent[],
  mirror: readonly CalendarMirror[],
  lastSeen: ReadonlyMap<string, MirroredEvent>,
  readCalendars: readonly SnapshotCalendar[],
  rank: IdentityPort['rank'],
): StaleCopyTest {
  const fetched = new Set(events.map(eventKey));
  const isIn = (calendars: readonly SnapshotCalendar[], key: string) =>
    calendars.some((calendar) => key.startsWith(`${mirrorKeyOf(calendar)}:`));
  const isGone = (key: string) =>
    isIn(readCalendars, key) || (!lastSeen.has(key) && isIn(mirror, key));

  const isNews = (copy: CalendarEvent) => {
    const known = lastSeen.get(eventKey(copy));
    return (
      copy.status !== 'cancelled' &&
      (known === undefined || !sameValues(valuesOf(known), valuesOf(mirroredEventOf(copy))))
    );
  };

  return (shift, { event, copies, keys }, seen) => {
    const unfetched = (shift.sourceLinks ?? []).filter((key) => !fetched.has(key));
    const isSameEvent = (key: string) =>
      key.startsWith(`${event.provider}:`) && key.endsWith(`:${event.externalId}`);
    if (event.status === 'cancelled') {
      // An event dragged to another calendar lives on there, though only its removal came now.
      // And a copy can't call off the shift of a better source that wasn't read.
      const own = speaksFirst(shift, event, rank) ? ownEventKey(shift) : undefined;
      return unfetched.some(
        (key) => (isSameEvent(key) || key === own) && lastSeen.has(key) && !isGone(key),
      );
    }
    if (seen === undefined) return false;
    const unread = unfetched.filter((key) => !isSameEvent(key));
    if (unread.length === 0 && copies.length === 1) return false;
    const spoken = valuesOf(mirroredEventOf(event));
    if (!sameValues(valuesOf(seen), spoken)) return false;
    if (shift.sourceState === 'cancelled') {
      return unread.length > 0 && !bringsLinks(shift, keys) && !copies.some(isNews);
    }
    if (unread.some((key) => !isGone(key))) return true;

    const edited: ReadonlySet<string> = new Set(shift.userEditedFields);
    const own = shiftValues(shift, edited);
    return copies.some((copy) => {
      if (copy === event || copy.status === 'cancelled') return false;
      const other = valuesOf(mirroredEventOf(copy));
      return SOURCE_FIELDS.every(
        (field) => edited.has(field) || SAME[field](own, spoken) || SAME[field](own, other),
      );
    });
  };
}

function speaksFirst(shift: Shift, event: CalendarEvent, rank: IdentityPort['rank']): boolean {
  const { source } = shift;
  return source !== 'manual' && rank({ provider: source }) <= rank(event);
}
