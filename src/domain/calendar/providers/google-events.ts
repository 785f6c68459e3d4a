/*
 * Describes what Google Calendar sends and turns one listed event into a calendar event. The
 * schemas let unlisted keys through, and the converter picks some of those for the raw field.
 * Times are read as a whole-day range first and as two instants otherwise. A confirmed event
 * without readable times gives null, while a cancelled one gets times from a chain of fallbacks,
 * so that its removal is still reported.
 */
import { z } from 'zod';
import type { CalendarEvent } from '../../records/calendar-event';
import { toTimestamp, type Timestamp } from '../../values/timestamp';
import type { KnownEvent } from './calendar-fetch';
import {
  allDayEventFields,
  availabilityFromGoogleTransparency,
  googleAllDayRange,
  iCalUIDField,
  rawEventField,
} from './event-fields';

const OptionalText = z.string().nullish();

/**
 * A whole day has date and an event with hours has dateTime; both are optional here, and timesOf
 * decides between them.
 */
export const GoogleEventTimeSchema = z.looseObject({ dateTime: OptionalText, date: OptionalText });
type GoogleEventTime = z.infer<typeof GoogleEventTimeSchema>;

/**
 * An event as Google Calendar lists it. Of a cancelled one, little more than the id may be left.
 */
export const GoogleEventSchema = z.looseObject({
  id: z.string(),
  status: OptionalText,
  summary: OptionalText,
  location: OptionalText,
  description: OptionalText,
  start: GoogleEventTimeSchema.nullish(),
  end: GoogleEventTimeSchema.nullish(),
  recurringEventId: OptionalText,
  /** When this occurrence of a recurring event was meant to be. */
  originalStartTime: GoogleEventTimeSchema.nullish(),
  transparency: OptionalText,
  updated: OptionalText,
  iCalUID: OptionalText,
});
export type GoogleEvent = z.infer<typeof GoogleEventSchema>;

export const GoogleCalendarListSchema = z.looseObject({
  items: z.array(
    z.looseObject({ id: z.string(), summary: OptionalText, primary: z.boolean().nullish() }),
  ),
});

export const GoogleWatchChannelSchema = z.looseObject({
  resourceId: z.string(),
  /** In milliseconds. */
  expiration: z.union([z.string(), z.number()]),
});

const UNTITLED = '(no title)';

type EventTimes = Pick<CalendarEvent, 'start' | 'end' | 'allDay' | 'dates'>;
type OptionalTime = GoogleEventTime | null | undefined;

/**
 * Missing text is parsed as an empty string, which gives NaN and so undefined. An offset is
 * resolved to UTC: 19:00-05:00 on 3 March becomes 00:00Z on 4 March.
 */
function instantOf(text: string | null | undefined): Timestamp | undefined {
  const time = Date.parse(text ?? '');
  return Number.isNaN(time) ? undefined : toTimestamp(new Date(time));
}

/**
 * An event with hours needs both ends to be readable, whereas a whole day can do without its end.
 */
function timesOf(from: OptionalTime, to: OptionalTime): EventTimes | undefined {
  const dates = googleAllDayRange(from, to);
  if (dates) return allDayEventFields(dates);
  const start = instantOf(from?.dateTime);
  const end = instantOf(to?.dateTime);
  return start !== undefined && end !== undefined ? { start, end, allDay: false } : undefined;
}

/** When and what a cancelled event was, as far as anybody still knows. */
function cancelledFields(item: GoogleEvent, known: KnownEvent | undefined, updated: Timestamp) {
  // The item's own times come first, then the known event, then the time the occurrence was meant
  // to have, and last the time of the update. A known event also supplies the title, as the item
  // may have none.
  const own = timesOf(item.start, item.end);
  if (!own && known) {
    const { title, start, end, dates, location } = known;
    return {
      title,
      start,
      end,
      allDay: dates !== undefined,
      ...(dates && { dates }),
      ...(location && { location }),
    };
  }
  const meant = item.originalStartTime;
  // The meant time serves as both start and end, so an occurrence that had hours gets no length,
  // and a whole day keeps its one day.
  const times = own ?? timesOf(meant, meant) ?? { start: updated, end: updated, allDay: false };
  return { title: item.summary || UNTITLED, ...times };
}

function confirmedFields(item: GoogleEvent) {
  const times = timesOf(item.start, item.end);
  return times && { title: item.summary || UNTITLED, ...times };
}

/**
 * Reads a key from a value of unknown shape; null, undefined and primitives give undefined instead
 * of throwing.
 */
function field(value: unknown, name: string): unknown {
  return value instanceof Object ? Reflect.get(value, name) : undefined;
}

/** What the user has answered to an invitation. */
function ownAnswer(attendees: unknown): unknown {
  // Gives false when there is no list and undefined when no entry is the user's own; field turns
  // both into undefined.
  const own = Array.isArray(attendees) && attendees.find((each) => field(each, 'self') === true);
  return field(own, 'responseStatus');
}

/** Null for an event whose times can't be read. */
export function googleCalendarEvent(
  calendarId: string,
  item: GoogleEvent,
  context: {
    readonly known?: (externalId: string) => KnownEvent | undefined;
    readonly now: Timestamp;
  },
): CalendarEvent | null {
  // A readable time is kept as Google wrote it; a missing or unreadable one is replaced by the
  // time of the sync.
  const updated = item.updated && instantOf(item.updated) ? item.updated : context.now;
  const isCancelled = item.status === 'cancelled';
  const fields = isCancelled
    ? cancelledFields(item, context.known?.(item.id), updated)
    : confirmedFields(item);
  // Only a confirmed event can end here, since cancelledFields has a last resort.
  if (!fields) return null;

  // The order of the spreads matters: fields comes after the item's location, so the location of a
  // known event wins for a cancelled one.
  return {
    provider: 'google',
    externalId: item.id,
    calendarId,
    ...(item.location && { location: item.location }),
    ...fields,
    ...(item.description && { description: item.description }),
    ...(item.recurringEventId && { recurringEventId: item.recurringEventId }),
    ...iCalUIDField(item.iCalUID),
    status: isCancelled ? 'cancelled' : 'confirmed',
    availability: availabilityFromGoogleTransparency(item.transparency),
    updated,
    ...rawEventField({
      colorId: item.colorId,
      eventType: item.eventType,
      visibility: item.visibility,
      timeZone: item.start?.timeZone,
      organizerSelf: field(item.organizer, 'self'),
      responseStatus: ownAnswer(item.attendees),
      attendeeCount: Array.isArray(item.attendees) ? item.attendees.length : undefined,
      originalStartTime: item.originalStartTime?.dateTime ?? item.originalStartTime?.date,
    }),
  };
}
