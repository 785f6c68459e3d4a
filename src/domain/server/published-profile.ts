import { z } from 'zod';
import { PublicAvailabilityProfileSchema } from '../availability/public-profile';
import { DAY_MS } from '../dates/durations';
import { TimestampSchema, toTimestamp, type Timestamp } from '../values/timestamp';

/** The largest request that the server takes, in bytes. */
export const AVAILABILITY_PROFILE_BODY_LIMIT = 16_384;

/** Strict, so that nothing else of the user can slip into what recruiters see. */
export const AvailabilityProfileRequestSchema = z.strictObject({
  profile: PublicAvailabilityProfileSchema,
});

/**
 * The server deletes a profile that was not uploaded for so long: whoever has lost the phone could
 * never end the sharing otherwise. The app uploads a shared profile every day, also one that is gone.
 */
export const PROFILE_LIFETIME_DAYS = 14;

export function endOfPublishedCopy(publishedAt: Timestamp): Timestamp {
  return toTimestamp(new Date(Date.parse(publishedAt) + PROFILE_LIFETIME_DAYS * DAY_MS));
}

export const AvailabilityProfileResponseSchema = z.object({
  profile: PublicAvailabilityProfileSchema,
  updatedAt: TimestampSchema,
});
