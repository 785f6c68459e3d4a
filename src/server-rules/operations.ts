/*
 * Describes two answers for operators: a plain sign of life, and the state of the receipt reader
 * with its daily quota and running counts.
 */
import { z } from 'zod';

// What the server tells those who run it.

export const HealthResponseSchema = z.object({ status: z.literal('ok') });

/**
 * Checks the shape alone: nothing here makes remaining equal limit less used, or day a real date.
 */
export const AiStatusResponseSchema = z.object({
  /** The service that reads receipts. */
  provider: z.string(),
  model: z.string(),
  enabled: z.boolean(),
  quota: z.object({
    day: z.string(),
    limit: z.number(),
    used: z.number(),
    remaining: z.number(),
  }),
  metrics: z.object({
    since: z.string(),
    requests: z.number(),
    succeeded: z.number(),
    failed: z.number(),
    retries: z.number(),
    quotaRejected: z.number(),
    cacheHits: z.number(),
    latencyMs: z.object({ average: z.number(), max: z.number() }),
    tokens: z.object({ input: z.number(), output: z.number() }),
  }),
});
