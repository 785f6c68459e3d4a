import type { SettingStamps } from '@/domain/records/setting-stamps';
import type { CreateSlice } from '../slice';

export type SettingStampsSlice = {
  /** When the user last edited each setting that phones share. */
  settingStamps: SettingStamps;
};

export const createSettingStampsSlice: CreateSlice<SettingStampsSlice> = () => ({
  settingStamps: {},
});
