import type { CalendarEvent } from '../../records/calendar-event';
import type { Shift } from '../../records/shift';
import { eventKey, type EventKey } from '../records';
import { speaksBefore, type EventGroup } from './event-groups';
import { mirroredEventOf, type MirroredEvent } from './mirror-records';
import type { IdentityPort } from './ports';
import { SAME, sameValues, shiftValues, SOURCE_FIELDS, valuesOf } from './source-fields';

/** The copy of its event that a shift follows now, or nothing when it stays as it is. */
export type SpeakingCopy = (shift: Shift, group: EventGroup) => CalendarEvent | undefined;

/**
 * Sources lag behind each other, and most runs fetch only the changes of one of them. So what a
 * copy says counts when it is new; a copy that is still as it was last seen must not undo what
 * another one brought in the meantime. `unread` are the events that are taken to be where they
 * were, because their calendars weren't read.
 */
export function speakingCopies(
  events: readonly CalendarEvent[],
  lastSeen: ReadonlyMap<EventKey, MirroredEvent>,
  unread: () => ReadonlyMap<EventKey, MirroredEvent>,
  rank: IdentityPort['rank'],
): SpeakingCopy {
  const fetched = new Set(events.map(eventKey));
  const livesOn = (key: EventKey) => !fetched.has(key) && unread().has(key);
  const isNews = (copy: CalendarEvent) => {
    const seen = lastSeen.get(eventKey(copy));
    return seen === undefined || !sameValues(valuesOf(seen), valuesOf(mirroredEventOf(copy)));
  };

  return ({ sourceLinks: links = [], ...shift }, { copies, event }) => {
    const living = copies.filter(({ status }) => status !== 'cancelled');
    if (living.length === 0) return links.some(livesOn) ? undefined : event;

    const [first, ...others] = living.filter(isNews);
    if (first !== undefined) {
      return others.reduce((best, copy) => (speaksBefore(copy, best, rank) ? copy : best), first);
    }

    const isCancelled = shift.sourceState === 'cancelled';
    const isLeft = !links.some(livesOn) && !living.some((copy) => links.includes(eventKey(copy)));
    if (isLeft && !isCancelled) return event;
    // A source that says nothing now may have told the shift something newer, or called it off.
    const isSilent = (key: EventKey) =>
      !fetched.has(key) && !living.some(({ provider }) => key.startsWith(`${provider}:`));
    if (links.some(isSilent)) return undefined;
    if (isCancelled) return living.find((copy) => agrees(shift, copy)) ?? event;
    return living.every(({ provider }) => provider === event.provider) ? event : undefined;
  };
}

function agrees(shift: Shift, event: CalendarEvent): boolean {
  const edited: ReadonlySet<string> = new Set(shift.userEditedFields);
  const own = shiftValues(shift, edited);
  const said = valuesOf(mirroredEventOf(event));
  return SOURCE_FIELDS.every((field) => edited.has(field) || SAME[field](own, said));
}
