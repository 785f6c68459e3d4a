import { eventKey, type CalendarEvent } from '../records/calendar-event';
import type { MirroredEvent } from '../records/calendar-mirror';
import type { Shift } from '../records/shift';
import { FORMER_PHONE } from './calendar-mirror';
import { isOfSource, mergeLinks } from './event-links';
import { fieldsOfUser } from './review/source-conflicts';

// A phone only numbers its events. On another phone, the number of a shift may be that of a
// dentist's appointment, so records that come from elsewhere are parted from their events.

const FORMER_ID = 'former ';

function formerId({ externalId = '' }: Pick<Shift, 'externalId'>): string {
  return externalId.startsWith(FORMER_ID) ? externalId : FORMER_ID + externalId;
}

/** What ties a shift to its events. */
export type ShiftTies = Pick<Shift, 'calendarId' | 'externalId' | 'source' | 'sourceLinks'>;

export function partedShift<Tied extends ShiftTies>(shift: Tied): Tied {
  const { source, sourceLinks = [] } = shift;
  const links = sourceLinks.filter((key) => !isOfSource(key, FORMER_PHONE.provider));
  if (source !== FORMER_PHONE.provider) {
    return links.length === sourceLinks.length ? shift : { ...shift, sourceLinks: links };
  }
  const place = { ...FORMER_PHONE, externalId: formerId(shift) };
  const { calendarId, externalId } = place;
  return { ...shift, calendarId, externalId, sourceLinks: mergeLinks(links, [eventKey(place)]) };
}

/** What was found in a calendar. */
export type WithEvent = { event: Pick<CalendarEvent, 'externalId' | 'provider'> };

/** The same for what was found in the phone's calendars and is no shift yet, or no longer. */
export function partedRecord<Item extends WithEvent>(record: Item): Item {
  const { event } = record;
  if (event.provider !== FORMER_PHONE.provider) return record;
  return { ...record, event: { ...event, ...FORMER_PHONE, externalId: formerId(event) } };
}

/**
 * The record with an id of its own among those of former phones, before another one joins them: each
 * may have given its events the same numbers.
 */
export function olderShift(shift: Shift): Shift {
  const { externalId } = shift;
  if (!externalId?.startsWith(FORMER_ID)) return shift;
  return { ...shift, externalId: FORMER_ID + externalId };
}

export function olderRecord<Item extends WithEvent>(record: Item): Item {
  const { event } = record;
  if (!event.externalId.startsWith(FORMER_ID)) return record;
  return { ...record, event: { ...event, externalId: FORMER_ID + event.externalId } };
}

/** What the shift's event said last: what the user edited since, it said when it was accepted. */
export function lastKnownEvent(shift: Shift, accepted: CalendarEvent | undefined): MirroredEvent {
  const { externalId = '', sourceConflicts = [], sourceDates: dates } = shift;
  const edited = fieldsOfUser(shift);
  const saying = accepted ?? shift;
  const said = (field: 'title' | 'start' | 'end') =>
    sourceConflicts.find((conflict) => conflict.field === field)?.calendar ??
    (edited.includes(field) ? saying : shift)[field];
  const open = sourceConflicts.find(({ field }) => field === 'location');
  const location = open ? open.calendar : (edited.includes('location') ? saying : shift).location;
  return {
    externalId,
    title: said('title'),
    start: said('start'),
    end: said('end'),
    ...(dates && { dates }),
    ...(location && { location }),
    ...(accepted?.iCalUID && { iCalUID: accepted.iCalUID }),
  };
}
