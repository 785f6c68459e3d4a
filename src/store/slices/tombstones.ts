import type { DeletedRecords } from '@/domain';
import type { CreateSlice } from './slice';

export type TombstonesSlice = {
  deletedRecords: DeletedRecords;
};

/** What was removed, so that a merge with an older copy doesn't bring it back. */
export const createTombstonesSlice: CreateSlice<TombstonesSlice> = () => ({ deletedRecords: {} });
