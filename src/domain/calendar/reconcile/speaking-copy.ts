import type { CalendarEvent } from '../../records/calendar-event';
import type { Shift } from '../../records/shift';
import { eventKey, type EventKey } from '../records';
import { speaksBefore, type EventGroup } from './event-groups';
import { mirroredEventOf, type MirroredEvent } from './mirror-records';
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
 * another one brought in the meantime. `unread` are the events that are taken to be where they
 * were, because their calendars weren't read.
 */
export function speakingCopies(
  events: readonly CalendarEvent[],
  unread: () => ReadonlyMap<EventKey, MirroredEvent>,
  rank: IdentityPort['rank'],
): SpeakingCopy {
  const fetched = new Set(events.map(eventKey));
  return (shift, { copies, event }, lastSeenOf) => {
    const unfetched = (shift.sourceLinks ?? []).filter((key) => !fetched.has(key));
    const isUnread = (key: EventKey) => unread().has(key);
    const living = copies.filter(({ status }) => status !== 'cancelled');
    if (living.length === 0) return unfetched.some(isUnread) ? undefined : event;

    const news = living.filter((copy) => {
      const seen = lastSeenOf(copy);
      return seen === undefined || !sameValues(valuesOf(seen), valuesOf(mirroredEventOf(copy)));
    });
    if (news.length > 0) {
      return news.reduce((best, copy) => (speaksBefore(copy, best, rank) ? copy : best));
    }
    const elsewhere = unfetched.filter((key) => !key.startsWith(`${event.provider}:`));
    if (shift.sourceState === 'cancelled') {
      // Another source called it off, and this one may not know yet.
      if (elsewhere.length > 0) return undefined;
      return living.find((copy) => agrees(shift, copy)) ?? event;
    }
    const isOnlySource = living.every(({ provider }) => provider === event.provider);
    return isOnlySource && !elsewhere.some(isUnread) ? event : undefined;
  };
}

function agrees(shift: Shift, event: CalendarEvent): boolean {
  const edited: ReadonlySet<string> = new Set(shift.userEditedFields);
  const own = shiftValues(shift, edited);
  const said = valuesOf(mirroredEventOf(event));
  return SOURCE_FIELDS.every((field) => edited.has(field) || SAME[field](own, said));
}
