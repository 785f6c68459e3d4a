import type { Bytes } from '@/platform/bytes';
import type { BackupResult } from './back-up';

const NOT_YET = 'Not built yet';

/** A new code that the user has yet to write down. Nothing of it is stored. */
export type BackupSetup = { readonly secret: Bytes; readonly code: string };

/**
 * Switches backup on with the stored code. Without one, or when another phone replaced it, nothing
 * is switched on: the user first has to save the new code that this gives.
 */
export async function turnOnBackup(): Promise<BackupSetup | null> {
  throw new Error(NOT_YET);
}

/** Makes the code of a set-up this phone's own, and the first backup under it. */
export async function finishBackupSetup(_secret: Bytes): Promise<BackupResult> {
  throw new Error(NOT_YET);
}

/** The code, the vault and its backups stay. */
export function disableBackup(): void {
  throw new Error(NOT_YET);
}

export function setBackupPhotos(_isOn: boolean): void {
  throw new Error(NOT_YET);
}

export async function hasRecoverySecret(): Promise<boolean> {
  throw new Error(NOT_YET);
}
