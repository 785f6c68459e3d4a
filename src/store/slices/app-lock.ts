import type { AppLockTimeout } from '@/domain/records/app-lock-timeout';
import type { CreateSlice } from '../slice';

export type AppLockSlice = {
  /** The app asks for the phone's unlock when the user comes back to it. */
  appLockEnabled: boolean;
  appLockTimeout: AppLockTimeout;
  setAppLockEnabled(enabled: boolean): void;
  setAppLockTimeout(timeout: AppLockTimeout): void;
};

export const createAppLockSlice: CreateSlice<AppLockSlice> = (set) => ({
  appLockEnabled: false,
  appLockTimeout: '1m',
  setAppLockEnabled: (appLockEnabled) => set({ appLockEnabled }),
  setAppLockTimeout: (appLockTimeout) => set({ appLockTimeout }),
});
