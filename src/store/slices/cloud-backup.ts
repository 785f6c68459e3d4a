import { DEFAULT_CLOUD_BACKUP_SETTINGS, type CloudBackupSettings } from '@/domain';
import type { CreateSlice } from './slice';

export type CloudBackupSlice = {
  cloudBackup: CloudBackupSettings;
};

export const createCloudBackupSlice: CreateSlice<CloudBackupSlice> = () => ({
  cloudBackup: DEFAULT_CLOUD_BACKUP_SETTINGS,
});
