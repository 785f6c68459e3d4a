import { z } from 'zod';

// What the calendar services send to the server when a calendar changes.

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
