import { z } from 'zod';
import { BlobIdSchema, type BackupPhoto, type BlobId } from '@/domain/backup/backup-photos';
import { toHex } from '@/domain/values/hex';
import type { Bytes } from '@/platform/bytes';
import { crypto } from '@/platform/crypto';
import { files } from '@/platform/files';
import { reportHandled } from '../error-reports/reporter';

// The name of a photo in the vault follows from its bytes. To read all photos for that would take a
// gigabyte for every backup, so the names are remembered: a photo never changes under its key. The
// file lies in the cache. Should the system remove it, the next backup reads the photos once more.
//
// It also tells which of them the vault has, for a backup that is made while that can't be asked.

const FOLDER = `${files.cacheDirectory}backup-photos/`;

type Blob = Omit<BackupPhoto, 'key'>;

/**
 * By the photo's key, its blob's id and sealed size, and 0 when the vault was last seen to lack it:
 * there are thousands.
 */
const FileSchema = z.record(
  z.string(),
  z.tuple([BlobIdSchema, z.int().positive(), z.literal(0).optional()]),
);

export type KnownBlobs = {
  get(key: string): Blob | undefined;
  set(key: string, blob: Blob): void;
  forget(key: string): void;
  /** Notes what the vault holds. */
  noteVault(ids: ReadonlySet<BlobId>): void;
  /** Those of the photos that the vault was last seen to hold. */
  inVault(keys: Iterable<string>): readonly BackupPhoto[];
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
      known.set(key, [blobId, sizeBytes, 0]);
      isSaved = false;
    },
    forget(key) {
      if (known.delete(key)) isSaved = false;
    },
    noteVault(ids) {
      for (const [key, [blobId, sizeBytes, lacking]] of known) {
        if (ids.has(blobId) === (lacking === undefined)) continue;
        known.set(key, ids.has(blobId) ? [blobId, sizeBytes] : [blobId, sizeBytes, 0]);
        isSaved = false;
      }
    },
    inVault(keys) {
      return [...keys].flatMap((key) => {
        const [blobId, sizeBytes, lacking] = known.get(key) ?? [];
        const isThere = blobId !== undefined && sizeBytes !== undefined && lacking === undefined;
        return isThere ? [{ key, blobId, sizeBytes }] : [];
      });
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
