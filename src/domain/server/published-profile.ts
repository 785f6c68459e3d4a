import { z } from 'zod';
import { PublicAvailabilityProfileSchema } from '../availability/public-profile';
import { TimestampSchema } from '../values/timestamp';

/** The largest request that the server takes, in bytes. */
export const AVAILABILITY_PROFILE_BODY_LIMIT = 16_384;

/** Strict, so that nothing else of the user can slip into what recruiters see. */
export const AvailabilityProfileRequestSchema = z.strictObject({
  profile: PublicAvailabilityProfileSchema,
});

export const AvailabilityProfileResponseSchema = z.object({
  profile: PublicAvailabilityProfileSchema,
  updatedAt: TimestampSchema,
});
