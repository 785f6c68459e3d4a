import type { SettingStamps } from '@/domain';
import type { CreateSlice } from './slice';

export type SettingStampsSlice = {
  settingStamps: SettingStamps;
};

/** When the user last edited each setting that phones share. */
export const createSettingStampsSlice: CreateSlice<SettingStampsSlice> = () => ({
  settingStamps: {},
});
