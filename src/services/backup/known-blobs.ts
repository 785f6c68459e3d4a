import { z } from 'zod';
import { BlobIdSchema, type BackupPhoto } from '@/domain/backup/backup-photos';
import { toHex } from '@/domain/values/hex';
import type { Bytes } from '@/platform/bytes';
import { crypto } from '@/platform/crypto';
import { files } from '@/platform/files';
import { reportHandled } from '../error-reports/reporter';

// The name of a photo in the vault follows from its bytes. To read all photos for that would take a
// gigabyte for every backup, so the names are remembered: a photo never changes under its key. The
// file lies in the cache. Should the system remove it, the next backup reads the photos once more.

const FOLDER = `${files.cacheDirectory}backup-photos/`;

type Blob = Omit<BackupPhoto, 'key'>;

/** By the photo's key, its blob's id and sealed size: there are thousands. */
const FileSchema = z.record(z.string(), z.tuple([BlobIdSchema, z.int().positive()]));

export type KnownBlobs = {
  get(key: string): Blob | undefined;
  set(key: string, blob: Blob): void;
  forget(key: string): void;
  /** Keeps what is known for the next backup. Never rejects. */
  save(): Promise<void>;
};

async function read(uri: string): Promise<z.infer<typeof FileSchema>> {
  try {
    return FileSchema.parse(JSON.parse(await files.readText(uri)));
  } catch {
    return {};
  }
}

/** To be called when photos are deleted: backups would go on listing them. */
export async function forgetKnownBlobs(): Promise<void> {
  await files.remove(FOLDER);
}

/** What is known of the photos under a backup key. */
export async function loadKnownBlobs(backupKey: Bytes): Promise<KnownBlobs> {
  const name = toHex(await crypto.sha256(backupKey));
  const uri = `${FOLDER}${name}.json`;
  const known = new Map(Object.entries(await read(uri)));
  let isSaved = true;
  return {
    get(key) {
      const blob = known.get(key);
      return blob && { blobId: blob[0], sizeBytes: blob[1] };
    },
    set(key, { blobId, sizeBytes }) {
      known.set(key, [blobId, sizeBytes]);
      isSaved = false;
    },
    forget(key) {
      if (known.delete(key)) isSaved = false;
    },
    async save() {
      if (isSaved) return;
      isSaved = true;
      try {
        await files.writeText(uri, JSON.stringify(Object.fromEntries(known)));
      } catch (error) {
        const detail = { event: 'photos', operation: 'saveKnownBlobs' };
        reportHandled(error, { area: 'backup', level: 'warning', detail });
      }
    },
  };
}
