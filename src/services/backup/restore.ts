import type { SnapshotMergeSummary } from '@/domain/backup/merge-snapshots';
import type { BackupSummary } from '@/domain/server/backup-vault';
import type { BackupError } from './backup-errors';

const NOT_YET = 'Not built yet';

/** Photos, each counted once, however many records show it. */
export type RestoredPhotos = { readonly restored: number; readonly failed: number };

/** What a backup would bring. */
export type RestorePreview = {
  readonly backup: BackupSummary;
  readonly summary: SnapshotMergeSummary;
  /** Values that can't be read and will be set aside. */
  readonly quarantined: number;
  /** The photos in the backup. */
  readonly photos: number;
  /** Merges the backup into the data as it then is. */
  apply(): Promise<RestoredPhotos>;
};

/** The vault's backups, newest first: of this phone's own code, or of a typed one. */
export async function listBackups(
  _typedCode?: string,
): Promise<{ readonly ok: true; readonly backups: readonly BackupSummary[] } | BackupError> {
  throw new Error(NOT_YET);
}

export async function prepareRestore(
  _backupId: string,
  _typedCode?: string,
): Promise<{ readonly ok: true; readonly preview: RestorePreview } | BackupError> {
  throw new Error(NOT_YET);
}
