import { z } from 'zod';
import { storedObject } from '../values/stored-object';
import { CalendarProviderIdSchema } from './calendar-event';

/** Where the connection to a calendar source stands. */
export const CalendarConnectionStateSchema = z.enum([
  'disconnected',
  'connected',
  'syncing',
  'needs_reauth',
  'consent_blocked',
  'error',
  'degraded',
  'paused',
]);
export type CalendarConnectionState = z.infer<typeof CalendarConnectionStateSchema>;

/** What went wrong with one calendar in the last sync: not listed at all, or not to its end. */
export const CalendarIssueSchema = z.enum(['unavailable', 'truncated']);
export type CalendarIssue = z.infer<typeof CalendarIssueSchema>;

/** Where the next incremental listing of a calendar goes on, and the window it was issued for. */
export const CalendarSyncCursorSchema = z.discriminatedUnion('kind', [
  storedObject({
    kind: z.literal('google'),
    syncToken: z.string().min(1),
    window: storedObject({ from: z.string(), to: z.string() }),
  }),
]);
export type CalendarSyncCursor = z.infer<typeof CalendarSyncCursorSchema>;

/** One calendar of a connected source. */
export const CalendarInfoSchema = storedObject({
  id: z.string(),
  name: z.string(),
  selected: z.boolean(),
  issue: CalendarIssueSchema.optional(),
  /** Phone calendars only: the account behind the calendar, its name as a hash. */
  account: storedObject({ type: z.string(), nameHash: z.string() }).optional(),
  cursor: CalendarSyncCursorSchema.optional(),
});
export type CalendarInfo = z.infer<typeof CalendarInfoSchema>;

/** A channel through which a provider tells the server that one calendar changed. */
export const PushChannelSchema = storedObject({
  calendarId: z.string(),
  channelId: z.string(),
  resourceId: z.string(),
  expiresAt: z.string(),
});
export type PushChannel = z.infer<typeof PushChannelSchema>;

/** How often a source failed in a row, and how long its next run must wait. */
export const CalendarBackoffSchema = storedObject({
  failures: z.int().min(1),
  retryAt: z.string().optional(),
});
export type CalendarBackoff = z.infer<typeof CalendarBackoffSchema>;

/** A calendar source that the user connected. */
export const CalendarSourceConnectionSchema = storedObject({
  provider: CalendarProviderIdSchema,
  accountLabel: z.string().optional(),
  calendars: z.array(CalendarInfoSchema),
  lastSyncAt: z.string().nullable(),
  lastError: z.string().nullable(),
  state: CalendarConnectionStateSchema.optional(),
  backoff: CalendarBackoffSchema.optional(),
  pushChannels: z.array(PushChannelSchema).optional(),
});
export type CalendarSourceConnection = z.infer<typeof CalendarSourceConnectionSchema>;

/**
 * All calendar connections: the source connected first in the record's own fields, every further
 * one in `connections`. A provider occurs once over both.
 */
export const CalendarConnectionSchema = storedObject({
  provider: CalendarProviderIdSchema.nullable(),
  accountLabel: z.string().optional(),
  calendars: z.array(CalendarInfoSchema),
  lastSyncAt: z.string().nullable(),
  /** The server's change time up to which this phone has read the calendars. */
  changesSyncedThrough: z.string().optional(),
  lastError: z.string().nullable(),
  pushChannels: z.array(PushChannelSchema).optional(),
  state: CalendarConnectionStateSchema.optional(),
  backoff: CalendarBackoffSchema.optional(),
  connections: z.array(CalendarSourceConnectionSchema).optional(),
});
export type CalendarConnection = z.infer<typeof CalendarConnectionSchema>;

/** Why a source could not be added. */
export const AddSourceErrorSchema = z.literal('already_connected');
export type AddSourceError = z.infer<typeof AddSourceErrorSchema>;
