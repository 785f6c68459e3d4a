import type { BackupPhoto, BlobId } from '@/domain/backup/backup-photos';
import { toBackupState } from '@/domain/backup/backup-state';
import {
  photosToFetchAfterPromotion,
  withCarriedPhotos,
  withPassthroughPhotos,
} from '@/domain/backup/passthrough-photos';
import {
  availablePhotos,
  blobCount,
  checkRestoredBlob,
  planBlobRestore,
  planBlobUploads,
  type BlobUploadPlan,
  type RestoreGroup,
} from '@/domain/backup/photo-plans';
import { rehomePhotoRefs, storedPhotoKey } from '@/domain/receipts/photos/photo-references';
import { hasTimedOut } from '@/domain/server/network-failure';
import { appendTo } from '@/domain/values/append-to';
import type { Snapshot } from '@/domain/values/snapshot';
import type { Bytes } from '@/platform/bytes';
import { backupStateOf } from '@/store/backup-state';
import { applyBackupMerge } from '@/store/merges/apply-merge';
import { sessionTest } from '@/store/still-wanted';
import { useStore } from '@/store/store';
import { reportHandled } from '../error-reports/reporter';
import { networkState } from '../network-kind';
import { holdPhotoCleanup, photoKeys } from '../photos/photo-cleanup';
import { PHOTO_FOLDER, photoUriForKey } from '../photos/photo-files';
import { readPhotoBytesByKey } from '../photos/read-photo';
import { isPhoneFull, restorePhoto } from '../photos/store-photo';
import { api } from '../server/api';
import { ApiError } from '../server/api-error';
import { fromBase64, mapPhotoRefsInSteps, photoKeysIn, photoRefsOf, toBase64 } from './in-steps';
import { forgetKnownBlobs, loadKnownBlobs, type KnownBlobs } from './known-blobs';
import { blobIdOf, openBlob, sealBlob, sealedBlobSize, type BackupKeys } from './sealing';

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

/** Photos, each counted once, however many records show it. */
export type RestoredPhotos = {
  readonly restored: number;
  readonly failed: number;
  /** Whether those that failed found no room. */
  readonly isPhoneFull?: boolean;
};

/** Null also for a photo that can't be read: no backup can hold it. */
async function photoBytes(key: string): Promise<Bytes | null> {
  const bytes = await readPhotoBytesByKey(key).catch(() => null);
  return bytes?.length ? bytes : null;
}

async function candidatesOf(
  keys: Iterable<string>,
  { key: backupKey }: BackupKeys,
  known: KnownBlobs,
): Promise<BackupPhoto[]> {
  const candidates: BackupPhoto[] = [];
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
    candidates.push({ key, ...blob });
  }
  await known.save();
  return candidates;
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
  const candidates = await candidatesOf(wantedKeys, keys, known);
  const { blobs, quotaBytes, usedBytes } = await api.listBackupBlobs(keys.vaultToken);
  const inVault = new Set(blobs.map(({ id }) => id));

  const files = new Set(await photoKeys());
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

/** Whether a state names any of these photos by the address that it has on another phone. */
async function hasForeignPhotos(state: Snapshot, keys: ReadonlySet<string>): Promise<boolean> {
  const refs = await photoRefsOf(state);
  // Safe keys stand in an address as they are.
  return refs.some(({ key, uri }) => uri !== PHOTO_FOLDER + key && keys.has(key));
}

function rehomed<State extends Snapshot>(state: State, keys: ReadonlySet<string>): State {
  return rehomePhotoRefs(state, (key) => (keys.has(key) ? photoUriForKey(key) : undefined));
}

/** Points the addresses of a backup's photos at this phone's files. */
export async function rehomeBackupPhotos(
  state: Snapshot,
  photos: readonly BackupPhoto[] = [],
): Promise<Snapshot> {
  const keys = new Set(photos.map(({ key }) => key));
  if (keys.size === 0 || !(await hasForeignPhotos(state, keys))) return state;
  return mapPhotoRefsInSteps(state, (uri) => {
    const key = storedPhotoKey(uri);
    return key !== undefined && keys.has(key) ? photoUriForKey(key) : undefined;
  });
}

/** Fetches one photo. False for one that is damaged or no longer there; rejects when it may be. */
async function restoreGroup(
  { key: backupKey, vaultToken }: BackupKeys,
  group: RestoreGroup,
  isWanted: () => boolean,
): Promise<boolean> {
  const { blobId, keys } = group;
  const reply = await api.downloadBackupBlob(vaultToken, blobId).catch((error: unknown) => {
    if (error instanceof ApiError && error.code === 'blob_not_found') return null;
    throw error;
  });
  if (!reply) return false;
  const sealed = await fromBase64(reply.ciphertext);
  const photo = sealed && (await openBlob(backupKey, blobId, sealed));
  if (!photo) {
    reportHandled(new Error('Backup photo could not be decrypted'), {
      area: 'backup',
      level: 'warning',
      detail: { event: 'decrypt', operation: 'photoBlob' },
    });
    return false;
  }
  const restored = { sizeBytes: sealed.length, blobId: await blobIdOf(backupKey, photo) };
  if (!checkRestoredBlob(group, restored).ok || !isWanted()) return false;
  for (const key of keys) await restorePhoto(key, photo);
  return true;
}

async function groupsFor(
  manifest: readonly BackupPhoto[],
  referencedKeys: ReadonlySet<string>,
): Promise<RestoreGroup[]> {
  return planBlobRestore(manifest, { referencedKeys, presentKeys: new Set(await photoKeys()) });
}

/** How many photos `restoreBackupPhotos` would fetch. */
export async function missingPhotoCount(
  manifest: readonly BackupPhoto[],
  state: Snapshot,
): Promise<number> {
  if (manifest.length === 0) return 0;
  return (await groupsFor(manifest, await photoKeysIn(state))).length;
}

/**
 * Fetches the photos that a state shows and that are not here, until the user leaves or deletes them.
 * One that fails costs no other.
 */
export async function restoreBackupPhotos(
  keys: BackupKeys,
  manifest: readonly BackupPhoto[],
  state: Snapshot,
  isWanted = sessionTest(),
): Promise<RestoredPhotos> {
  if (manifest.length === 0) return { restored: 0, failed: 0 };
  const release = holdPhotoCleanup();
  try {
    const groups = await groupsFor(withoutDeleted(manifest), await photoKeysIn(state));
    let restored = 0;
    let isStalled = false;
    let isFull = false;
    for (const group of groups) {
      // The records, and the next receipt, need what room is left.
      isFull = await isPhoneFull();
      if (isFull || !isWanted()) break;
      const copies = group.keys.map((key) => ({ key }));
      const isKept = () => isWanted() && withoutDeleted(copies).length > 0;
      if (!isKept()) continue;
      const isRestored = await restoreGroup(keys, group, isKept).catch((error: unknown) => {
        const detail = { event: 'download', operation: 'photoBlob' };
        reportHandled(error, { area: 'backup', level: 'warning', detail });
        isStalled = hasTimedOut(error);
        return false;
      });
      if (isRestored) restored += 1;
      // Each of the others would wait as long.
      if (isStalled) break;
    }
    return { restored, failed: groups.length - restored, isPhoneFull: isFull };
  } finally {
    release();
  }
}

/**
 * Fetches the photos that only a vault has, before it goes, and tells of all photos in use whether
 * it holds them. Rejects when one can't be had now; damaged ones are given up.
 */
export async function rescueBackupPhotos(
  keys: BackupKeys,
  carried: readonly BackupPhoto[],
  referencedKeys: ReadonlySet<string>,
): Promise<ReadonlySet<string>> {
  const { blobs } = await api.listBackupBlobs(keys.vaultToken);
  if (blobs.length === 0) return new Set();
  const inVault = new Set(blobs.map(({ id }) => id));
  const manifest = availablePhotos(carried, inVault);
  const isWanted = sessionTest();
  for (const group of await groupsFor(manifest, referencedKeys)) {
    await restoreGroup(keys, group, isWanted);
  }
  const here = await candidatesOf(referencedKeys, keys, await loadKnownBlobs(keys.key));
  return new Set(availablePhotos(here, inVault).map(({ key }) => key));
}

/**
 * Lets the photos go that were deleted here: the next sync would fetch them again, also from the
 * backups of other phones, and every later backup list them.
 */
export async function forgetBackedUpPhotos(): Promise<void> {
  await forgetKnownBlobs();
  // Those of deleted records may yet come back with them.
  const deleted = await photoKeysIn(
    toBackupState({ ...useStore.getState(), deletedRecords: undefined }),
  );
  const { cloudBackup, setCloudBackup, setDeletedPhotoKeys } = useStore.getState();
  setDeletedPhotoKeys([...deleted]);
  setCloudBackup({ failedPhotos: undefined });
  const { passthrough } = cloudBackup;
  if (passthrough) setCloudBackup({ passthrough: withPassthroughPhotos(passthrough, []) });
}

const carriedPhotos = () => useStore.getState().cloudBackup.passthrough?.photos ?? [];

/** Without those that the user deleted from this phone. Only a restore brings them back. */
function withoutDeleted<Photo extends Pick<BackupPhoto, 'key'>>(
  photos: readonly Photo[],
): readonly Photo[] {
  const deleted = new Set(useStore.getState().deletedPhotoKeys);
  return deleted.size === 0 ? photos : photos.filter(({ key }) => !deleted.has(key));
}

/** Fetches what an earlier restore or sync left in the vault, unless that costs the user money. */
export async function restorePromotedPhotos(keys: BackupKeys): Promise<void> {
  const photos = withoutDeleted(carriedPhotos());
  if (photos.length === 0) return;
  const state = backupStateOf(useStore.getState());
  const keysHere = new Set(await photoKeys());
  const missing = photosToFetchAfterPromotion(await photoKeysIn(state), keysHere, photos);
  if (missing.length === 0 || (await networkState.kind()) !== 'unmetered') return;
  await restoreBackupPhotos(keys, missing, state);
}

/** Lets records that came with another phone's addresses show the photos that are here by now. */
export async function rehomeHeldCarriedPhotos(mayChange = () => true): Promise<void> {
  const photos = carriedPhotos();
  if (photos.length === 0) return;
  const here = new Set(await photoKeys());
  const held = new Set(photos.flatMap(({ key }) => (here.has(key) ? key : [])));
  const isForeign = await hasForeignPhotos(backupStateOf(useStore.getState()), held);
  if (isForeign && mayChange()) applyBackupMerge((own) => rehomed(own, held));
}
