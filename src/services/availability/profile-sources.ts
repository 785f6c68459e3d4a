/*
 * Gathers from a store state what the public profile depends on, and projects the profile from it.
 * The state is passed in, so the caller decides which snapshot is read, and `today` can be fixed.
 */
import {
  publicAvailabilityProfile,
  type ProfileSources,
} from '@/domain/availability/project-profile';
import type { PublicAvailabilityProfile } from '@/domain/availability/public-profile';
import { toDateKey } from '@/domain/dates/local-dates';
import type { AvailabilityProfileFields } from '@/domain/records/availability-profile';
import type { BookingContext } from '@/domain/shifts/booking-conflicts';
import { outboundShifts } from '@/domain/shifts/confirmation';
import { clock } from '@/platform/clock';
import { selector } from '@/store/selector';
import type { StoreState } from '@/store/state';

/** What recruiters see follows from these, beside the profile itself. */
export const SOURCE_KEYS = [
  'credentials',
  'taxHome',
  'shifts',
  'timeOff',
  'assignments',
  'hospitals',
] as const satisfies readonly (keyof StoreState)[];

type SourceState = Pick<StoreState, (typeof SOURCE_KEYS)[number]>;

/**
 * A key read here must stand in `SOURCE_KEYS` as well. The cast in `profileSources` hides a
 * missing one from the type check, and `watchProfileSources` would then not notice when those
 * records change.
 */
const selectBooking = selector(
  ['shifts', 'timeOff', 'assignments', 'hospitals'],
  ({ shifts, ...rest }): BookingContext => ({
    ...rest,
    shifts: outboundShifts(shifts),
    travelBufferHours: 0,
  }),
);

export function profileSources(state: SourceState, today = toDateKey(clock.now())): ProfileSources {
  return {
    credentials: state.credentials,
    homeState: state.taxHome?.state,
    booking: selectBooking(state as StoreState),
    today,
  };
}

export function publicProfileOf(
  profile: AvailabilityProfileFields,
  state: SourceState,
  today?: string,
): PublicAvailabilityProfile {
  return publicAvailabilityProfile(profile, profileSources(state, today));
}
