import type { CalendarEvent } from '../../records/calendar-event';
import type { Shift } from '../../records/shift';
import { eventKey, type EventKey } from '../records';
import { speaksBefore, type EventGroup } from './event-groups';
import { mirroredEventOf, mirrorKeyOf, type MirroredEvent, type SnapshotCalendar } from './mirror-records';
import type { IdentityPort } from './ports';
import { SAME, sameValues, shiftValues, SOURCE_FIELDS, valuesOf } from './source-fields';

/** The copy of its event that a shift follows now, or nothing when it stays as it is. */
export type SpeakingCopy = (
  shift: Shift,
  group: EventGroup,
  lastSeenOf: (copy: CalendarEvent) => MirroredEvent | undefined,
) => CalendarEvent | undefined;

/**
 * Sources lag behind each other, and most runs fetch only the changes of one of them. So what a
 * copy says counts when it is new; a copy that is still as it was last seen must not undo what
 * another one brought in the meantime.
 */
export function speakingCopies(
  events: readonly CalendarEvent[],
  lastSeen: ReadonlyMap<EventKey, MirroredEvent>,
  readCalendars: readonly SnapshotCalendar[],
  rank: IdentityPort['rank'],
): SpeakingCopy {
  const fetched = new Set(events.map(eventKey));
  const read = readCalendars.map((calendar) => `${mirrorKeyOf(calendar)}:`);
  const isUnread = (key: EventKey) =>
    !fetched.has(key) && lastSeen.has(key) && !read.some((calendar) => key.startsWith(calendar));

  return (shift, { copies, event }, lastSeenOf) => {
    const links = shift.sourceLinks ?? [];
    const living = copies.filter(({ status }) => status !== 'cancelled');
    if (living.length === 0) return links.some(isUnread) ? undefined : event;

    const news = living.filter((copy) => {
      const seen = lastSeenOf(copy);
      return seen === undefined || !sameValues(valuesOf(seen), valuesOf(mirroredEventOf(copy)));
    });
    if (news.length > 0) {
      return news.reduce((best, copy) => (speaksBefore(copy, best, rank) ? copy : best));
    }
    const isElsewhere = (key: EventKey) =>
      !fetched.has(key) && !key.startsWith(`${event.provider}:`);
    if (links.some(isElsewhere)) return undefined;
    return living.find((copy) => agrees(shift, copy)) ?? event;
  };
}

function agrees(shift: Shift, event: CalendarEvent): boolean {
  const edited: ReadonlySet<string> = new Set(shift.userEditedFields);
  const own = shiftValues(shift, edited);
  const said = valuesOf(mirroredEventOf(event));
  return SOURCE_FIELDS.every((field) => edited.has(field) || SAME[field](own, said));
}
