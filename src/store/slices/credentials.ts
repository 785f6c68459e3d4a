import type { Credential } from '@/domain';
import type { CreateSlice } from './slice';

export type CredentialsSlice = {
  credentials: Credential[];
};

export const createCredentialsSlice: CreateSlice<CredentialsSlice> = () => ({ credentials: [] });
