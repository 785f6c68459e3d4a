import {
  DEFAULT_CLOUD_BACKUP_SETTINGS,
  type CloudBackupSettings,
} from '@/domain/records/cloud-backup-settings';
import type { SettingStamps } from '@/domain/records/setting-stamps';
import type { PersistedStateIssue } from '@/domain/storage/quarantine';
import type { SnapshotRecord } from '@/domain/values/snapshot';
import type { CreateSlice } from '../slice';

/** What keeps the copies of the data in step: on other phones, in backups, in files. */
export type BackupSlice = {
  cloudBackup: CloudBackupSettings;
  /** When the user last edited each setting that phones share. */
  settingStamps: SettingStamps;
  /** What was removed, so that a merge with an older copy doesn't bring it back. */
  deletedRecords: { [collection: string]: SnapshotRecord[] };
  /** Photos that the user deleted from this phone: syncs fetch them no more. */
  deletedPhotoKeys: string[];
  /** Stored values that could not be read, kept for the user. */
  quarantinedRecords: PersistedStateIssue[];
  setCloudBackup(settings: Partial<CloudBackupSettings>): void;
  setDeletedPhotoKeys(keys: readonly string[]): void;
};

export const createBackupSlice: CreateSlice<BackupSlice> = (set) => ({
  cloudBackup: DEFAULT_CLOUD_BACKUP_SETTINGS,
  settingStamps: {},
  deletedRecords: {},
  deletedPhotoKeys: [],
  quarantinedRecords: [],

  setCloudBackup: (settings) =>
    set(({ cloudBackup }) => ({ cloudBackup: { ...cloudBackup, ...settings } })),

  setDeletedPhotoKeys: (keys) => set({ deletedPhotoKeys: [...keys] }),
});
