import type { BackupPhoto } from '@/domain/backup/backup-photos';
import { toBackupState } from '@/domain/backup/backup-state';
import {
  photosToFetchAfterPromotion,
  withPassthroughPhotos,
} from '@/domain/backup/passthrough-photos';
import {
  availablePhotos,
  checkRestoredBlob,
  planBlobRestore,
  type RestoreGroup,
} from '@/domain/backup/photo-plans';
import { rehomePhotoRefs, storedPhotoKey } from '@/domain/receipts/photos/photo-references';
import { hasTimedOut } from '@/domain/server/network-failure';
import type { Snapshot } from '@/domain/values/snapshot';
import { backupStateOf } from '@/store/backup-state';
import { applyBackupMerge } from '@/store/merges/apply-merge';
import { sessionTest } from '@/store/still-wanted';
import { useStore } from '@/store/store';
import { reportHandled } from '../error-reports/reporter';
import { networkState } from '../network-kind';
import { holdPhotoCleanup } from '../photos/photo-cleanup';
import { PHOTO_FOLDER, photoUriForKey } from '../photos/photo-files';
import { readablePhotoKeys } from '../photos/readable-photos';
import { isPhoneFull, restorePhoto } from '../photos/store-photo';
import { api } from '../server/api';
import { ApiError } from '../server/api-error';
import { fromBase64, mapPhotoRefsInSteps, photoKeysIn, photoRefsOf } from './in-steps';
import { forgetKnownBlobs, loadKnownBlobs } from './known-blobs';
import { backupPhotosOf } from './photo-uploads';
import { blobIdOf, openBlob, type BackupKeys } from './sealing';

// The photos of a vault come back to the records that show them, maybe on another phone.

/** Photos, each counted once, however many records show it. */
export type RestoredPhotos = {
  readonly restored: number;
  readonly failed: number;
  /** Whether those that failed found no room. */
  readonly isPhoneFull?: boolean;
};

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
  return planBlobRestore(manifest, {
    referencedKeys,
    presentKeys: new Set(await readablePhotoKeys()),
  });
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
  const here = await backupPhotosOf(referencedKeys, keys, await loadKnownBlobs(keys.key));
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
  const keysHere = new Set(await readablePhotoKeys());
  const missing = photosToFetchAfterPromotion(await photoKeysIn(state), keysHere, photos);
  if (missing.length === 0 || (await networkState.kind()) !== 'unmetered') return;
  await restoreBackupPhotos(keys, missing, state);
}

/** Lets records that came with another phone's addresses show the photos that are here by now. */
export async function rehomeHeldCarriedPhotos(mayChange = () => true): Promise<void> {
  const photos = carriedPhotos();
  if (photos.length === 0) return;
  const here = new Set(await readablePhotoKeys());
  const held = new Set(photos.flatMap(({ key }) => (here.has(key) ? key : [])));
  const isForeign = await hasForeignPhotos(backupStateOf(useStore.getState()), held);
  if (isForeign && mayChange()) applyBackupMerge((own) => rehomed(own, held));
}
