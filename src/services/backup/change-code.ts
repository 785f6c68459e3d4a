import {
  cancelRecoveryCodeRotation,
  finishRecoveryCodeRotation,
  isNewCodeUnsaved,
  isRotationCancellable,
  isRotationUnfinished,
  rotationVaultSecrets,
  runRecoveryCodeRotation,
  type RecoveryCodeRotation,
  type RotationFailure,
  type RotationPorts,
} from '@/domain/backup/code-rotation';
import { formatRecoveryCode, hexToSecret, parseRecoveryCode } from '@/domain/backup/recovery-code';
import { sentence } from '@/domain/text/phrases';
import { sessionTest } from '@/store/still-wanted';
import { holdPhotoCleanup } from '../photos/photo-cleanup';
import { describeBackupError, type BackupError, type NoBackups } from './backup-errors';
import { holdBackupLock } from './backup-lock';
import { joinOtherPhones } from './backup-setup';
import {
  destroyRotationRecord,
  isCodeOfOwn,
  loadRecoverySecret,
  loadRotationRecord,
  saveRotationRecord,
} from './recovery-secret';
import { listBackups } from './restore';
import { forgetClosing, keysOf, rotationPorts } from './rotation-ports';
import { backupSettings, deleteVault, ownVaultWritable } from './vault';

/** Why the recovery code could not be changed. */
export type RotationError =
  | RotationFailure
  | { readonly ok: false; readonly error: 'busy' | 'newer_format' | 'code_changed' }
  | { readonly ok: false; readonly error: 'request_failed'; readonly message: string };

type Done = { readonly ok: true } | RotationError;

const CODE_CHANGED = { ok: false, error: 'code_changed' } as const;

let isRunning = false;

/** One change at a time, with syncs and the cleaning up of photos out of the way. */
async function alone<Result extends { readonly ok: boolean }>(
  run: (ports: RotationPorts) => Promise<Result>,
): Promise<Result | RotationError> {
  if (isRunning) return { ok: false, error: 'busy' };
  isRunning = true;
  const releases = [holdBackupLock(), holdPhotoCleanup()];
  try {
    const result = await run(rotationPorts());
    // Another phone was first. Its code is the one to go on with, and this change leads nowhere.
    return result.ok || !backupSettings().codeChanged ? result : CODE_CHANGED;
  } finally {
    for (const release of releases) release();
    isRunning = false;
  }
}

/**
 * Prepares a new recovery code, or goes on where that was interrupted. The old one stays in use
 * until the user has saved the new one: see `finishRotation`.
 */
export function rotateRecoveryCode(): Promise<
  { readonly ok: true; readonly code: string } | RotationError
> {
  return alone(async (ports) => {
    // A record that can't be read ends the first step, which tells why.
    const isNew = await ports.loadRecord().then(
      (record) => record === null,
      () => false,
    );
    const obstacle = isNew ? await obstacleToStart() : null;
    if (obstacle) return obstacle;
    const result = await runRecoveryCodeRotation(ports);
    return result.ok ? { ok: true, code: formatRecoveryCode(hexToSecret(result.secret)) } : result;
  });
}

async function obstacleToStart(): Promise<RotationError | null> {
  const vault = await ownVaultWritable();
  if (vault.ok) return null;
  // Another phone that has changed the code, too, would go on under that one.
  const { error } = vault;
  if (error === 'code_changed' || error === 'newer_format' || error === 'no_secret') {
    return { ok: false, error };
  }
  const message = vault.error === 'request_failed' ? vault.message : describeBackupError(vault);
  return { ok: false, error: 'request_failed', message };
}

/** Only while the old code is in use: see `isRotationCancellable`. */
export function cancelRotation(): Promise<Done> {
  return alone(cancelRecoveryCodeRotation);
}

/** Goes over to the new code, and deletes the backups under the old one. */
export function finishRotation(): Promise<Done> {
  return alone(async (ports) => {
    const result = await finishRecoveryCodeRotation(ports);
    if (result.ok) await forgetClosing();
    return result;
  });
}

/** A change of the code that is under way, or whose new code the user has yet to save. */
export function loadRotation(): Promise<RecoveryCodeRotation | null> {
  return loadRotationRecord();
}

/**
 * Ends a switch that was cut short after the user had saved the new code. Whether it is clear now
 * which code is in use.
 */
export async function finishSwitch(): Promise<boolean> {
  if (isRotationUnfinished(await loadRotationRecord())) await rotateRecoveryCode();
  const record = await loadRotationRecord();
  if (record?.phase === 'switched' && record.isSaved) await finishRotation();
  return !isRotationUnfinished(record);
}

/** The new code, when the user has yet to save it. */
export async function pendingNewCode(): Promise<string | null> {
  const record = await loadRotationRecord();
  if (!isNewCodeUnsaved(record)) return null;
  if (record?.phase === 'checked') return formatRecoveryCode(hexToSecret(record.pending));
  const secret = await loadRecoverySecret();
  return secret && formatRecoveryCode(secret);
}

/** Goes on with the code to which another phone has changed. */
export async function adoptRecoveryCode(
  typedCode: string,
): Promise<{ readonly ok: true } | BackupError | NoBackups> {
  const read = parseRecoveryCode(typedCode);
  if (!read.ok) return { ok: false, error: 'invalid_code', reason: read.error };
  if (await isCodeOfOwn(read.secret)) return CODE_CHANGED;
  const isWanted = sessionTest();
  const vault = await listBackups(typedCode);
  if (!vault.ok) return vault;
  if (!isWanted()) return { ok: false, error: 'no_secret' };
  // Groups that were exchanged can make a code that is nobody's: it has an empty vault, too.
  if (vault.backups.length === 0) return { ok: false, error: 'no_backups' };
  await joinOtherPhones(read.secret);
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
 * Deletes what is in the vaults that a change of the code has touched. A change goes on afterwards
 * when the user may have written its new code down. Whether any vault was there.
 */
export async function discardRotationVaults(): Promise<boolean> {
  const record = await loadRotationRecord();
  let isAnyDeleted = false;
  for (const secret of rotationVaultSecrets(record)) {
    const { vaultToken } = await keysOf(secret);
    if (await deleteVault(vaultToken, { retire: false })) isAnyDeleted = true;
  }
  if (record?.phase === 'checked') {
    await saveRotationRecord({ phase: 'prepared', pending: record.pending });
  } else if (isRotationCancellable(record)) await destroyRotationRecord();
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
    case 'step_failed': {
      const isOldInUse = ['upload', 'verify', 'update'].includes(failure.step);
      const comfort = isOldInUse ? 'Your old code still works' : 'Your backups are safe';
      return `${sentence(failure.message)} ${comfort}; try again to finish.`;
    }
    case 'newer_format':
      return 'Your backups were made by a newer version of Velno. Update the app before changing the recovery code. Nothing changed.';
    case 'code_changed':
      return describeBackupError({ ok: false, error: 'code_changed' });
    case 'request_failed':
      return `Couldn’t reach Velno: ${sentence(failure.message)} Your recovery code didn’t change.`;
  }
}
