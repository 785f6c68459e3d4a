import { DEFAULT_AVAILABILITY_PROFILE, type AvailabilityProfile } from '@/domain';
import type { CreateSlice } from './slice';

export type AvailabilityProfileSlice = {
  availabilityProfile: AvailabilityProfile;
};

export const createAvailabilityProfileSlice: CreateSlice<AvailabilityProfileSlice> = () => ({
  availabilityProfile: DEFAULT_AVAILABILITY_PROFILE,
});
