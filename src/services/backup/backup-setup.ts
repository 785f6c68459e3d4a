import { formatRecoveryCode, hexToSecret } from '@/domain/backup/recovery-code';
import { isBeyondSyncHorizon } from '@/domain/merging/sync-deletions';
import type { Bytes } from '@/platform/bytes';
import { nowIso } from '@/platform/clock';
import { reportHandledAs } from '../error-reports/reporter';
import { backUpNow, type BackupResult } from './back-up';
import {
  destroyRotationRecord,
  loadRecoverySecret,
  loadRotationRecord,
  newRecoverySecret,
  saveRecoverySecret,
} from './recovery-secret';
import { deriveBackupKeys } from './sealing';
import { backupSettings, deleteVault, setCloudBackup } from './vault';

/** A new code that the user has yet to write down. Nothing of it is stored. */
export type BackupSetup = { readonly secret: Bytes; readonly code: string };

export function startBackupSetup(): BackupSetup {
  const secret = newRecoverySecret();
  return { secret, code: formatRecoveryCode(secret) };
}

/**
 * Switches backup on with the stored code. Without one, or when another phone replaced it, nothing
 * is switched on: the user first has to save the new code that this gives. Rejects when nobody can
 * tell whether there is one: a set-up would replace a good code.
 */
export async function turnOnBackup(): Promise<BackupSetup | null> {
  const isSetUp = await hasRecoverySecret();
  if (!isSetUp || backupSettings().codeChanged) return startBackupSetup();
  // Had the app ended in the set-up, nothing would ever be backed up by itself. A user who has
  // backed up before may not want that, also where those backups are deleted.
  const isFirst = backupSettings().syncedBackupIds === undefined;
  setCloudBackup({ enabled: true, ...(isFirst && { autoSync: true }) });
  return null;
}

/** Makes the code of a set-up this phone's own, and the first backup under it. Syncs make the rest. */
export async function finishBackupSetup(secret: Bytes): Promise<BackupResult> {
  await takeOverSecret(secret);
  setCloudBackup({ autoSync: true });
  return backUpNow();
}

/** Gives up a change of the code to one that nobody will use. */
async function giveUpChange(): Promise<void> {
  const rotation = await loadRotationRecord();
  if (!rotation || !('pending' in rotation)) return;
  const { vaultToken } = await deriveBackupKeys(hexToSecret(rotation.pending));
  const detail = { event: 'keyRotation', operation: 'giveUp' };
  await deleteVault(vaultToken, { retire: false }).catch(
    reportHandledAs('backup', { level: 'warning', detail }),
  );
  await destroyRotationRecord();
}

/** Backs up under this code from now on. What the phone has backed up so far is not in its vault. */
async function takeOverSecret(secret: Bytes): Promise<void> {
  await giveUpChange();
  await saveRecoverySecret(secret);
  // What lies in it counts in full, however old: syncs with another vault say nothing of it.
  setCloudBackup({ enabled: true, codeChanged: false, lastSyncAt: null });
  forgetBackups();
}

/**
 * Does that for the code of other phones. One that was away for over a year goes on asking before it
 * syncs: it may still have what they deleted, and have forgotten by now.
 */
export async function joinOtherPhones(secret: Bytes): Promise<void> {
  const { lastSyncAt } = backupSettings();
  await takeOverSecret(secret);
  if (isBeyondSyncHorizon(lastSyncAt, nowIso())) setCloudBackup({ lastSyncAt });
}

/** Has the next sync upload everything, whatever was uploaded elsewhere. */
export function forgetBackups(): void {
  setCloudBackup({
    lastSyncFingerprint: undefined,
    failedPhotos: undefined,
    lastBackupAt: null,
    lastBackupSizeBytes: null,
  });
}

/** The code, the vault and its backups stay. */
export function disableBackup(): void {
  setCloudBackup({ enabled: false });
}

/** Photos that are included from now on are in no backup yet, so the next sync has to upload. */
export function setBackupPhotos(isOn: boolean): void {
  setCloudBackup({
    includePhotos: isOn,
    photosChosen: true,
    failedPhotos: undefined,
    ...(isOn && { lastSyncFingerprint: undefined }),
  });
}

export async function hasRecoverySecret(): Promise<boolean> {
  return (await loadRecoverySecret()) !== null;
}
