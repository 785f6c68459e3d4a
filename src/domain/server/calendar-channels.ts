import { z } from 'zod';

/** The providers that tell the server when a calendar has changed. */
export const CalendarPushProviderSchema = z.enum(['google', 'outlook']);
export type CalendarPushProvider = z.infer<typeof CalendarPushProviderSchema>;

export const SyncStatusResponseSchema = z.object({
  /** The latest calendar change that the server learned of. Compared as text. */
  calendarChangedAt: z.string().nullable(),
  /** How many forwarded e-mails wait for the app. */
  pendingDrafts: z.int(),
  serverNow: z.string().optional(),
});
export type SyncStatusResponse = z.infer<typeof SyncStatusResponseSchema>;

export const CreateCalendarChannelRequestSchema = z.object({
  provider: CalendarPushProviderSchema,
});

/** What to register with Google, which sends the token back with every notification. */
export const GoogleCalendarChannelResponseSchema = z.object({
  channelId: z.string(),
  channelToken: z.string(),
  address: z.string(),
});

/** What to register with Microsoft Graph, which sends the client state back each time. */
export const OutlookCalendarChannelResponseSchema = z.object({
  channelId: z.string(),
  clientState: z.string(),
  notificationUrl: z.string(),
});

type CalendarChannelResponses = {
  google: z.infer<typeof GoogleCalendarChannelResponseSchema>;
  outlook: z.infer<typeof OutlookCalendarChannelResponseSchema>;
};
export const CalendarChannelResponseSchemas: {
  readonly [Provider in CalendarPushProvider]: z.ZodType<CalendarChannelResponses[Provider]>;
} = {
  google: GoogleCalendarChannelResponseSchema,
  outlook: OutlookCalendarChannelResponseSchema,
};

export const CalendarChannelParamsSchema = z.object({ channelId: z.string() });

export const UpdateCalendarChannelRequestSchema = z.object({ expiresAt: z.string() });

/** Removes every channel of the provider. */
export const DeleteCalendarChannelsQuerySchema = z.object({
  provider: CalendarPushProviderSchema,
});
