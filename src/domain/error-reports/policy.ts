import { z } from 'zod';
import { DAY_MS, MINUTE_MS } from '../dates/durations';

const amount = z.int().positive();

/** Every limit of error reporting. */
export const ErrorReportingPolicySchema = z.object({
  maxMessageLength: amount,
  maxStackLength: amount,
  /** Of an error's type, the release and every text of the context. */
  maxLabelLength: amount,
  maxPerMinute: amount,
  /** A repeat of an accepted report within this time is dropped. */
  dedupeWindowMs: amount,
  /** The longest time that a fatal error waits for its report. */
  fatalFlushMs: amount,
  maxQueuedEvents: amount,
  maxQueuedAgeMs: amount,
  flushBatchSize: amount,
  releaseHealthMinIntervalMs: amount,
});
export type ErrorReportingPolicy = Readonly<z.infer<typeof ErrorReportingPolicySchema>>;

export const ERROR_REPORTING_POLICY: ErrorReportingPolicy = {
  maxMessageLength: 1_000,
  maxStackLength: 6_000,
  maxLabelLength: 120,
  maxPerMinute: 10,
  dedupeWindowMs: 30_000,
  fatalFlushMs: 2_000,
  maxQueuedEvents: 50,
  maxQueuedAgeMs: 7 * DAY_MS,
  flushBatchSize: 20,
  releaseHealthMinIntervalMs: 15 * MINUTE_MS,
};
