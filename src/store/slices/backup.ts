import {
  DEFAULT_CLOUD_BACKUP_SETTINGS,
  type CloudBackupSettings,
} from '@/domain/records/cloud-backup-settings';
import type { SettingStamps } from '@/domain/records/setting-stamps';
import type { PersistedStateIssue } from '@/domain/storage/quarantine';
import type { SnapshotRecord } from '@/domain/values/snapshot';
import type { CreateSlice } from '../slice';

// What keeps the copies of the data in step: on other phones, in backups, in files.

export type CloudBackupSlice = {
  cloudBackup: CloudBackupSettings;
  setCloudBackup(settings: Partial<CloudBackupSettings>): void;
};

export const createCloudBackupSlice: CreateSlice<CloudBackupSlice> = (set) => ({
  cloudBackup: DEFAULT_CLOUD_BACKUP_SETTINGS,

  setCloudBackup: (settings) =>
    set(({ cloudBackup }) => ({ cloudBackup: { ...cloudBackup, ...settings } })),
});

export type SettingStampsSlice = {
  /** When the user last edited each setting that phones share. */
  settingStamps: SettingStamps;
};

export const createSettingStampsSlice: CreateSlice<SettingStampsSlice> = () => ({
  settingStamps: {},
});

export type TombstonesSlice = {
  /** What was removed, so that a merge with an older copy doesn't bring it back. */
  deletedRecords: { [collection: string]: SnapshotRecord[] };
  /** Photos that the user deleted from this phone: syncs fetch them no more. */
  deletedPhotoKeys: string[];
  setDeletedPhotoKeys(keys: readonly string[]): void;
};

export const createTombstonesSlice: CreateSlice<TombstonesSlice> = (set) => ({
  deletedRecords: {},
  deletedPhotoKeys: [],

  setDeletedPhotoKeys: (keys) => set({ deletedPhotoKeys: [...keys] }),
});

export type RehydrationSlice = {
  /** Stored values that could not be read, kept for the user. */
  quarantinedRecords: PersistedStateIssue[];
};

export const createRehydrationSlice: CreateSlice<RehydrationSlice> = () => ({
  quarantinedRecords: [],
});
