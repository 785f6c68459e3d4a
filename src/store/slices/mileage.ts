import type { Trip } from '@/domain';
import type { CreateSlice } from './slice';

export type MileageSlice = {
  trips: Trip[];
};

export const createMileageSlice: CreateSlice<MileageSlice> = () => ({ trips: [] });
