import type { BackupPhoto, BlobId } from '@/domain/backup/backup-photos';
import { withCarriedPhotos } from '@/domain/backup/passthrough-photos';
import {
  availablePhotos,
  blobCount,
  planBlobUploads,
  type BlobUploadPlan,
} from '@/domain/backup/photo-plans';
import { hasTimedOut } from '@/domain/server/network-failure';
import { appendTo } from '@/domain/values/append-to';
import type { Bytes } from '@/platform/bytes';
import { reportHandled } from '../error-reports/reporter';
import { readPhotoBytesByKey } from '../photos/read-photo';
import { readablePhotoKeys } from '../photos/readable-photos';
import { api } from '../server/api';
import { ApiError } from '../server/api-error';
import { toBase64 } from './in-steps';
import { loadKnownBlobs, type KnownBlobs } from './known-blobs';
import { blobIdOf, sealBlob, sealedBlobSize, type BackupKeys } from './sealing';

// Photos travel apart from the records: the vault holds each once, and a backup lists where those
// are that its records show. The bytes of one photo are held at a time.

/** What became of the photos of a backup. Each counts once, however many records show it. */
export type PhotoUploadSummary = {
  /** Photos in the vault after this backup. */
  readonly listed: number;
  readonly uploaded: number;
  readonly tooLarge: number;
  readonly overQuota: number;
  /** Photos for which older ones make room as soon as no backup lists those any more. */
  readonly waiting: number;
  readonly failed: number;
};

/** Null also for a photo that can't be read: no backup can hold it. */
async function photoBytes(key: string): Promise<Bytes | null> {
  const bytes = await readPhotoBytesByKey(key).catch(() => null);
  return bytes?.length ? bytes : null;
}

/** The photos of these keys, as far as what the vault calls them is known or can be told here. */
export async function backupPhotosOf(
  keys: Iterable<string>,
  { key: backupKey }: BackupKeys,
  known: KnownBlobs,
): Promise<BackupPhoto[]> {
  const photos: BackupPhoto[] = [];
  for (const key of keys) {
    let blob = known.get(key);
    if (!blob) {
      const bytes = await photoBytes(key);
      if (!bytes) continue;
      blob = {
        blobId: await blobIdOf(backupKey, bytes),
        sizeBytes: sealedBlobSize(bytes.length),
      };
      known.set(key, blob);
    }
    photos.push({ key, ...blob });
  }
  await known.save();
  return photos;
}

/** So many in a row, and the server takes none for now. */
const MOST_FAILURES = 3;

/** Since the app was started. They come last, or a few bad ones would hold up all others. */
const failedBefore = new Set<BlobId>();

/**
 * Brings the photos of these keys into the vault, the first ones first, as far as they are on this
 * phone, and gives what a backup is to list. Rejects only when the vault doesn't say what it holds.
 */
export async function uploadBackupPhotos(
  keys: BackupKeys,
  wantedKeys: Iterable<string>,
  carried: readonly BackupPhoto[] = [],
): Promise<{ manifest: readonly BackupPhoto[]; summary: PhotoUploadSummary }> {
  const known = await loadKnownBlobs(keys.key);
  const candidates = await backupPhotosOf(wantedKeys, keys, known);
  const { blobs, quotaBytes, usedBytes } = await api.listBackupBlobs(keys.vaultToken);
  const inVault = new Set(blobs.map(({ id }) => id));

  const files = new Set(await readablePhotoKeys());
  const here = candidates.filter(({ key }) => files.has(key));
  const keysHere = new Set(here.map(({ key }) => key));
  const elsewhere = [...candidates, ...carried].filter(({ key }) => !keysHere.has(key));
  const kept = withCarriedPhotos([], elsewhere, inVault);
  const plan = planBlobUploads(here, { ids: inVault, usedBytes, quotaBytes, kept });

  const { sent, gone, turnedAway } = await sendPhotos(keys, plan, known);
  sent.forEach((blobId) => inVault.add(blobId));
  known.noteVault(inVault);
  await known.save();

  const wanted = plan.manifest.filter(({ blobId }) => !gone.has(blobId));
  const available = availablePhotos(wanted, inVault);
  const listed = blobCount(available);
  return {
    manifest: withCarriedPhotos(available, kept),
    summary: {
      listed,
      uploaded: sent.size,
      ...plan.skipped,
      waiting: plan.waiting + turnedAway,
      failed: blobCount(wanted) - listed - turnedAway,
    },
  };
}

type SentPhotos = {
  readonly sent: ReadonlySet<BlobId>;
  /** Those that are no longer on this phone. */
  readonly gone: ReadonlySet<BlobId>;
  /** How many the vault has no room for now. */
  readonly turnedAway: number;
};

/** Sends the photos of a plan, until the vault or the line takes no more. */
async function sendPhotos(
  { key: backupKey, vaultToken }: BackupKeys,
  { manifest, upload }: BlobUploadPlan,
  known: KnownBlobs,
): Promise<SentPhotos> {
  const copies = new Map<BlobId, string[]>();
  for (const { blobId, key } of manifest) appendTo(copies, blobId, key);
  const isLate = ({ blobId }: BackupPhoto) => Number(failedBefore.has(blobId));
  const waiting = [...upload].sort((one, other) => isLate(one) - isLate(other));
  const sent = new Set<BlobId>();
  const gone = new Set<BlobId>();
  let failures = 0;
  for (const [index, { blobId }] of waiting.entries()) {
    const found = await blobBytes(backupKey, blobId, copies.get(blobId) ?? [], known);
    if (found === 'gone') gone.add(blobId);
    if (typeof found === 'string') continue;
    try {
      const ciphertext = await toBase64(await sealBlob(backupKey, blobId, found));
      await api.uploadBackupBlob(vaultToken, blobId, { ciphertext });
      sent.add(blobId);
      failures = 0;
      failedBefore.delete(blobId);
    } catch (error) {
      const isFull =
        error instanceof ApiError &&
        (error.status === 429 || error.code === 'backup_quota_exceeded');
      const detail = { event: 'upload', operation: 'photoBlob' };
      reportHandled(error, { area: 'backup', level: isFull ? 'warning' : 'error', detail });
      if (isFull) return { sent, gone, turnedAway: waiting.length - index };
      failedBefore.add(blobId);
      failures += 1;
      // On a line that stalls, each of the others would wait as long.
      if (hasTimedOut(error) || failures === MOST_FAILURES) break;
    }
  }
  return { sent, gone, turnedAway: 0 };
}

/**
 * What a backup lists when the vault can't be asked: the photos that were in it the last time. Also
 * tells how many were not.
 */
export async function photosLastSeen(
  { key }: BackupKeys,
  wantedKeys: Iterable<string>,
  carried: readonly BackupPhoto[],
): Promise<{ manifest: readonly BackupPhoto[]; missing: number }> {
  const known = await loadKnownBlobs(key);
  const wanted = [...wantedKeys];
  const seen = known.inVault(wanted);
  const blobIds = new Set(wanted.flatMap((photo) => known.get(photo)?.blobId ?? []));
  return { manifest: withCarriedPhotos(seen, carried), missing: blobIds.size - blobCount(seen) };
}

/**
 * Tells again what became of the photos, once a backup lists them. Until then no backup does, and
 * one that another phone makes in these minutes sweeps them away.
 */
export async function checkUploads(
  { key, vaultToken }: BackupKeys,
  manifest: readonly BackupPhoto[],
  summary: PhotoUploadSummary,
): Promise<PhotoUploadSummary> {
  if (summary.uploaded === 0) return summary;
  const { blobs } = await api.listBackupBlobs(vaultToken);
  const inVault = new Set(blobs.map(({ id }) => id));
  const known = await loadKnownBlobs(key);
  known.noteVault(inVault);
  await known.save();
  const kept = blobCount(availablePhotos(manifest, inVault));
  const lost = blobCount(manifest) - kept;
  return { ...summary, listed: Math.max(0, summary.listed - lost), failed: summary.failed + lost };
}

/** Reads a photo by the first of its copies that is still what it was when it got its name. */
async function blobBytes(
  backupKey: Bytes,
  blobId: BlobId,
  copies: readonly string[],
  known: KnownBlobs,
): Promise<Bytes | 'gone' | 'changed'> {
  let isGone = true;
  for (const key of copies) {
    const bytes = await photoBytes(key);
    if (bytes && (await blobIdOf(backupKey, bytes)) === blobId) return bytes;
    known.forget(key);
    isGone &&= bytes === null;
  }
  return isGone ? 'gone' : 'changed';
}

/** What a backup lists while photos stay out: those that are in the vault and may not be here. */
export async function carryBackupPhotos(
  vaultToken: string,
  carried: readonly BackupPhoto[],
): Promise<readonly BackupPhoto[]> {
  try {
    const { blobs } = await api.listBackupBlobs(vaultToken);
    return withCarriedPhotos([], carried, new Set(blobs.map(({ id }) => id)));
  } catch (error) {
    const detail = { event: 'photos', operation: 'listBlobs' };
    reportHandled(error, { area: 'backup', level: 'warning', detail });
    return withCarriedPhotos([], carried);
  }
}
