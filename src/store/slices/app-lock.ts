import type { AppLockTimeout } from '@/domain';
import type { CreateSlice } from './slice';

export type AppLockSlice = {
  appLockEnabled: boolean;
  appLockTimeout: AppLockTimeout;
};

export const createAppLockSlice: CreateSlice<AppLockSlice> = () => ({
  appLockEnabled: false,
  appLockTimeout: '1m',
});
