import { isSafePhotoKey } from '../receipts/photos/photo-references';
import { BACKUP_BLOB_MAX_BYTES, type BackupPhoto, type BlobId } from './backup-photos';

// A photo and its first copy are two keys of one blob, which the user knows as one photo: so all
// counts are of blobs.

export function blobCount(photos: readonly BackupPhoto[]): number {
  return new Set(photos.map(({ blobId }) => blobId)).size;
}

export type VaultSpace = {
  readonly ids: ReadonlySet<BlobId>;
  readonly usedBytes: number;
  readonly quotaBytes: number;
};

export type BlobUploadPlan = {
  readonly upload: readonly BackupPhoto[];
  /** What the backup will list, once all that is uploaded. */
  readonly manifest: readonly BackupPhoto[];
  readonly skipped: { readonly tooLarge: number; readonly overQuota: number };
};

/** Finds what to upload. The first photos go first when there is no room for all. */
export function planBlobUploads(
  candidates: readonly BackupPhoto[],
  vault: VaultSpace,
  maxBytes = BACKUP_BLOB_MAX_BYTES,
): BlobUploadPlan {
  const upload: BackupPhoto[] = [];
  const manifest: BackupPhoto[] = [];
  const tooLarge = new Set<BlobId>();
  const overQuota = new Set<BlobId>();
  const keys = new Set<string>();
  const inVault = new Set(vault.ids);
  let { usedBytes } = vault;
  for (const photo of candidates) {
    const { blobId, key, sizeBytes } = photo;
    if (keys.has(key) || !isSafePhotoKey(key)) continue;
    keys.add(key);
    if (!inVault.has(blobId)) {
      if (sizeBytes > maxBytes) {
        tooLarge.add(blobId);
        continue;
      }
      if (usedBytes + sizeBytes > vault.quotaBytes) {
        overQuota.add(blobId);
        continue;
      }
      usedBytes += sizeBytes;
      inVault.add(blobId);
      upload.push(photo);
    }
    manifest.push(photo);
  }
  return { upload, manifest, skipped: { tooLarge: tooLarge.size, overQuota: overQuota.size } };
}

export function availablePhotos(
  manifest: readonly BackupPhoto[],
  inVault: ReadonlySet<BlobId>,
): BackupPhoto[] {
  return manifest.filter(({ blobId }) => inVault.has(blobId));
}

/** A blob to fetch, and the photos that it is to become. */
export type RestoreGroup = {
  readonly blobId: BlobId;
  readonly sizeBytes: number;
  readonly keys: readonly string[];
};

/** Finds what to fetch: the photos that are in use and not here. */
export function planBlobRestore(
  manifest: readonly BackupPhoto[],
  {
    referencedKeys,
    presentKeys,
  }: { readonly referencedKeys: ReadonlySet<string>; readonly presentKeys: ReadonlySet<string> },
): RestoreGroup[] {
  const groups = new Map<BlobId, { blobId: BlobId; sizeBytes: number; keys: string[] }>();
  for (const { blobId, key, sizeBytes } of manifest) {
    if (!isSafePhotoKey(key) || !referencedKeys.has(key) || presentKeys.has(key)) continue;
    const group = groups.get(blobId);
    if (!group) groups.set(blobId, { blobId, sizeBytes, keys: [key] });
    else if (!group.keys.includes(key)) group.keys.push(key);
  }
  return [...groups.values()];
}

/** Whether what came from the vault is the photo that was asked for. */
export function checkRestoredBlob(
  group: RestoreGroup,
  restored: { readonly sizeBytes: number; readonly blobId: BlobId },
): { ok: true } | { ok: false; error: 'size_mismatch' | 'hash_mismatch' } {
  if (restored.sizeBytes !== group.sizeBytes) return { ok: false, error: 'size_mismatch' };
  return restored.blobId === group.blobId ? { ok: true } : { ok: false, error: 'hash_mismatch' };
}
