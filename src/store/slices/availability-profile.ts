/*
 * Keeps the availability profile along with what is known of its copy on the server. Edits go
 * through `stampProfile`, which gets the profile before and after; the two marks write theirs
 * without a stamp.
 */
import { stampProfile } from '@/domain/merging/profile-stamp';
import {
  DEFAULT_AVAILABILITY_PROFILE,
  type AvailabilityProfile,
} from '@/domain/records/availability-profile';
import { endOfPublishedCopy } from '@/domain/server/published-profile';
import { editStampNow } from '../edits/settings';
import type { CreateSlice } from '../slice';

export type AvailabilityProfileSlice = {
  availabilityProfile: AvailabilityProfile;
  setAvailabilityProfile(profile: Partial<AvailabilityProfile>): void;
  /** Notes that the server no longer holds a copy. */
  markProfileUnpublished(): void;
  /** Notes that the server has lost the account, under which it may still show a copy. */
  markProfileLost(): void;
};

export const createAvailabilityProfileSlice: CreateSlice<AvailabilityProfileSlice> = (set) => ({
  availabilityProfile: DEFAULT_AVAILABILITY_PROFILE,

  setAvailabilityProfile: (profile) =>
    set((state) => {
      const { availabilityProfile: before } = state;
      // Keys that the caller leaves out keep their values.
      const after = { ...before, ...profile };
      return { availabilityProfile: stampProfile(before, after, editStampNow(state)) };
    }),

  markProfileUnpublished: () =>
    set(({ availabilityProfile }) => {
      // The three keys are taken out altogether, so nothing about a published copy remains in the
      // profile.
      const {
        publishedAt: _published,
        deletePending: _pending,
        lostCopyUntil: _lost,
        ...profile
      } = availabilityProfile;
      return { availabilityProfile: profile };
    }),

  markProfileLost: () =>
    set(({ availabilityProfile }) => {
      const { publishedAt, ...profile } = availabilityProfile;
      // Without a time of publishing there is no end to work out. As `publishedAt` is dropped
      // below, a second call changes nothing and `lostCopyUntil` stays.
      if (publishedAt === undefined) return {};
      const lostCopyUntil = endOfPublishedCopy(publishedAt);
      return { availabilityProfile: { ...profile, lostCopyUntil } };
    }),
});
