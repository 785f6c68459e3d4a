import type { CmeActivity } from '@/domain';
import type { CreateSlice } from './slice';

export type CmeSlice = {
  cmeActivities: CmeActivity[];
};

export const createCmeSlice: CreateSlice<CmeSlice> = () => ({ cmeActivities: [] });
