import { z } from 'zod';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import {
  AllDayRangeSchema,
  CalendarProviderIdSchema,
  ClockTimesSchema,
  EventKeySchema,
} from './calendar-event';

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
  clock: ClockTimesSchema.optional(),
  location: z.string().optional(),
  iCalUID: z.string().optional(),
  /** The event that this one is known to be a copy of; absent where it stands for itself. */
  identity: z.string().optional(),
  /** A copy of it that another calendar removed; this calendar may only lag behind. */
  removedCopy: EventKeySchema.optional(),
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
  /** The missing events that lie ahead. */
  events: z.array(EventKeySchema).optional(),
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
