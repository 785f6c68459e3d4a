import type { SnapshotRecord } from '@/domain/storage/snapshot';
import type { CreateSlice } from '../slice';

export type TombstonesSlice = {
  /** What was removed, so that a merge with an older copy doesn't bring it back. */
  deletedRecords: { [collection: string]: SnapshotRecord[] };
};

export const createTombstonesSlice: CreateSlice<TombstonesSlice> = () => ({ deletedRecords: {} });
