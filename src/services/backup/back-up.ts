import type { BackupSummary } from '@/domain/server/backup-vault';
import type { BackupError } from './backup-errors';

/** What became of the photos of a backup. Each counts once, however many records show it. */
export type PhotoUploadSummary = {
  /** Photos in the vault after this backup. */
  readonly listed: number;
  readonly uploaded: number;
  readonly tooLarge: number;
  readonly overQuota: number;
  readonly failed: number;
};

export type BackupResult =
  | {
      readonly ok: true;
      readonly backup: BackupSummary;
      /** Only when photos are included. */
      readonly photos?: { readonly summary: PhotoUploadSummary } | { readonly error: string };
    }
  | BackupError;

const NOT_YET = 'Not built yet';

/** Backs up into the vault of this phone's own code. */
export async function backUpNow(): Promise<BackupResult> {
  throw new Error(NOT_YET);
}
