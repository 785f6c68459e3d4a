import type { BackupPhoto } from '@/domain/backup/backup-photos';
import type { RotationPorts } from '@/domain/backup/code-rotation';
import { vaultWriteGate } from '@/domain/backup/format-version';
import { EMPTY_PASSTHROUGH } from '@/domain/backup/passthrough';
import { withPassthroughPhotos } from '@/domain/backup/passthrough-photos';
import { inPhotoOrder } from '@/domain/backup/photo-plans';
import { hexToSecret, secretToHex } from '@/domain/backup/recovery-code';
import type { BackupSummary } from '@/domain/server/backup-vault';
import { plural } from '@/domain/text/phrases';
import { keyValue } from '@/platform/key-value';
import { saveNow, useStore } from '@/store/store';
import { api } from '../server/api';
import { ApiError } from '../server/api-error';
import {
  backUpTo,
  backUpWithOthers,
  noteBackup,
  rememberSeen,
  uploadStateOf,
  type BackupResult,
} from './back-up';
import { describeBackupError, type BackupError } from './backup-errors';
import { forgetBackups } from './backup-setup';
import { fromBase64, photoKeysIn } from './in-steps';
import { mergeNews } from './merge-news';
import { rescueBackupPhotos } from './photo-downloads';
import {
  destroyRotationRecord,
  loadRecoverySecret,
  loadRotationRecord,
  newRecoverySecret,
  saveRecoverySecret,
  saveRotationRecord,
} from './recovery-secret';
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

// A change of the recovery code makes a new vault and empties the old one. In which order, and what
// holds when it breaks off, `code-rotation.ts` of the domain decides; here is what each step does.

/** Says that this phone has asked to close its old vault, should the reply never come. */
const CLOSING = 'velno.closingOldVault';

export const forgetClosing = (): Promise<void> => keyValue.remove(CLOSING);

export const keysOf = (secret: string): Promise<BackupKeys> =>
  deriveBackupKeys(hexToSecret(secret));

async function ownSecret(): Promise<string | null> {
  const secret = await loadRecoverySecret();
  return secret && secretToHex(secret);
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
  const inUse = await photoKeysIn(inPhotoOrder(uploadStateOf(useStore.getState())));
  const kept = await rescueBackupPhotos(keys, places, inUse);
  return backupSettings().includePhotos ? inUse : kept;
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
  setCloudBackup({
    passthrough: withPassthroughPhotos(passthrough, photos),
    failedPhotos: undefined,
    // The next sync uploads the photos for which there was no room.
    lastSyncFingerprint: undefined,
  });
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

export function rotationPorts(): RotationPorts {
  let verified: Uploaded | null = null;
  /** Backups in the old vault, all of which is in the new one. */
  const takenAlong = new Set<string>();
  const noteTaken = (backups: readonly BackupSummary[]) => {
    for (const { id } of backups) takenAlong.add(id);
  };
  return {
    loadRecord: loadRotationRecord,
    saveRecord: (record) => (record ? saveRotationRecord(record) : destroyRotationRecord()),
    loadActiveSecret: ownSecret,
    saveActiveSecret: (secret) => saveRecoverySecret(hexToSecret(secret)),
    newSecret: () => secretToHex(newRecoverySecret()),

    async deleteVault(secret, options) {
      if (options.retire) await keyValue.set(CLOSING, 'true');
      // When it is closed, an earlier try has reached the server, and its reply was lost.
      await deleteVault((await keysOf(secret)).vaultToken, options);
    },

    async uploadBackup(secret) {
      const oldKeys = await ownKeys();
      const backups = await backupsIn(oldKeys);
      const news = await takeOut(oldKeys, backups);
      rememberSeen(news.ids);
      const photoKeys = await photosToTake(oldKeys, news);
      const { backup } = wholeOf(await backUpTo(await keysOf(secret), { photoKeys }));
      noteTaken(backups);
      return backup.id;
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
          if (backups.every(({ id }) => takenAlong.has(id))) return;
          const news = await takeOut(oldKeys, backups);
          const photoKeys = await photosToTake(oldKeys, news);
          // Phones that have the new code already may have backed up under it.
          await goOnFrom(wholeOf(await backUpWithOthers(await ownKeys(), { photoKeys })));
          // Not before: when that fails, the next try has to bring them again.
          rememberSeen(news.ids);
          noteTaken(backups);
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
