import { z } from 'zod';
import { UsStateSchema } from '../places/us-states';
import {
  BoardStatusSchema,
  MinRateSchema,
  SHIFT_LENGTHS,
  SHIFT_TIMES,
  ShiftLengthSchema,
  ShiftTimeSchema,
  SpecialtySchema,
  TravelRangeSchema,
} from '../records/availability-profile';
import { DateKeySchema } from '../values/date-key';

/** Recruiters see open weeks for this long, counted from the current one. */
export const PUBLIC_HORIZON_WEEKS = 26;

export const PublicLicenseSchema = z.strictObject({
  state: UsStateSchema,
  /** Absent when the license doesn't expire. */
  expiresMonth: z
    .string()
    .regex(/^\d{4}-(0[1-9]|1[0-2])$/, 'must be YYYY-MM')
    .optional(),
});
export type PublicLicense = z.infer<typeof PublicLicenseSchema>;

const MondaySchema = DateKeySchema.refine(
  (day) => new Date(`${day}T00:00:00Z`).getUTCDay() === 1,
  'must be a Monday',
);

/** Whole weeks, named by their Mondays; the last one belongs to them. */
export const OpenWeeksSchema = z
  .object({ fromWeek: MondaySchema, toWeek: MondaySchema })
  .refine(({ fromWeek, toWeek }) => toWeek >= fromWeek, {
    path: ['toWeek'],
    error: 'must be on or after fromWeek',
  });
export type OpenWeeks = z.infer<typeof OpenWeeksSchema>;

/**
 * What recruiters see of an availability profile. Strict, so that no name, city or exact date of
 * the user can reach them by mistake.
 */
export const PublicAvailabilityProfileSchema = z.strictObject({
  specialty: SpecialtySchema,
  boardStatus: BoardStatusSchema,
  licenses: z.array(PublicLicenseSchema).max(60),
  openWeeks: z.array(OpenWeeksSchema).max(PUBLIC_HORIZON_WEEKS),
  shiftTimes: z.array(ShiftTimeSchema).max(SHIFT_TIMES.length),
  shiftLengths: z.array(ShiftLengthSchema).max(SHIFT_LENGTHS.length),
  minRate: MinRateSchema.strict().optional(),
  homeState: UsStateSchema.optional(),
  travelRange: TravelRangeSchema,
  willingStates: z.array(UsStateSchema).max(60),
});
export type PublicAvailabilityProfile = z.infer<typeof PublicAvailabilityProfileSchema>;
