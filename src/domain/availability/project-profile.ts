import { credentialStatus } from '../credentials/credential-expiry';
import { isUnissuedLicense } from '../credentials/credential-title';
import type { UsState } from '../places/us-states';
import {
  SHIFT_LENGTHS,
  SHIFT_TIMES,
  type AvailabilityProfileFields,
} from '../records/availability-profile';
import type { Credential } from '../records/credential';
import type { BookingContext } from '../shifts/booking-conflicts';
import { compareText } from '../text/compare-text';
import type { DateKey } from '../values/date-key';
import { openWeeks } from './open-days';
import type { PublicAvailabilityProfile, PublicLicense } from './public-profile';

export type ProfileSources = {
  readonly credentials: readonly Credential[];
  readonly homeState?: UsState;
  /** Pass the same object until one of its parts changes. */
  readonly booking: BookingContext;
  readonly today: DateKey;
};

/** One license for each state: of those that the user holds, the one that lasts longest. */
export function publicLicenses(
  credentials: readonly Credential[],
  today: DateKey,
): PublicLicense[] {
  const expiries = new Map<UsState, DateKey | undefined>();
  for (const credential of credentials) {
    const { type, state, expiresOn } = credential;
    if (type !== 'state_license' || !state || isUnissuedLicense(credential)) continue;
    if (credentialStatus(credential, today) === 'expired') continue;
    const kept = expiries.get(state);
    const lastsLonger = kept !== undefined && (expiresOn === undefined || expiresOn > kept);
    if (!expiries.has(state) || lastsLonger) expiries.set(state, expiresOn);
  }
  return [...expiries]
    .sort(([a], [b]) => compareText(a, b))
    .map(([state, expiresOn]) => ({
      state,
      ...(expiresOn && { expiresMonth: expiresOn.slice(0, 7) }),
    }));
}

/**
 * What recruiters see. It is made field by field, as a stored profile may hold more than this
 * version knows, and always in the same order: whether it has changed is told by its text.
 */
export function publicAvailabilityProfile(
  profile: AvailabilityProfileFields,
  { credentials, homeState, booking, today }: ProfileSources,
): PublicAvailabilityProfile {
  const { specialty, boardStatus, minRate, travelRange } = profile;
  const states = new Set(profile.willingStates.filter((state) => state !== homeState));
  return {
    specialty,
    boardStatus,
    licenses: publicLicenses(credentials, today),
    openWeeks: openWeeks(profile.openRanges, booking, today),
    shiftTimes: SHIFT_TIMES.filter((time) => profile.shiftTimes.includes(time)),
    shiftLengths: SHIFT_LENGTHS.filter((length) => profile.shiftLengths.includes(length)),
    ...(minRate && { minRate: { cents: minRate.cents, unit: minRate.unit } }),
    ...(homeState && { homeState }),
    travelRange,
    willingStates: [...states].sort(compareText),
  };
}
