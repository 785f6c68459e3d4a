import { toBackupState } from '@/domain/backup/backup-state';
import { toHex } from '@/domain/values/hex';
import type { Snapshot } from '@/domain/values/snapshot';
import { crypto } from '@/platform/crypto';
import type { StoreState } from './state';
import { backupTextInSteps } from './stored-text';

/** What the phone's own backups hold, without what they carry along for newer versions. */
export function backupStateOf(state: StoreState): Snapshot {
  return toBackupState({ ...state });
}

/**
 * A hash of stored values, to tell later whether any of them has changed. It is made of the texts
 * that the last save left: a hash of all records alone takes a phone seconds.
 */
export async function backupFingerprint(values: Snapshot): Promise<string> {
  return toHex(await crypto.sha256(await backupTextInSteps(values)));
}
