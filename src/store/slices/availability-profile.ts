import { stampProfile } from '@/domain/backup/profile-stamp';
import {
  DEFAULT_AVAILABILITY_PROFILE,
  type AvailabilityProfile,
} from '@/domain/records/availability-profile';
import { editStampNow } from '../edits/settings';
import type { CreateSlice } from '../slice';

export type AvailabilityProfileSlice = {
  availabilityProfile: AvailabilityProfile;
  setAvailabilityProfile(profile: Partial<AvailabilityProfile>): void;
  /** Notes that the server no longer holds a copy. */
  markProfileUnpublished(): void;
};

export const createAvailabilityProfileSlice: CreateSlice<AvailabilityProfileSlice> = (set) => ({
  availabilityProfile: DEFAULT_AVAILABILITY_PROFILE,

  setAvailabilityProfile: (profile) =>
    set((state) => {
      const { availabilityProfile: before } = state;
      const after = { ...before, ...profile };
      return { availabilityProfile: stampProfile(before, after, editStampNow(state)) };
    }),

  markProfileUnpublished: () =>
    set(({ availabilityProfile }) => {
      const { publishedAt: _published, deletePending: _pending, ...profile } = availabilityProfile;
      return { availabilityProfile: profile };
    }),
});
