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

// What the calendar services send to the server. The app takes no part in it.

const HeaderSchema = z
  .string()
  .optional()
  .transform((value) => value || undefined);

export const GoogleCalendarWebhookHeadersSchema = z.object({
  'x-goog-channel-id': HeaderSchema,
  'x-goog-channel-token': HeaderSchema,
  'x-goog-resource-id': HeaderSchema,
  'x-goog-channel-expiration': HeaderSchema,
  'x-goog-resource-state': HeaderSchema,
});

export const OutlookCalendarWebhookQuerySchema = z.object({
  /** Comes when a subscription is created, and has to be sent back. */
  validationToken: z.string().optional(),
});

const FilledTextSchema = z.string().min(1).optional().catch(undefined);

/** Never fails, as the batch: one odd notification must not lose the others. */
export const GraphNotificationSchema = z
  .object({
    subscriptionId: FilledTextSchema,
    subscriptionExpirationDateTime: FilledTextSchema,
    clientState: FilledTextSchema,
    lifecycleEvent: FilledTextSchema,
  })
  .catch({});

export const GraphNotificationBatchSchema = z
  .object({ value: z.array(GraphNotificationSchema).catch([]) })
  .catch({ value: [] });
