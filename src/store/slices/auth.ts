import type { Session } from '@/domain/records/session';
import type { CreateSlice } from '../slice';

export type AuthSlice = {
  /** Null when signed out; someone without an account has a local one. */
  session: Session | null;
  setSession(session: Session | null): void;
};

export const createAuthSlice: CreateSlice<AuthSlice> = (set) => ({
  session: null,
  setSession: (session) => set({ session }),
});
