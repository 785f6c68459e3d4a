import { isEmptyPassthrough, keepPassthrough } from '@/domain/backup/passthrough';
import { syncMergeSnapshots } from '@/domain/merging/sync-merge';
import type { BackupPassthrough } from '@/domain/records/cloud-backup-settings';
import { backupStateOf } from '@/store/backup-state';
import { applyBackupMerge } from '@/store/merges/apply-merge';
import { useStore } from '@/store/store';
import { backupSettings, setCloudBackup, type VaultNews } from './vault';

/** Carries along what of a backup or a file this version can't read. */
export function keepBackupPassthrough(incoming: BackupPassthrough): void {
  const { passthrough: stored } = backupSettings();
  const state = backupStateOf(useStore.getState());
  const passthrough = keepPassthrough(stored, incoming, state);
  if (stored || !isEmptyPassthrough(passthrough)) setCloudBackup({ passthrough });
}

/**
 * Takes over what other phones have backed up, all at once: no edit gets in between. The caller
 * notes that these backups were seen.
 */
export function mergeNews({ includesPhotos, issues, passthrough, state, taken }: VaultNews): void {
  if (taken === 0) return;
  applyBackupMerge((own) => syncMergeSnapshots(own, state), { issues });
  keepBackupPassthrough(passthrough);
  if (includesPhotos) includePhotosToo();
}

/**
 * Includes photos as the user's other phones do, unless the user has chosen here. What is photographed
 * on this phone would else be in no backup, and nobody would expect that.
 */
export function includePhotosToo(): void {
  const { includePhotos, photosChosen } = backupSettings();
  if (includePhotos || photosChosen) return;
  // The photos are in no backup yet, so the next one is due.
  setCloudBackup({ includePhotos: true, lastSyncFingerprint: undefined });
}
