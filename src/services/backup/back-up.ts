import type { BackupPhoto } from '@/domain/backup/backup-photos';
import { BACKUP_FORMAT_VERSION, BACKUP_MIN_READER_VERSION } from '@/domain/backup/format-version';
import { withoutOldTexts } from '@/domain/backup/leave-out-texts';
import { keepPassthrough, withPassthrough } from '@/domain/backup/passthrough';
import { carriedPassthroughPhotos } from '@/domain/backup/passthrough-photos';
import { inPhotoOrder } from '@/domain/backup/photo-plans';
import { hexToSecret } from '@/domain/backup/recovery-code';
import { rememberBackups } from '@/domain/backup/seen-backups';
import { syncMergeSnapshots } from '@/domain/merging/sync-merge';
import { BACKUP_MAX_BYTES, type BackupSummary } from '@/domain/server/backup-vault';
import { messageOf } from '@/domain/values/message-of';
import type { Snapshot } from '@/domain/values/snapshot';
import type { Bytes } from '@/platform/bytes';
import { nowIso } from '@/platform/clock';
import { backupStateOf } from '@/store/backup-state';
import { mergedState } from '@/store/merges/merged-state';
import type { StoreState } from '@/store/state';
import { sessionTest } from '@/store/still-wanted';
import { useStore } from '@/store/store';
import { backupTextInSteps } from '@/store/stored-text';
import { reportHandled } from '../error-reports/reporter';
import { api } from '../server/api';
import type { BackupError } from './backup-errors';
import { photoKeysIn, toBase64 } from './in-steps';
import {
  carryBackupPhotos,
  checkUploads,
  photosLastSeen,
  uploadBackupPhotos,
  type PhotoUploadSummary,
} from './photo-uploads';
import { isCodeOfOwn, loadRecoverySecret, loadRotationRecord } from './recovery-secret';
import { deriveBackupKeys, sealBackup, type BackupKeys } from './sealing';
import {
  backupSettings,
  checkVaultWritable,
  deleteVault,
  isOwnVault,
  pullUnseen,
  setCloudBackup,
  vaultFailure,
  type VaultNews,
} from './vault';

/** `failed` counts the photos that may not be in the vault. */
type PhotoOutcome =
  | { readonly summary: PhotoUploadSummary }
  | { readonly error: string; readonly failed: number };

export type BackupResult =
  | {
      readonly ok: true;
      readonly backup: BackupSummary;
      /** Only when photos are included. */
      readonly photos?: PhotoOutcome;
      /** Where the photos of its records lie. */
      readonly manifest?: readonly BackupPhoto[];
    }
  | BackupError;

/** What an upload holds of the store's state. */
export function uploadStateOf(state: StoreState): Snapshot {
  return withPassthrough(backupStateOf(state), state.cloudBackup.passthrough);
}

/** Backs up into the vault of this phone's own code. The store stays as it is. */
export async function backUpNow(): Promise<BackupResult> {
  if (backupSettings().codeChanged) return { ok: false, error: 'code_changed' };
  const secret = await loadRecoverySecret();
  if (!secret) return { ok: false, error: 'no_secret' };
  const keys = await deriveBackupKeys(secret);
  const joined = await withOthers(keys, {});
  if (!joined.ok) return joined;
  const result = await backUpTo(keys, joined.contents);
  if (result.ok) await backUpForNewCode(joined.contents);
  return result;
}

/**
 * While the code is being changed, the paper may hold the new one before the user has said so here.
 * So each backup also goes into the new vault. Tells whether another try would bring nothing more;
 * never rejects.
 */
export async function backUpForNewCode(contents: Contents = {}): Promise<boolean> {
  try {
    const change = await loadRotationRecord();
    if (change?.phase !== 'checked') return true;
    const secret = hexToSecret(change.pending);
    const keys = await deriveBackupKeys(secret);
    const { includePhotos, passthrough } = backupSettings();
    // With photos switched off, those still go along that the old vault has.
    const carried = includePhotos ? undefined : passthrough?.photos;
    const photoKeys = carried && new Set(carried.map(({ key }) => key));
    const result = await backUpWithOthers(keys, { ...contents, photoKeys });
    if (await isCodeOfOwn(secret)) return isAsWhole(result);
    // Whoever gave the change up meanwhile has emptied this vault.
    await deleteVault(keys.vaultToken, { retire: false });
    return true;
  } catch (error) {
    const detail = { event: 'keyRotation', operation: 'backUp' };
    reportHandled(error, { area: 'backup', level: 'warning', detail });
    return false;
  }
}

/** Whether the new vault has all that it can take, but for the photos that the old one lacks, too. */
function isAsWhole(result: BackupResult): boolean {
  if (!result.ok) return result.error !== 'request_failed';
  const { photos } = result;
  return failedOf(photos) <= (backupSettings().failedPhotos ?? 0) && !arePhotosWaiting(photos);
}

/**
 * Backs up together with what other phones have put into the vault. It keeps only the newest
 * backups: three of this phone would else push theirs out. Only a sync takes them over.
 */
export async function backUpWithOthers(
  keys: BackupKeys,
  contents: Contents = {},
): Promise<BackupResult> {
  const joined = await withOthers(keys, contents);
  return joined.ok ? backUpTo(keys, joined.contents) : joined;
}

async function withOthers(
  keys: BackupKeys,
  contents: Contents,
): Promise<{ readonly ok: true; readonly contents: Contents } | BackupError> {
  const vault = await checkVaultWritable(keys.vaultToken);
  if (!vault.ok) return vault;

  let news: Awaited<ReturnType<typeof pullUnseen>>;
  try {
    news = await pullUnseen(keys, vault.backups);
  } catch (error) {
    return vaultFailure(error, keys.vaultToken, 'download');
  }
  if (news.isNewer) return { ok: false, error: 'newer_format' };
  if (news.taken === 0) return { ok: true, contents };
  const stateNow = stateWith(news, contents.stateNow);
  return { ok: true, contents: { ...contents, stateNow, isMerged: true } };
}

/** The state of the store as a sync would leave it. */
function stateWith(news: VaultNews, stateNow = useStore.getState): () => StoreState {
  const merge = (own: Snapshot) => syncMergeSnapshots(own, news.state);
  let state: StoreState | undefined;
  let merged: StoreState | undefined;
  return () => {
    const now = stateNow();
    if (merged && now === state) return merged;
    state = now;
    const synced = { ...now, ...mergedState(now, merge, { issues: [] }, nowIso()) };
    const { cloudBackup } = synced;
    const own = backupStateOf(synced);
    const passthrough = keepPassthrough(cloudBackup.passthrough, news.passthrough, own);
    merged = { ...synced, cloudBackup: { ...cloudBackup, passthrough } };
    return merged;
  };
}

type Contents = {
  /** What to back up: asked for twice, as the user goes on working while photos are uploaded. */
  readonly stateNow?: () => StoreState;
  /** Whether that holds more than the store does. */
  readonly isMerged?: boolean;
  /** The photos to include, whatever the settings say. */
  readonly photoKeys?: ReadonlySet<string>;
  /** What was uploaded of them just before. */
  readonly uploaded?: BackupPhotos;
};

/** Backs up into any vault that this version may write to. */
export async function backUpTo(
  keys: BackupKeys,
  { isMerged = false, photoKeys, stateNow = useStore.getState, uploaded }: Contents = {},
): Promise<BackupResult> {
  const { key, vaultToken } = keys;
  const isWanted = sessionTest();
  const vault = await checkVaultWritable(vaultToken);
  if (!vault.ok) return vault;

  const { manifest, photos } = uploaded ?? (await withPhotos(keys, stateNow(), photoKeys));
  const sealed = await sealState(key, uploadStateOf(stateNow()), manifest);
  if (sealed.length > BACKUP_MAX_BYTES) {
    return { ok: false, error: 'too_large', sizeBytes: sealed.length };
  }

  // Whoever signs in next must not go on with the backup of a user who has deleted everything.
  if (!isWanted()) return { ok: false, error: 'no_secret' };
  let backup: BackupSummary;
  try {
    const reply = await api.uploadBackup(vaultToken, {
      formatVersion: BACKUP_FORMAT_VERSION,
      ciphertext: await toBase64(sealed),
      // An empty list says that there are no photos; none would say nothing of them.
      ...(manifest && { blobIds: [...new Set(manifest.map(({ blobId }) => blobId))] }),
    });
    backup = reply.backup;
  } catch (error) {
    return vaultFailure(error, vaultToken, 'upload');
  }

  // The code may have been changed meanwhile: what the new vault holds is another matter.
  const outcome = await checked(keys, { manifest, photos });
  if (await isOwnVault(vaultToken)) {
    noteBackup(backup);
    noteFailedPhotos(outcome);
  }
  if (!isMerged && isWanted()) rememberSeen([backup.id]);
  return { ok: true, backup, photos: outcome, manifest };
}

function failedOf(photos: PhotoOutcome | undefined): number {
  if (!photos) return 0;
  return 'error' in photos ? photos.failed : photos.summary.failed;
}

/** Whether the next backup will have room for photos that this one left out. */
export function arePhotosWaiting(photos: PhotoOutcome | undefined): boolean {
  return photos !== undefined && 'summary' in photos && photos.summary.waiting > 0;
}

function noteFailedPhotos(photos: PhotoOutcome | undefined): void {
  setCloudBackup({ failedPhotos: failedOf(photos) || undefined });
}

/**
 * Tries the photos alone that failed the last time. Gives them for a backup if any has arrived, also
 * before the app was ended: until one lists them, the next of another phone sweeps them away.
 */
export async function retryFailedPhotos(keys: BackupKeys): Promise<BackupPhotos | null> {
  const { failedPhotos } = backupSettings();
  if (failedPhotos === undefined) return null;
  const uploaded = await withPhotos(keys, useStore.getState(), undefined);
  const { photos } = uploaded;
  if (photos && 'error' in photos) return null;
  if (photos && photos.summary.failed < failedPhotos) return uploaded;
  if (await isOwnVault(keys.vaultToken)) noteFailedPhotos(photos);
  return null;
}

/** Tells the user of the newest backup in this phone's own vault. */
export function noteBackup({ createdAt, sizeBytes }: BackupSummary): void {
  setCloudBackup({
    lastBackupAt: createdAt,
    lastBackupSizeBytes: sizeBytes,
    failureStreak: null,
  });
}

/** Has syncs pass over these backups: the store holds all that is in them. */
export function rememberSeen(ids: readonly string[]): void {
  if (ids.length === 0) return;
  setCloudBackup({ syncedBackupIds: rememberBackups(backupSettings().syncedBackupIds ?? [], ids) });
}

type BackupPhotos = {
  readonly manifest?: readonly BackupPhoto[];
  readonly photos?: PhotoOutcome;
};

async function checked(
  keys: BackupKeys,
  { manifest = [], photos }: BackupPhotos,
): Promise<BackupPhotos['photos']> {
  if (!photos || 'error' in photos) return photos;
  try {
    return { summary: await checkUploads(keys, manifest, photos.summary) };
  } catch (error) {
    const { failed, uploaded } = photos.summary;
    return photosFailed(error, failed + uploaded);
  }
}

function photosFailed(error: unknown, failed: number): PhotoOutcome {
  reportHandled(error, { area: 'backup', level: 'warning', detail: { event: 'photos' } });
  return { error: messageOf(error), failed };
}

/** Uploads the photos that go along, and lists them with those that are in the vault already. */
async function withPhotos(
  keys: BackupKeys,
  state: StoreState,
  wanted: ReadonlySet<string> | undefined,
): Promise<BackupPhotos> {
  const { passthrough } = state.cloudBackup;
  const isIncluding = wanted !== undefined || backupSettings().includePhotos === true;
  if (!isIncluding && !passthrough?.photos) return {};
  const referenced = await photoKeysIn(inPhotoOrder(uploadStateOf(state)));
  const carried = carriedPassthroughPhotos(passthrough, referenced);
  if (!isIncluding) {
    if (carried.length === 0) return {};
    return { manifest: await carryBackupPhotos(keys.vaultToken, carried) };
  }
  const photoKeys = wanted ?? referenced;
  try {
    const { manifest, summary } = await uploadBackupPhotos(keys, photoKeys, carried);
    return { manifest, photos: { summary } };
  } catch (error) {
    // The vault deletes what its next backups don't list.
    const { manifest, missing } = await photosLastSeen(keys, photoKeys, carried);
    return {
      manifest: manifest.length > 0 ? manifest : undefined,
      photos: photosFailed(error, missing),
    };
  }
}

/**
 * Seals a backup. After some years the records outgrow what the server takes; then the oldest
 * receipts go without the text of their photos, the only thing in them that can be read anew.
 */
async function sealState(
  key: Bytes,
  state: Snapshot,
  manifest: readonly BackupPhoto[] | undefined,
): Promise<Bytes> {
  const envelope = JSON.stringify({
    formatVersion: BACKUP_FORMAT_VERSION,
    minReaderVersion: BACKUP_MIN_READER_VERSION,
    createdAt: nowIso(),
  });
  const frame = [
    `${envelope.slice(0, -1)},"state":`,
    manifest ? `,"photos":${JSON.stringify(manifest)}}` : '}',
  ] as const;
  const sealed = async (contents: Snapshot) =>
    sealBackup(key, await backupTextInSteps(contents, frame));

  const whole = await sealed(state);
  const excess = whole.length - BACKUP_MAX_BYTES;
  let smaller = whole;
  // Compressed, text takes about half a byte for a character. Each try then tells better.
  let characters = excess * 2;
  for (let isAll = false; smaller.length > BACKUP_MAX_BYTES && !isAll;) {
    const shortened = withoutOldTexts(state, characters);
    isAll = shortened.isAll;
    smaller = await sealed(shortened.state);
    const saved = Math.max(1, whole.length - smaller.length);
    characters = Math.ceil(characters * Math.max(1.1, (1.05 * excess) / saved));
  }
  return smaller;
}
