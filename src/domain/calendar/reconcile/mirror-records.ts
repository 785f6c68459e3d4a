import { z } from 'zod';
import type { CalendarEvent } from '../../records/calendar-event';
import { CalendarProviderIdSchema } from '../../records/calendar-event';
import { storedObject } from '../../values/stored-object';
import { TimestampSchema } from '../../values/timestamp';
import { AllDayRangeSchema, type AllDayRange } from '../records';
import { eventAllDayRange } from '../shift-days';

/** The span of time that a sync asked the calendar sources for. */
export const SyncWindowSchema = storedObject({ from: TimestampSchema, to: TimestampSchema });
export type SyncWindow = z.infer<typeof SyncWindowSchema>;

/** The last-seen copy of one calendar event. */
export const MirroredEventSchema = storedObject({
  externalId: z.string(),
  title: z.string(),
  start: TimestampSchema,
  end: TimestampSchema,
  dates: AllDayRangeSchema.optional(),
  location: z.string().optional(),
  iCalUID: z.string().optional(),
});
export type MirroredEvent = z.infer<typeof MirroredEventSchema>;

/** The user's answer to a hold: act on the missing events, or leave their shifts alone. */
export const MirrorReleaseSchema = z.enum(['apply', 'keep']);
export type MirrorRelease = z.infer<typeof MirrorReleaseSchema>;

/** Says that so many events of a calendar vanished at once that the user is asked first. */
export const MirrorHoldSchema = storedObject({
  /** When the calendar was first held; stays while the hold lasts. */
  at: TimestampSchema,
  missing: z.int().min(0),
  mirrored: z.int().min(0),
  /** Absent while the user has not answered. */
  release: MirrorReleaseSchema.optional(),
});
export type MirrorHold = z.infer<typeof MirrorHoldSchema>;

/** What one calendar held when it was last read completely. */
export const CalendarMirrorSchema = storedObject({
  provider: CalendarProviderIdSchema,
  calendarId: z.string(),
  seenAt: TimestampSchema,
  events: z.array(MirroredEventSchema),
  /** Events that partial reads reported cancelled since then; absent when there are none. */
  cancelled: z.array(MirroredEventSchema).optional(),
  hold: MirrorHoldSchema.optional(),
});
export type CalendarMirror = z.infer<typeof CalendarMirrorSchema>;

/** Names a calendar that a run read completely. */
export const SnapshotCalendarSchema = storedObject({
  provider: CalendarProviderIdSchema,
  calendarId: z.string(),
});
export type SnapshotCalendar = z.infer<typeof SnapshotCalendarSchema>;

/** What one run read completely: only there does a missing event mean a removed one. */
export const CalendarSnapshotSchema = storedObject({
  window: SyncWindowSchema,
  calendars: z.array(SnapshotCalendarSchema),
});
export type CalendarSnapshot = z.infer<typeof CalendarSnapshotSchema>;

export function mirrorKeyOf(record: SnapshotCalendar): string {
  return `${record.provider}:${record.calendarId}`;
}

/** The same text that `eventKey` gives the event itself. */
export function mirroredEventKey(
  calendar: SnapshotCalendar,
  event: Pick<MirroredEvent, 'externalId'>,
): string {
  return `${mirrorKeyOf(calendar)}:${event.externalId}`;
}

export function mirroredEventOf(event: CalendarEvent): MirroredEvent {
  const dates = eventAllDayRange(event);
  return {
    externalId: event.externalId,
    title: event.title,
    start: event.start,
    end: event.end,
    ...(dates !== undefined && { dates }),
    ...(event.location !== undefined && { location: event.location }),
    ...(event.iCalUID !== undefined && { iCalUID: event.iCalUID }),
  };
}

export function eventEndMs(record: { end: string; dates?: AllDayRange | undefined }): number {
  return Date.parse(record.dates === undefined ? record.end : record.dates.endDateExclusive);
}

/** Every mirrored event by its event key. */
export function lastSeenByKey(mirror: readonly CalendarMirror[]): Map<string, MirroredEvent> {
  const lastSeen = new Map<string, MirroredEvent>();
  for (const calendar of mirror) {
    for (const event of calendar.events) lastSeen.set(mirroredEventKey(calendar, event), event);
  }
  return lastSeen;
}
