import { z } from 'zod';
import { storedObject } from '../values/stored-object';

/** The most photos that one backup can list. */
export const BACKUP_MAX_PHOTOS = 20_000;

/** The largest sealed photo. */
export const BACKUP_BLOB_MAX_BYTES = 8 * 1024 * 1024;

/** Part of every photo's name and seal in the vault: with another text, none would open any more. */
export const BACKUP_BLOB_CONTEXT = 'velno-backup-blob-v1';

/** What a sealed photo is called in the vault: a keyed hash of the picture. */
export const BlobIdSchema = z.string().regex(/^[0-9a-f]{64}$/, 'must be a 64-character hex hash');
export type BlobId = z.infer<typeof BlobIdSchema>;

/** Where a photo that records refer to lies in the vault. */
export const BackupPhotoSchema = storedObject({
  /** The photo's path in the photo folder. */
  key: z.string().min(1).max(260),
  blobId: BlobIdSchema,
  /** As sealed. */
  sizeBytes: z.int().positive(),
});
export type BackupPhoto = z.infer<typeof BackupPhotoSchema>;
