/*
 * Translates between the stored profile and the flat fields of its form. The defaults split the
 * optional rate into an amount and a unit; the form schema and answersOf join them again, for a
 * whole form and for single changes. The review helpers use profile field names, so paths in the
 * form are mapped back to those first.
 */
import { z } from 'zod';
import { parseUsState } from '@/domain/places/locations';
import {
  AvailabilityProfileFieldsSchema,
  BoardStatusSchema,
  ContactPreferenceSchema,
  DEFAULT_AVAILABILITY_PROFILE,
  MAX_OPEN_RANGES,
  MinRateUnitSchema,
  OpenRangeSchema,
  PREFILLED_PROFILE_FIELDS,
  ShiftLengthSchema,
  ShiftTimeSchema,
  SpecialtySchema,
  TravelRangeSchema,
  type AvailabilityProfileFields,
  type PrefilledProfileField,
} from '@/domain/records/availability-profile';
import { CentsSchema } from '@/domain/values/cents';
import type { ReviewEntries } from '@/ui/forms/review-flags';

/**
 * An unknown entry adds nothing, so a shorter result means that one failed: TX and Tex give one
 * state for two entries. Duplicates are dropped only after that count, or tx with Texas would be
 * refused.
 */
const willingStates = z.array(z.string()).transform((entries, context) => {
  const states = entries.flatMap((entry) => parseUsState(entry) ?? []);
  if (states.length === entries.length) return [...new Set(states)];
  context.addIssue({ code: 'custom', message: 'Use two-letter US state codes, e.g. TX.' });
  return z.NEVER;
});

/** Each answer can be saved by itself. */
export const profileFieldsSchema = z.object({
  specialty: SpecialtySchema,
  boardStatus: BoardStatusSchema,
  openRanges: z
    .array(OpenRangeSchema)
    .max(MAX_OPEN_RANGES, `Keep it to ${MAX_OPEN_RANGES} date ranges.`),
  shiftTimes: z.array(ShiftTimeSchema),
  shiftLengths: z.array(ShiftLengthSchema),
  minRateCents: CentsSchema.positive('Enter a minimum rate above $0, or leave it blank.')
    .max(10_000_000, 'Enter a minimum rate of up to $100,000, or leave it blank.')
    .nullable(),
  minRateUnit: MinRateUnitSchema,
  travelRange: TravelRangeSchema,
  willingStates,
  contactPreference: ContactPreferenceSchema,
});
/**
 * What the fields hold while the user edits, before parsing: states may still be lower case or
 * full names.
 */
export type ProfileForm = z.input<typeof profileFieldsSchema>;
export type ProfileFields = z.output<typeof profileFieldsSchema>;

/**
 * Joins the rate before the profile's own schema checks the result. A null amount leaves the key
 * out, and its unit is dropped with it.
 */
export const availabilityProfileFormSchema = profileFieldsSchema
  .transform(
    ({
      minRateCents,
      minRateUnit,
      ...answers
    }): z.input<typeof AvailabilityProfileFieldsSchema> => ({
      ...answers,
      ...(minRateCents !== null && { minRate: { cents: minRateCents, unit: minRateUnit } }),
    }),
  )
  .pipe(AvailabilityProfileFieldsSchema);

export function availabilityProfileFormDefaults(profile: AvailabilityProfileFields): ProfileForm {
  const { specialty, boardStatus, openRanges, shiftTimes, shiftLengths, minRate } = profile;
  return {
    specialty,
    boardStatus,
    openRanges,
    shiftTimes,
    shiftLengths,
    minRateCents: minRate?.cents ?? null,
    minRateUnit: minRate?.unit ?? 'hour',
    travelRange: profile.travelRange,
    willingStates: profile.willingStates,
    // Stored profiles are taken as they are, and may lack it.
    contactPreference: profile.contactPreference ?? DEFAULT_AVAILABILITY_PROFILE.contactPreference,
  };
}

/** Some fields of the form as the profile keeps them. The rate takes two. */
export function answersOf(
  changes: Partial<ProfileFields>,
  shown: ProfileForm,
): Partial<AvailabilityProfileFields> {
  const { minRateCents, minRateUnit, ...answers } = changes;
  // Without this, saving an unrelated answer would write the rate as well.
  if (minRateCents === undefined && minRateUnit === undefined) return answers;
  // Undefined means unchanged and null means cleared, so a ?? here would bring back the amount
  // that the user just removed.
  const cents = minRateCents === undefined ? shown.minRateCents : minRateCents;
  const unit = minRateUnit ?? shown.minRateUnit;
  // A cleared rate keeps its key with the value undefined, which sets it apart from a change that
  // leaves the rate alone.
  return { ...answers, minRate: cents === null ? undefined : { cents, unit } };
}

export function availabilityProfileReview(fields: readonly PrefilledProfileField[]): ReviewEntries {
  return Object.fromEntries(fields.map((field) => [field, { mustConfirm: true }]));
}

/** The suggested answer that a field of the form belongs to. */
export function prefilledFieldOfPath(path: string): PrefilledProfileField | undefined {
  // The path openRanges.3.to belongs to openRanges. A field that is not among the prefilled ones,
  // such as travelRange, gives undefined.
  const [name] = path.split('.');
  if (name === 'minRateCents' || name === 'minRateUnit') return 'minRate';
  return PREFILLED_PROFILE_FIELDS.find((field) => field === name);
}
