import { z } from 'zod';
import { DateKeySchema } from '../values/date-key';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';

/** The days of an all-day event. */
export const AllDayRangeSchema = storedObject({
  startDate: DateKeySchema,
  /** The first day after the event, so a one-day event ends on the next day. */
  endDateExclusive: DateKeySchema,
});
export type AllDayRange = z.infer<typeof AllDayRangeSchema>;

/** What the clocks on the wall show, as in "2025-03-10T07:00:00". */
export const ClockTimesSchema = storedObject({ start: z.string(), end: z.string() });
export type ClockTimes = z.infer<typeof ClockTimesSchema>;

/** Where calendar events come from. */
export const CalendarProviderIdSchema = z.enum([
  'google',
  // Stored records may name it; no source of this kind exists.
  'apple',
  'outlook',
  'demo',
  'device',
  'ics',
]);
export type CalendarProviderId = z.infer<typeof CalendarProviderIdSchema>;

/** The free or busy state that the source gives an event. */
export const EventAvailabilitySchema = z.enum([
  'free',
  'tentative',
  'busy',
  'oof',
  'workingElsewhere',
  'unknown',
]);
export type EventAvailability = z.infer<typeof EventAvailabilitySchema>;

/** One event of one calendar, in the same form whichever source it came from. */
export const CalendarEventSchema = storedObject({
  provider: CalendarProviderIdSchema,
  /** Each instance of a recurring event has its own. */
  externalId: z.string(),
  calendarId: z.string(),
  title: z.string(),
  /** All-day events run from midnight to midnight in the phone's zone. */
  start: TimestampSchema,
  end: TimestampSchema,
  allDay: z.boolean(),
  dates: AllDayRangeSchema.optional(),
  /** Only where the source names no zone: then `start` and `end` are read by the phone's clock. */
  clock: ClockTimesSchema.optional(),
  location: z.string().optional(),
  /** Never part of a stored event: `storedEvent` takes it out. */
  description: z.string().optional(),
  recurringEventId: z.string().optional(),
  /** Copies of one event in several calendars share it. */
  iCalUID: z.string().optional(),
  status: z.enum(['confirmed', 'cancelled']),
  availability: EventAvailabilitySchema.optional(),
  /** Kept as the source writes it and compared only for equality. */
  updated: TimestampSchema,
  /** A few extras of the source, for detection and display. */
  raw: z.record(z.string(), z.unknown()).optional(),
});
export type CalendarEvent = z.infer<typeof CalendarEventSchema>;

/** When an event takes place, for comparing two events; never stored. */
export const EventTimeSchema = z.discriminatedUnion('kind', [
  storedObject({ kind: z.literal('timed'), start: TimestampSchema, end: TimestampSchema }),
  storedObject({ kind: z.literal('allDay'), ...AllDayRangeSchema.shape }),
]);
export type EventTime = z.infer<typeof EventTimeSchema>;

/** The name of one event in one calendar of one source, made by `eventKey` and never split. */
export const EventKeySchema = z.string().min(1);
export type EventKey = z.infer<typeof EventKeySchema>;

/** Names an event in one calendar of one source. */
export function eventKey(event: {
  provider: string;
  calendarId: string;
  externalId: string;
}): EventKey {
  return `${event.provider}:${event.calendarId}:${event.externalId}`;
}

/** Names an event within a source, whichever of its calendars holds it. */
export function identityOf(provider: string, externalId: string): string {
  return `${provider}:${externalId}`;
}
