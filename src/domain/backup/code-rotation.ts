import { z } from 'zod';
import { messageOf } from '../values/message-of';

// A change of the recovery code fills a vault for a new code, and then waits: the old code stays in
// use until the user has saved the new one. Only then does the phone switch, and the old vault go.
// Each step is written down once it is done, so that a change that was interrupted can go on, and
// doing a step again does no harm.

/** A recovery secret, as the record of a change holds it. */
const HexSecretSchema = z.string().regex(/^[0-9a-f]{32}$/, 'must be a 32-character hex secret');
const pending = HexSecretSchema;
const previous = HexSecretSchema;

/** Absent in what earlier versions left: they switched before the user had saved the new code. */
const isSaved = z.literal(true).optional();

/** How far a change of the recovery code has come. */
export const RecoveryCodeRotationSchema = z.discriminatedUnion('phase', [
  /** A new secret is chosen. */
  z.object({ phase: z.literal('prepared'), pending }),
  /** Its vault holds a backup. */
  z.object({ phase: z.literal('uploaded'), pending, backupId: z.string().min(1).max(64) }),
  /** That backup was read back. It is for the user to save the new code. */
  z.object({ phase: z.literal('checked'), pending }),
  /** The new secret may be this phone's by now. */
  z.object({ phase: z.literal('switching'), pending, previous, isSaved }),
  /** It is. The old backups are still there. */
  z.object({ phase: z.literal('switched'), previous, isSaved }),
  /** They are gone, but the user has yet to save the new code. Only earlier versions left this. */
  z.object({ phase: z.literal('retired') }),
]);
export type RecoveryCodeRotation = z.infer<typeof RecoveryCodeRotationSchema>;
type Rotation = RecoveryCodeRotation | null;

/** Reads a stored record. A damaged one counts as none. */
export function parseRecoveryCodeRotation(text: string | null): Rotation {
  try {
    return RecoveryCodeRotationSchema.parse(JSON.parse(text ?? ''));
  } catch {
    return null;
  }
}

export type RotationStep = 'prepare' | 'upload' | 'verify' | 'update' | 'switch' | 'retire_old';

const NEXT_STEPS = {
  prepared: 'upload',
  uploaded: 'verify',
  checked: 'update',
  switching: 'switch',
  switched: 'retire_old',
  retired: null,
} as const;

export function nextRotationStep(record: Rotation): RotationStep | null {
  return record ? NEXT_STEPS[record.phase] : 'prepare';
}

/** Whether the old code is still the one in use. */
export function isRotationCancellable(record: Rotation): boolean {
  return record !== null && ['prepared', 'uploaded', 'checked'].includes(record.phase);
}

/** Whether nobody can tell which code is in use. Syncs wait for that. */
export function isRotationUnfinished(record: Rotation): boolean {
  return record?.phase === 'switching';
}

/** Whether there is a new code that the user has yet to save. */
export function isNewCodeUnsaved(record: Rotation): boolean {
  if (record?.phase === 'switched') return !record.isSaved;
  return record?.phase === 'checked' || record?.phase === 'retired';
}

/** The secrets of all vaults that a change has touched, but for the one of the code in use. */
export function rotationVaultSecrets(record: Rotation): string[] {
  if (!record) return [];
  return [
    ...('pending' in record ? [record.pending] : []),
    ...('previous' in record ? [record.previous] : []),
  ];
}

/** What a change of the code does outside. Secrets are given as hexadecimal digits. */
export type RotationPorts = {
  loadRecord(): Promise<Rotation>;
  saveRecord(record: Rotation): Promise<void>;
  loadActiveSecret(): Promise<string | null>;
  saveActiveSecret(secret: string): Promise<void>;
  newSecret(): string;
  /** Backs up into the new vault what this phone and the old vault hold. Gives the backup's id. */
  uploadBackup(secret: string): Promise<string>;
  /** Whether the backup can be read back. */
  verifyBackup(secret: string, backupId: string): Promise<boolean>;
  /** Lets later backups find the photos in the new vault. */
  takeOverPhotos(secret: string): Promise<void>;
  /** Backs up under the code in use what has come into the old vault since. */
  emptyOldVault(secret: string): Promise<void>;
  deleteVault(secret: string, options: { readonly retire: boolean }): Promise<void>;
};

export type RotationFailure =
  | { readonly ok: false; readonly error: 'no_secret' | 'verify_failed' | 'not_cancellable' }
  | {
      readonly ok: false;
      readonly error: 'step_failed';
      readonly step: RotationStep | 'cancel';
      readonly message: string;
    };

const NO_SECRET = { ok: false, error: 'no_secret' } as const;
const VERIFY_FAILED = { ok: false, error: 'verify_failed' } as const;

function stepFailed(step: RotationStep | 'cancel', error: unknown): RotationFailure {
  return { ok: false, error: 'step_failed', step, message: messageOf(error) };
}

type Reached = { readonly ok: true; readonly record: Rotation } | RotationFailure;

/** Takes the next step, and writes it down. */
async function advance(record: Rotation, ports: RotationPorts): Promise<Reached> {
  const reach = async (reached: Rotation): Promise<Reached> => {
    await ports.saveRecord(reached);
    return { ok: true, record: reached };
  };
  switch (record?.phase) {
    case undefined: {
      const active = await ports.loadActiveSecret();
      if (active === null) return NO_SECRET;
      let secret = ports.newSecret();
      while (secret === active) secret = ports.newSecret();
      return reach({ phase: 'prepared', pending: secret });
    }
    case 'prepared': {
      const backupId = await ports.uploadBackup(record.pending);
      return reach({ ...record, phase: 'uploaded', backupId });
    }
    case 'uploaded': {
      const { backupId, pending: secret } = record;
      const isWhole = await ports.verifyBackup(secret, backupId);
      await ports.saveRecord({ phase: isWhole ? 'checked' : 'prepared', pending: secret });
      return isWhole ? { ok: true, record: { phase: 'checked', pending: secret } } : VERIFY_FAILED;
    }
    case 'checked': {
      // Days of work may lie between that backup and this step.
      const backupId = await ports.uploadBackup(record.pending);
      if (!(await ports.verifyBackup(record.pending, backupId))) return VERIFY_FAILED;
      const active = await ports.loadActiveSecret();
      if (active === null) return NO_SECRET;
      return reach({ ...record, phase: 'switching', previous: active, isSaved: true });
    }
    case 'switching':
      return reach(await switchSecret(record, ports));
    case 'switched':
      if (!record.isSaved) return reach({ ...record, isSaved: true });
      await ports.emptyOldVault(record.previous);
      await ports.deleteVault(record.previous, { retire: true });
      return reach(null);
    case 'retired':
      return reach(null);
  }
}

/** Makes the new secret this phone's, unless the user has yet to save it, or set up a third one. */
async function switchSecret(
  { pending: secret, previous: old, ...rest }: Extract<Rotation, { phase: 'switching' }>,
  ports: RotationPorts,
): Promise<RecoveryCodeRotation> {
  const active = await ports.loadActiveSecret();
  if (active !== secret) {
    if (active !== old || !rest.isSaved) return { phase: 'checked', pending: secret };
    await ports.saveActiveSecret(secret);
    if ((await ports.loadActiveSecret()) !== secret) throw new Error('The new code was not saved.');
  }
  await ports.takeOverPhotos(secret);
  return { ...rest, phase: 'switched', previous: old };
}

/** Goes on from wherever an earlier run has come to, while `isWanted`. */
async function advanceWhile<Result>(
  isWanted: (record: Rotation) => boolean,
  ports: RotationPorts,
  end: (record: Rotation) => Result | Promise<Result>,
): Promise<Result | RotationFailure> {
  let record: Rotation = null;
  try {
    record = await ports.loadRecord();
    while (isWanted(record)) {
      const reached = await advance(record, ports);
      if (!reached.ok) return reached;
      record = reached.record;
    }
    return await end(record);
  } catch (error) {
    return stepFailed(nextRotationStep(record) ?? 'retire_old', error);
  }
}

/** Makes a vault for a new code, and checks it. Gives the new secret, which the user is to save. */
export function runRecoveryCodeRotation(
  ports: RotationPorts,
): Promise<{ readonly ok: true; readonly secret: string } | RotationFailure> {
  const isYetToCheck = (record: Rotation) =>
    record === null || ['prepared', 'uploaded', 'switching'].includes(record.phase);
  return advanceWhile(isYetToCheck, ports, async (record) => {
    const secret = record?.phase === 'checked' ? record.pending : await ports.loadActiveSecret();
    return secret === null ? NO_SECRET : { ok: true, secret };
  });
}

/** Gives a change up, for as long as the old code is in use. */
export async function cancelRecoveryCodeRotation(
  ports: RotationPorts,
): Promise<{ readonly ok: true } | RotationFailure> {
  try {
    const record = await ports.loadRecord();
    if (!record) return { ok: true };
    if (!isRotationCancellable(record)) return { ok: false, error: 'not_cancellable' };
    for (const secret of rotationVaultSecrets(record)) {
      await ports.deleteVault(secret, { retire: false });
    }
    await ports.saveRecord(null);
    return { ok: true };
  } catch (error) {
    return stepFailed('cancel', error);
  }
}

/** Goes over to the new code, and closes the old vault. Only the user can tell that it is saved. */
export function finishRecoveryCodeRotation(
  ports: RotationPorts,
): Promise<{ readonly ok: true } | RotationFailure> {
  const isChecked = (record: Rotation) =>
    record !== null && !['prepared', 'uploaded'].includes(record.phase);
  return advanceWhile(isChecked, ports, (record) => {
    if (record) throw new Error('The new code isn’t ready yet.');
    return { ok: true };
  });
}
