import { z } from 'zod';

/**
 * An instant as ISO 8601 text. The app writes only the 24-character UTC form (`toTimestamp`), so
 * its own timestamps can be compared as text; the schema keeps what others wrote as it is.
 */
export const TimestampSchema = z
  .string()
  .refine((text) => !Number.isNaN(Date.parse(text)), 'Invalid timestamp');
export type Timestamp = z.infer<typeof TimestampSchema>;

/** A timestamp that can't be mistaken for other text. */
export const BrandedTimestampSchema = TimestampSchema.brand<'Timestamp'>();
export type BrandedTimestamp = z.infer<typeof BrandedTimestampSchema>;

export function parseTimestamp(value: unknown): BrandedTimestamp | null {
  return BrandedTimestampSchema.safeParse(value).data ?? null;
}

/** Throws when the date holds no valid time: that is a programming error. */
export function toTimestamp(date: Date): Timestamp {
  return date.toISOString();
}

const LAST_TIMESTAMP_MS = 8_640_000_000_000_000;

/**
 * The time of an edit made now. It is later than the last one, given in milliseconds, also when this
 * phone's clock went back or another phone's clock is ahead: the user's last edit must win.
 */
export function timestampAfter(lastMs: number, now: Timestamp): Timestamp {
  const next = Math.max(Date.parse(now), lastMs + 1);
  return toTimestamp(new Date(Math.min(next, LAST_TIMESTAMP_MS)));
}
