import type { BackupPhoto } from '@/domain/backup/backup-photos';
import {
  cancelRecoveryCodeRotation,
  finishRecoveryCodeRotation,
  isNewSecret,
  isRotationUnfinished,
  rotationVaultSecrets,
  runRecoveryCodeRotation,
  type RecoveryCodeRotation,
  type RotationFailure,
  type RotationPorts,
} from '@/domain/backup/code-rotation';
import { vaultWriteGate } from '@/domain/backup/format-version';
import { EMPTY_PASSTHROUGH } from '@/domain/backup/passthrough';
import { withPassthroughPhotos } from '@/domain/backup/passthrough-photos';
import { formatRecoveryCode, parseRecoveryCode } from '@/domain/backup/recovery-code';
import type { BackupSummary } from '@/domain/server/backup-vault';
import { plural, sentence } from '@/domain/text/phrases';
import { fromHex, toHex } from '@/domain/values/hex';
import { keyValue } from '@/platform/key-value';
import { sessionTest } from '@/store/still-wanted';
import { saveNow, useStore } from '@/store/store';
import { holdPhotoCleanup } from '../photos/photo-cleanup';
import { api } from '../server/api';
import { ApiError } from '../server/api-error';
import {
  backUpWithOthers,
  noteBackup,
  rememberSeen,
  uploadBackup,
  uploadStateOf,
  type BackupResult,
} from './back-up';
import { describeBackupError, type BackupError, type NoBackups } from './backup-errors';
import { holdBackupLock } from './backup-lock';
import { forgetBackups, takeOverSecret } from './backup-setup';
import { fromBase64, photoKeysIn } from './in-steps';
import { mergeNews } from './merge-news';
import { rescueBackupPhotos } from './photo-blobs';
import {
  destroyRotationRecord,
  loadRecoverySecret,
  loadRotationRecord,
  newRecoverySecret,
  saveRecoverySecret,
  saveRotationRecord,
} from './recovery-secret';
import { listBackups } from './restore';
import { deriveBackupKeys, openBlob, type BackupKeys } from './sealing';
import {
  backupSettings,
  checkVaultWritable,
  decodePayload,
  deleteVault,
  isOwnVault,
  isVaultRetired,
  pullUnseen,
  setCloudBackup,
  type VaultNews,
} from './vault';

/** Why the recovery code could not be changed. */
export type RotationError =
  | RotationFailure
  | { readonly ok: false; readonly error: 'busy' | 'newer_format' | 'code_changed' }
  | { readonly ok: false; readonly error: 'request_failed'; readonly message: string };

type Done = { readonly ok: true } | RotationError;

/** Says that this phone has asked to close its old vault, should the reply never come. */
const CLOSING = 'velno.closingOldVault';

const keysOf = (secret: string): Promise<BackupKeys> => deriveBackupKeys(fromHex(secret));

async function ownSecret(): Promise<string | null> {
  const secret = await loadRecoverySecret();
  return secret && toHex(secret);
}

/** Ends a step. */
function fail(failure: BackupError): never {
  throw new Error(describeBackupError(failure));
}

async function ownKeys(): Promise<BackupKeys> {
  const secret = await loadRecoverySecret();
  return secret ? deriveBackupKeys(secret) : fail({ ok: false, error: 'no_secret' });
}

/**
 * Merges what other phones have put into a vault that is about to go, whatever the user chose for
 * syncs.
 */
async function takeOut(keys: BackupKeys, backups: readonly BackupSummary[]): Promise<VaultNews> {
  // This version may be able to read a newer backup, and yet not to take along all that is in it.
  if (!vaultWriteGate(backups).ok) fail({ ok: false, error: 'newer_format' });
  const news = await pullUnseen(keys, backups);
  if (news.isNewer) fail({ ok: false, error: 'newer_format' });
  const isOwn = await isOwnVault(keys.vaultToken);
  mergeNews(isOwn ? news : { ...news, passthrough: withPassthroughPhotos(news.passthrough, []) });
  return news;
}

/** The photos to take along from such a vault. Those that only the vault has come to this phone. */
async function photosToTake(
  keys: BackupKeys,
  { passthrough }: VaultNews,
): Promise<ReadonlySet<string>> {
  const places = [...(passthrough.photos ?? []), ...(backupSettings().passthrough?.photos ?? [])];
  const inUse = await photoKeysIn(uploadStateOf(useStore.getState()));
  const kept = await rescueBackupPhotos(keys, places, inUse);
  // What the vault keeps goes first, should there be no room for all.
  return backupSettings().includePhotos ? new Set([...kept, ...inUse]) : kept;
}

type Uploaded = { readonly backup: BackupSummary; readonly photos: readonly BackupPhoto[] };

/** What was uploaded, when nothing of it failed. */
function wholeOf(result: BackupResult): Uploaded {
  if (!result.ok) fail(result);
  const { backup, manifest = [], photos } = result;
  if (photos && 'error' in photos) {
    throw new Error(`Photos couldn’t be backed up: ${photos.error}`);
  }
  const failed = photos?.summary.failed ?? 0;
  if (failed > 0) {
    throw new Error(`${plural(failed, 'photo')} couldn’t be uploaded.`);
  }
  return { backup, photos: manifest };
}

/** Has later backups list the photos by their places in the vault that is in use now. */
async function goOnFrom({ backup, photos }: Uploaded): Promise<void> {
  const { passthrough = EMPTY_PASSTHROUGH } = backupSettings();
  setCloudBackup({ passthrough: withPassthroughPhotos(passthrough, photos) });
  noteBackup(backup);
  if (!(await saveNow())) throw new Error('The change couldn’t be saved on this phone.');
}

const isMissing = (error: unknown) =>
  error instanceof ApiError && ['backup_not_found', 'blob_not_found'].includes(error.code);

/** Reads a backup back, and gives where its photos lie; null when anything of it is amiss. */
async function readBack(keys: BackupKeys, backupId: string): Promise<Uploaded | null> {
  const { key, vaultToken } = keys;
  const { backup, ciphertext } = await api.downloadBackup(vaultToken, backupId);
  const decoded = await decodePayload(key, ciphertext);
  if (!decoded.ok) return null;
  const { photos = [] } = decoded.payload;
  const [first] = photos;
  if (!first) return { backup, photos };

  const { blobs } = await api.listBackupBlobs(vaultToken);
  const sizes = new Map(blobs.map(({ id, sizeBytes }) => [id, sizeBytes]));
  if (photos.some(({ blobId, sizeBytes }) => sizes.get(blobId) !== sizeBytes)) return null;
  const blob = await api.downloadBackupBlob(vaultToken, first.blobId);
  const sealed = await fromBase64(blob.ciphertext);
  return sealed && (await openBlob(key, first.blobId, sealed)) ? { backup, photos } : null;
}

async function backupsIn({ vaultToken }: BackupKeys): Promise<readonly BackupSummary[]> {
  const vault = await checkVaultWritable(vaultToken);
  return vault.ok ? vault.backups : fail(vault);
}

/** Whether something was backed up under an old code after the last backup under the new one. */
function isAfterLastBackup({ createdAt }: BackupSummary): boolean {
  const { lastBackupAt } = backupSettings();
  return lastBackupAt === null || Date.parse(createdAt) > Date.parse(lastBackupAt);
}

function rotationPorts(): RotationPorts {
  let verified: Uploaded | null = null;
  return {
    loadRecord: loadRotationRecord,
    saveRecord: (record) => (record ? saveRotationRecord(record) : destroyRotationRecord()),
    loadActiveSecret: ownSecret,
    saveActiveSecret: (secret) => saveRecoverySecret(fromHex(secret)),
    newSecret: () => toHex(newRecoverySecret()),

    async deleteVault(secret, options) {
      if (options.retire) await keyValue.set(CLOSING, 'true');
      // When it is closed, an earlier try has reached the server, and its reply was lost.
      await deleteVault((await keysOf(secret)).vaultToken, options);
    },

    async uploadBackup(secret) {
      const oldKeys = await ownKeys();
      const news = await takeOut(oldKeys, await backupsIn(oldKeys));
      rememberSeen(news.ids);
      const photoKeys = await photosToTake(oldKeys, news);
      return wholeOf(await uploadBackup(await keysOf(secret), { photoKeys })).backup.id;
    },

    async verifyBackup(secret, backupId) {
      // Another phone may have changed the code since: this one would go on under a third.
      await backupsIn(await ownKeys());
      verified = await readBack(await keysOf(secret), backupId).catch((error: unknown) => {
        if (isMissing(error)) return null;
        throw error;
      });
      return verified !== null;
    },

    async takeOverPhotos(secret) {
      if (!verified) {
        const keys = await keysOf(secret);
        const [newest] = (await api.listBackups(keys.vaultToken)).backups;
        verified = newest ? await readBack(keys, newest.id) : null;
      }
      // A damaged one counts for nothing: all is backed up anew before the old vault goes.
      if (verified) {
        rememberSeen([verified.backup.id]);
        await goOnFrom(verified);
      } else {
        forgetBackups();
      }
    },

    async emptyOldVault(secret) {
      const oldKeys = await keysOf(secret);
      try {
        // Phones that still have the old code may back up while this one does.
        for (;;) {
          const { backups } = await api.listBackups(oldKeys.vaultToken);
          const news = await takeOut(oldKeys, backups);
          if (news.ids.length === 0 && !backups.some(isAfterLastBackup)) return;
          const photoKeys = await photosToTake(oldKeys, news);
          // Phones that have the new code already may have backed up under it.
          await goOnFrom(wholeOf(await backUpWithOthers(await ownKeys(), photoKeys)));
          // Not before: when that fails, the next try has to bring them again.
          rememberSeen(news.ids);
        }
      } catch (error) {
        if (!isVaultRetired(error)) throw error;
        // Unless an earlier try has closed it, another phone did, which has a new code of its own by
        // now. The two would go on apart, and nobody notice.
        if ((await keyValue.get(CLOSING)) === null) setCloudBackup({ codeChanged: true });
      }
    },
  };
}

let isRunning = false;

/** One change at a time, with syncs and the cleaning up of photos out of the way. */
async function alone<Result>(
  run: (ports: RotationPorts) => Promise<Result>,
): Promise<Result | RotationError> {
  if (isRunning) return { ok: false, error: 'busy' };
  isRunning = true;
  const releases = [holdBackupLock(), holdPhotoCleanup()];
  try {
    return await run(rotationPorts());
  } finally {
    for (const release of releases) release();
    isRunning = false;
  }
}

/**
 * Changes the recovery code, or goes on with a change that was interrupted. The backups under the
 * old code stay until the user has saved the new one: see `finishRotation`.
 */
export function rotateRecoveryCode(): Promise<
  { readonly ok: true; readonly code: string } | RotationError
> {
  return alone(async (ports) => {
    // A record that can't be read ends the first step, which tells why.
    const isNew = await ports.loadRecord().then((record) => record === null, () => false);
    const obstacle = isNew ? await obstacleToStart() : null;
    if (obstacle) return obstacle;
    const result = await runRecoveryCodeRotation(ports);
    return result.ok ? { ok: true, code: formatRecoveryCode(fromHex(result.secret)) } : result;
  });
}

async function obstacleToStart(): Promise<RotationError | null> {
  const secret = await loadRecoverySecret();
  if (!secret) return { ok: false, error: 'no_secret' };
  const vault = await checkVaultWritable((await deriveBackupKeys(secret)).vaultToken);
  if (vault.ok) return null;
  // Another phone that has changed the code, too, would go on under that one.
  if (vault.error === 'code_changed' || vault.error === 'newer_format') {
    return { ok: false, error: vault.error };
  }
  const message = vault.error === 'request_failed' ? vault.message : describeBackupError(vault);
  return { ok: false, error: 'request_failed', message };
}

/** Only while the old code is in use: see `isRotationCancellable`. */
export function cancelRotation(): Promise<Done> {
  return alone(async (ports) => {
    const result = await cancelRecoveryCodeRotation(ports);
    if (result.ok) forgetBackups();
    return result;
  });
}

/** Deletes the backups under the old code. To be called once the user has saved the new one. */
export function finishRotation(): Promise<Done> {
  return alone(async (ports) => {
    const result = await finishRecoveryCodeRotation(ports);
    if (result.ok) await keyValue.remove(CLOSING);
    return result;
  });
}

/** A change of the code that is under way, or whose new code the user has yet to save. */
export function loadRotation(): Promise<RecoveryCodeRotation | null> {
  return loadRotationRecord();
}

/** The new code, when the user has yet to save it. */
export async function pendingNewCode(): Promise<string | null> {
  const record = await loadRotationRecord();
  if (!record || isRotationUnfinished(record)) return null;
  const secret = await loadRecoverySecret();
  return secret && formatRecoveryCode(secret);
}

/** Goes on with the code to which another phone has changed. */
export async function adoptRecoveryCode(
  typedCode: string,
): Promise<{ readonly ok: true } | BackupError | NoBackups> {
  const read = parseRecoveryCode(typedCode);
  if (!read.ok) return { ok: false, error: 'invalid_code', reason: read.error };
  const isWanted = sessionTest();
  const vault = await listBackups(typedCode);
  if (!vault.ok) return vault;
  if (!isWanted()) return { ok: false, error: 'no_secret' };
  // Groups that were exchanged can make a code that is nobody's: it has an empty vault, too.
  if (vault.backups.length === 0) return { ok: false, error: 'no_backups' };
  await takeOverSecret(read.secret);
  return { ok: true };
}

/**
 * Lets vaults be deleted while nothing is written into them by this phone: a change of the code
 * would fill new ones. Rejects during a change.
 */
export async function withVaultsAtRest<Result>(run: () => Promise<Result>): Promise<Result> {
  const result = await alone(async () => ({ ok: true, value: await run() }) as const);
  if (result.ok) return result.value;
  throw new Error(describeRotationError(result));
}

/**
 * Deletes the vaults that a change of the code has touched, and gives it up. Once the new code is in
 * use, the change stays: only its record lets the user see that code, and later backups need it.
 * Whether any vault was deleted.
 */
export async function discardRotationVaults(): Promise<boolean> {
  const record = await loadRotationRecord();
  let isAnyDeleted = false;
  for (const secret of rotationVaultSecrets(record)) {
    const { vaultToken } = await keysOf(secret);
    if (await deleteVault(vaultToken, { retire: false })) isAnyDeleted = true;
  }
  if (!isNewSecret(record, await ownSecret())) await destroyRotationRecord();
  return isAnyDeleted;
}

/** What the user reads. */
export function describeRotationError(failure: RotationError): string {
  switch (failure.error) {
    case 'busy':
      return 'The recovery code is already being changed.';
    case 'no_secret':
      return 'Cloud backup isn’t set up on this device.';
    case 'verify_failed':
      return 'The new backup couldn’t be read back, so your old code still works. Try again.';
    case 'not_cancellable':
      return 'The new code is already in use, so this can only be finished.';
    case 'step_failed':
      return `${sentence(failure.message)} Your backups are safe; try again to finish.`;
    case 'newer_format':
      return 'Your backups were made by a newer version of Velno. Update the app before changing the recovery code. Nothing changed.';
    case 'code_changed':
      return describeBackupError({ ok: false, error: 'code_changed' });
    case 'request_failed':
      return `Couldn’t reach Velno: ${sentence(failure.message)} Your recovery code didn’t change.`;
  }
}
