import type { PersistedStateIssue } from '@/domain/storage/quarantine';
import type { CreateSlice } from '../slice';

export type RehydrationSlice = {
  /** Stored values that could not be read, kept for the user. */
  quarantinedRecords: PersistedStateIssue[];
};

export const createRehydrationSlice: CreateSlice<RehydrationSlice> = () => ({
  quarantinedRecords: [],
});
