import { isSafePhotoKey } from '../receipts/photos/photo-references';
import { compareText } from '../text/compare-text';
import { appendTo } from '../values/append-to';
import { isDeleted, recordsOf, type Snapshot, type SnapshotRecord } from '../values/snapshot';
import { BACKUP_BLOB_MAX_BYTES, type BackupPhoto, type BlobId } from './backup-photos';

// A photo and its first copy are two keys of one blob, which the user knows as one photo: so all
// counts are of blobs.

export function blobCount(photos: readonly BackupPhoto[]): number {
  return new Set(photos.map(({ blobId }) => blobId)).size;
}

/**
 * A backup state with its photos in the order in which they are to find room: those of credentials
 * and tax evidence, then those of receipts, the newest first.
 */
export function inPhotoOrder(state: Snapshot): Snapshot {
  const { receipts: _receipts, ...others } = state;
  // There are far fewer days than receipts to sort.
  const byDate = new Map<string, SnapshotRecord[]>();
  for (const receipt of recordsOf(state, 'receipts')) {
    appendTo(byDate, isDeleted(receipt) ? '' : String(receipt.date), receipt);
  }
  const newestFirst = [...byDate].sort(([a], [b]) => compareText(b, a));
  return { ...others, receipts: newestFirst.flatMap(([, receipts]) => receipts) };
}

export type VaultSpace = {
  readonly ids: ReadonlySet<BlobId>;
  readonly usedBytes: number;
  readonly quotaBytes: number;
  /** Photos that may be nowhere else. They never make room for others. */
  readonly kept?: readonly BackupPhoto[];
};

export type BlobUploadPlan = {
  readonly upload: readonly BackupPhoto[];
  /** What the backup will list, once all that is uploaded. */
  readonly manifest: readonly BackupPhoto[];
  /** Those that find room once the vault has swept out what no backup lists any more. */
  readonly waiting: number;
  readonly skipped: { readonly tooLarge: number; readonly overQuota: number };
};

/**
 * How much of the vault a backup fills. An old photo that makes room for a new one stays until the
 * vault has dropped the last backup that lists it, and the new one must not wait for that.
 */
const LISTED_SHARE = 0.9;

/**
 * Finds what a backup is to list, and what of it to upload. The first photos go first when there is
 * no room for all, also before those that are in the vault already.
 */
export function planBlobUploads(
  candidates: readonly BackupPhoto[],
  { ids, kept = [], quotaBytes, usedBytes }: VaultSpace,
  maxBytes = BACKUP_BLOB_MAX_BYTES,
): BlobUploadPlan {
  const upload: BackupPhoto[] = [];
  const manifest: BackupPhoto[] = [];
  const keys = new Set<string>();
  /** What becomes of each blob. */
  const fates = new Map<BlobId, 'listed' | 'waiting' | 'tooLarge' | 'overQuota'>();
  let listedBytes = 0;
  let storedBytes = usedBytes;

  const fateOf = ({ blobId, sizeBytes }: BackupPhoto) => {
    if (sizeBytes > maxBytes) return 'tooLarge';
    if (listedBytes + sizeBytes > LISTED_SHARE * quotaBytes) return 'overQuota';
    return ids.has(blobId) || storedBytes + sizeBytes <= quotaBytes ? 'listed' : 'waiting';
  };
  for (const { blobId, sizeBytes } of kept) {
    if (!fates.has(blobId)) listedBytes += sizeBytes;
    fates.set(blobId, 'listed');
  }
  for (const photo of candidates) {
    const { blobId, key, sizeBytes } = photo;
    if (keys.has(key) || !isSafePhotoKey(key)) continue;
    keys.add(key);
    if (!fates.has(blobId)) {
      const fate = fateOf(photo);
      fates.set(blobId, fate);
      if (fate === 'listed' || fate === 'waiting') listedBytes += sizeBytes;
      if (fate === 'listed' && !ids.has(blobId)) {
        storedBytes += sizeBytes;
        upload.push(photo);
      }
    }
    if (fates.get(blobId) === 'listed') manifest.push(photo);
  }

  const count = (wanted: string) => [...fates.values()].filter((fate) => fate === wanted).length;
  return {
    upload,
    manifest,
    waiting: count('waiting'),
    skipped: { tooLarge: count('tooLarge'), overQuota: count('overQuota') },
  };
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
