import { z } from 'zod';
import { UsStateSchema } from '../places/us-states';
import { CentsSchema } from '../values/cents';
import { DateKeySchema } from '../values/date-key';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';

export const PROFILE_VISIBILITIES = ['off', 'anonymous'] as const;
export const ProfileVisibilitySchema = z.enum(PROFILE_VISIBILITIES);
export type ProfileVisibility = z.infer<typeof ProfileVisibilitySchema>;

export const SPECIALTIES = [
  'emergency_medicine',
  'pediatric_emergency_medicine',
  'urgent_care',
] as const;
export const SpecialtySchema = z.enum(SPECIALTIES);
export type Specialty = z.infer<typeof SpecialtySchema>;

export const BOARD_STATUSES = ['certified', 'eligible', 'not_boarded'] as const;
export const BoardStatusSchema = z.enum(BOARD_STATUSES);
export type BoardStatus = z.infer<typeof BoardStatusSchema>;

export const SHIFT_TIMES = ['days', 'swing', 'nights'] as const;
export const ShiftTimeSchema = z.enum(SHIFT_TIMES);
export type ShiftTime = z.infer<typeof ShiftTimeSchema>;

export const SHIFT_LENGTHS = ['8h', '10h', '12h', '24h'] as const;
export const ShiftLengthSchema = z.enum(SHIFT_LENGTHS);
export type ShiftLength = z.infer<typeof ShiftLengthSchema>;

export const MIN_RATE_UNITS = ['hour', 'shift'] as const;
export const MinRateUnitSchema = z.enum(MIN_RATE_UNITS);
export type MinRateUnit = z.infer<typeof MinRateUnitSchema>;

export const TRAVEL_RANGES = ['within_100', 'within_250', 'within_500', 'anywhere'] as const;
export const TravelRangeSchema = z.enum(TRAVEL_RANGES);
export type TravelRange = z.infer<typeof TravelRangeSchema>;

export const CONTACT_PREFERENCES = ['in_app'] as const;
export const ContactPreferenceSchema = z.enum(CONTACT_PREFERENCES);
export type ContactPreference = z.infer<typeof ContactPreferenceSchema>;

/** The answers that a first profile takes from the user's records. */
export const PREFILLED_PROFILE_FIELDS = [
  'boardStatus',
  'openRanges',
  'minRate',
  'willingStates',
] as const;
export const PrefilledProfileFieldSchema = z.enum(PREFILLED_PROFILE_FIELDS);
export type PrefilledProfileField = z.infer<typeof PrefilledProfileFieldSchema>;

export const MAX_OPEN_RANGES = 24;

/** Days on which the user is open to work, the first and the last included. */
export const OpenRangeSchema = z
  .object({ from: DateKeySchema, to: DateKeySchema })
  .refine(({ from, to }) => to >= from, {
    path: ['to'],
    error: 'The last open day must be on or after the first.',
  });
export type OpenRange = z.infer<typeof OpenRangeSchema>;

/** The least pay for which the user wants to hear of an offer. */
export const MinRateSchema = storedObject({
  cents: CentsSchema.positive().max(10_000_000),
  unit: MinRateUnitSchema,
});
export type MinRate = z.infer<typeof MinRateSchema>;

/** What the user answers about the work they want. */
export const AvailabilityProfileFieldsSchema = storedObject({
  specialty: SpecialtySchema,
  boardStatus: BoardStatusSchema,
  openRanges: z.array(OpenRangeSchema).max(MAX_OPEN_RANGES),
  /** Empty when the user is flexible. */
  shiftTimes: z.array(ShiftTimeSchema),
  /** Empty when the user is flexible. */
  shiftLengths: z.array(ShiftLengthSchema),
  /** Absent when every offer is welcome. */
  minRate: MinRateSchema.optional(),
  travelRange: TravelRangeSchema,
  /** States beyond the travel range. */
  willingStates: z.array(UsStateSchema).max(60),
  contactPreference: ContactPreferenceSchema.default('in_app'),
});
export type AvailabilityProfileFields = z.infer<typeof AvailabilityProfileFieldsSchema>;

/** The answers, and what this phone knows of the copy that recruiters see. */
export const AvailabilityProfileSchema = AvailabilityProfileFieldsSchema.extend({
  visibility: ProfileVisibilitySchema,
  /** Absent until the user saves the profile for the first time. */
  editedAt: TimestampSchema.optional(),
  publishedAt: TimestampSchema.optional(),
  /** The server still holds a copy that must go. */
  deletePending: z.boolean().optional(),
  /** Until then, the server may show a copy of an account that it has lost: nobody can withdraw it. */
  lostCopyUntil: TimestampSchema.optional(),
  /** Answers from another phone have ended the sharing here, until the user decides anew. */
  endedElsewhere: z.boolean().optional(),
  /** The prefilled answers that the user has not looked at yet. */
  unreviewed: z.array(PrefilledProfileFieldSchema).optional(),
});
export type AvailabilityProfile = z.infer<typeof AvailabilityProfileSchema>;

export const DEFAULT_AVAILABILITY_PROFILE: AvailabilityProfile = {
  visibility: 'off',
  specialty: 'emergency_medicine',
  boardStatus: 'eligible',
  openRanges: [],
  shiftTimes: [],
  shiftLengths: [],
  travelRange: 'within_250',
  willingStates: [],
  contactPreference: 'in_app',
};
