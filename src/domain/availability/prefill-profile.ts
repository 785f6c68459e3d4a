import { credentialStatus } from '../credentials/credential-expiry';
import { hospitalState } from '../places/hospital-state';
import type { Assignment } from '../records/assignment';
import {
  DEFAULT_AVAILABILITY_PROFILE,
  PREFILLED_PROFILE_FIELDS,
  type AvailabilityProfile,
  type AvailabilityProfileFields,
  type MinRate,
  type PrefilledProfileField,
} from '../records/availability-profile';
import type { Hospital } from '../records/hospital';
import { compareText } from '../text/compare-text';
import { findById } from '../values/find-by-id';
import { suggestOpenRanges } from './open-days';
import type { ProfileSources } from './project-profile';

type Records = Omit<ProfileSources, 'homeState'> & {
  readonly assignments: readonly Assignment[];
  readonly hospitals: readonly Hospital[];
};

/** The middle one of the rates that the user has worked for; of two middle ones the lower. */
export function usualRate(assignments: readonly Assignment[]): MinRate | undefined {
  const ratesPer = (unit: MinRate['unit']) =>
    assignments
      .flatMap(({ pay }) => (pay?.unit === unit && pay.rateCents > 0 ? [pay.rateCents] : []))
      .sort((a, b) => a - b);
  const [hourly, perShift] = [ratesPer('hour'), ratesPer('shift')];
  const unit = perShift.length > hourly.length ? 'shift' : 'hour';
  const rates = unit === 'shift' ? perShift : hourly;
  const cents = rates[Math.floor((rates.length - 1) / 2)];
  return cents === undefined ? undefined : { cents, unit };
}

/** The first profile of a user, as far as their records tell it. */
export function prefillAvailabilityProfile(records: Records): AvailabilityProfile {
  const { credentials, assignments, hospitals, booking, today } = records;
  const isCertified = credentials.some(
    (credential) =>
      credential.type === 'board_cert' && credentialStatus(credential, today) !== 'expired',
  );
  const states = assignments.flatMap(
    ({ hospitalId }) => hospitalState(findById(hospitals, hospitalId)) ?? [],
  );
  const minRate = usualRate(assignments);
  return {
    ...DEFAULT_AVAILABILITY_PROFILE,
    ...(isCertified && { boardStatus: 'certified' }),
    openRanges: suggestOpenRanges(booking, today),
    willingStates: [...new Set(states)].sort(compareText),
    ...(minRate && { minRate }),
  };
}

const IS_PREFILLED: Readonly<
  Record<PrefilledProfileField, (profile: AvailabilityProfileFields) => boolean>
> = {
  boardStatus: ({ boardStatus }) => boardStatus !== DEFAULT_AVAILABILITY_PROFILE.boardStatus,
  openRanges: ({ openRanges }) => openRanges.length > 0,
  minRate: ({ minRate }) => minRate !== undefined,
  willingStates: ({ willingStates }) => willingStates.length > 0,
};

/** The answers that hold a suggestion for the user to confirm. */
export function prefilledFieldsOf(profile: AvailabilityProfileFields): PrefilledProfileField[] {
  return PREFILLED_PROFILE_FIELDS.filter((field) => IS_PREFILLED[field](profile));
}

/** The answers that the user has yet to look at: at first, all that can be suggested. */
export function unreviewedFields({
  editedAt,
  unreviewed = [],
}: AvailabilityProfile): readonly PrefilledProfileField[] {
  return editedAt === undefined ? PREFILLED_PROFILE_FIELDS : unreviewed;
}

/**
 * The profile as the user finds it: what they have not looked at yet is suggested anew, as their
 * records have moved on since it was stored.
 */
export function withSuggestions(
  stored: AvailabilityProfile,
  suggested: AvailabilityProfile,
): AvailabilityProfile {
  const fresh = unreviewedFields(stored).map((field) => [field, suggested[field]]);
  return { ...stored, ...Object.fromEntries(fresh) };
}

/**
 * What to store when the user changes or confirms some answers. The first time, that is everything
 * they saw.
 */
export function profileEdit(
  stored: AvailabilityProfile,
  suggested: AvailabilityProfile,
  edit: Partial<AvailabilityProfileFields>,
): Partial<AvailabilityProfile> {
  return {
    ...(stored.editedAt === undefined && withSuggestions(stored, suggested)),
    ...edit,
    unreviewed: unreviewedFields(stored).filter((field) => !(field in edit)),
  };
}
