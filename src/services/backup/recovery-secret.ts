import {
  parseRecoveryCodeRotation,
  rotationVaultSecrets,
  type RecoveryCodeRotation,
} from '@/domain/backup/code-rotation';
import { hexToSecret, RECOVERY_SECRET_BYTES, secretToHex } from '@/domain/backup/recovery-code';
import { KEY_RENAMES } from '@/domain/storage/storage-names';
import type { Bytes } from '@/platform/bytes';
import { crypto } from '@/platform/crypto';
import { secureItems } from '@/platform/secure-items';
import { deleteSecureKey, secureKeyName } from '@/store/sealed-file/stored-names';

// Whoever has the recovery secret can open every backup. It leaves the phone only as the code that
// the user writes down, so no message of an error here may hold it: those are shown and reported.

const ACCESSIBILITY = 'afterFirstUnlockThisDeviceOnly';
const { backupSecret } = KEY_RENAMES;
const ROTATION_NAME = 'velno.backup.rotation.v1';

const HEX_SECRET = new RegExp(`^[0-9a-f]{${RECOVERY_SECRET_BYTES * 2}}$`, 'i');

export function newRecoverySecret(): Bytes {
  return crypto.randomBytes(RECOVERY_SECRET_BYTES);
}

/**
 * Null when there is none, and when it is damaged: nothing was ever backed up under such a secret.
 * Rejects when nobody can tell.
 */
export async function loadRecoverySecret(): Promise<Bytes | null> {
  const stored = await secureItems.get(await secureKeyName(backupSecret, ACCESSIBILITY));
  if (stored === null || !HEX_SECRET.test(stored)) return null;
  return hexToSecret(stored);
}

export async function saveRecoverySecret(secret: Bytes): Promise<void> {
  const name = await secureKeyName(backupSecret, ACCESSIBILITY);
  await secureItems.set(name, secretToHex(secret), ACCESSIBILITY);
}

export async function destroyRecoverySecret(): Promise<void> {
  await deleteSecureKey(backupSecret);
}

export async function loadRotationRecord(): Promise<RecoveryCodeRotation | null> {
  return parseRecoveryCodeRotation(await secureItems.get(ROTATION_NAME));
}

export async function saveRotationRecord(record: RecoveryCodeRotation): Promise<void> {
  await secureItems.set(ROTATION_NAME, JSON.stringify(record), ACCESSIBILITY);
}

export async function destroyRotationRecord(): Promise<void> {
  await secureItems.remove(ROTATION_NAME);
}

/** Whether a code is in use here, or the new one of this phone's own change. */
export async function isCodeOfOwn(secret: Bytes): Promise<boolean> {
  const [own, rotation] = await Promise.all([loadRecoverySecret(), loadRotationRecord()]);
  const code = secretToHex(secret);
  return (own && secretToHex(own)) === code || rotationVaultSecrets(rotation).includes(code);
}
