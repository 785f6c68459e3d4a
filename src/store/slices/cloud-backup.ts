/*
 * Keeps the user's cloud backup settings, beginning with the defaults. A change is spread over the
 * current settings, so fields that the caller leaves out stay as they were.
 */
import {
  DEFAULT_CLOUD_BACKUP_SETTINGS,
  type CloudBackupSettings,
} from '@/domain/records/cloud-backup-settings';
import type { CreateSlice } from '../slice';

export type CloudBackupSlice = {
  cloudBackup: CloudBackupSettings;
  setCloudBackup(settings: Partial<CloudBackupSettings>): void;
};

export const createCloudBackupSlice: CreateSlice<CloudBackupSlice> = (set) => ({
  cloudBackup: DEFAULT_CLOUD_BACKUP_SETTINGS,
  setCloudBackup: (settings) =>
    set(({ cloudBackup }) => ({ cloudBackup: { ...cloudBackup, ...settings } })),
});
