import { z } from 'zod';
import { BACKUP_MAX_PHOTOS, BackupPhotoSchema } from '../backup/backup-photos';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';

/** When records were deleted, by collection and identity, so that other phones delete them too. */
export const SyncDeletionsSchema = z.record(z.string(), z.record(z.string(), TimestampSchema));
export type SyncDeletions = z.infer<typeof SyncDeletionsSchema>;

/** A run of failed backups. */
export const BackupFailureStreakSchema = storedObject({
  since: TimestampSchema,
  /** The user was told of this run. */
  notified: z.boolean(),
});
export type BackupFailureStreak = z.infer<typeof BackupFailureStreakSchema>;

/** What a newer version of the app wrote and this one can't read: carried along until one can. */
export const BackupPassthroughSchema = storedObject({
  /** Settings and collections that this version doesn't know. */
  keys: z.record(z.string(), z.unknown()),
  /** The edit stamps of those keys. */
  stamps: z.record(z.string(), z.unknown()),
  /** Entries of known collections that don't fit their schema. */
  records: z.record(z.string(), z.array(z.unknown())),
  /** The vault's copies of the photos that all this refers to. */
  photos: z.array(BackupPhotoSchema).max(BACKUP_MAX_PHOTOS).optional(),
});
export type BackupPassthrough = z.infer<typeof BackupPassthroughSchema>;

/** How this phone backs up, and how far it has come. It stays on this phone. */
export const CloudBackupSettingsSchema = storedObject({
  enabled: z.boolean(),
  lastBackupAt: TimestampSchema.nullable(),
  lastBackupSizeBytes: z.int().nullable(),
  includePhotos: z.boolean().optional(),
  /** The user has chosen that on this phone, which otherwise does as the others do. */
  photosChosen: z.boolean().optional(),
  /** How many photos could not be uploaded the last time, although there was room for them. */
  failedPhotos: z.int().positive().optional(),
  /** Merge the backups of the user's other phones. */
  autoSync: z.boolean().optional(),
  /** Backups that were merged or made here, oldest first. */
  syncedBackupIds: z.array(z.string()).max(64).optional(),
  lastSyncFingerprint: z.string().optional(),
  lastSyncAt: TimestampSchema.nullish(),
  lastBackgroundSyncAt: TimestampSchema.nullish(),
  syncDeletions: SyncDeletionsSchema.optional(),
  /** Another phone changed the recovery code, so that this one's vault is no longer in use. */
  codeChanged: z.boolean().optional(),
  /** The highest backup format in the vault that is too new for this version. */
  newerFormatSeen: z.int().nullish(),
  failureStreak: BackupFailureStreakSchema.nullish(),
  passthrough: BackupPassthroughSchema.optional(),
});
export type CloudBackupSettings = z.infer<typeof CloudBackupSettingsSchema>;

export const DEFAULT_CLOUD_BACKUP_SETTINGS: CloudBackupSettings = {
  enabled: false,
  lastBackupAt: null,
  lastBackupSizeBytes: null,
  includePhotos: false,
  autoSync: false,
};
