import { z } from 'zod';

// What the mail provider's webhook and the server say to each other.

export const InboundEmailQuerySchema = z.object({
  /** The receiving inbox address. */
  to: z.string().optional(),
});

export const InboundWebhookParamsSchema = z.object({ provider: z.string() });

export const InboundEmailResponseSchema = z.discriminatedUnion('status', [
  z.object({
    status: z.literal('rejected'),
    reason: z.enum([
      'untrusted_sender',
      'unverified_forwarder',
      'unconfirmed_forwarder',
      'unauthenticated_sender',
    ]),
  }),
  z.object({
    status: z.literal('draft_created'),
    /** The first of the drafts. */
    draftId: z.string(),
    draftIds: z.array(z.string()).optional(),
    /** Whether the sender was confirmed. */
    verified: z.boolean(),
  }),
]);

export const InboundWebhookResponseSchema = z.object({ status: z.enum(['ignored', 'accepted']) });
