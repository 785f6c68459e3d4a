import { z } from 'zod';
import { messageOf } from '../values/message-of';

// A change of the recovery code moves the backups into a new vault. Each step is written down once
// it is done, so that a change that was interrupted can go on, and doing a step again does no harm.
// The old code opens the old backups until the user has saved the new one.

/** A recovery secret, as the record of a change holds it. */
const HexSecretSchema = z.string().regex(/^[0-9a-f]{32}$/, 'must be a 32-character hex secret');
const pending = HexSecretSchema;
const previous = HexSecretSchema;

/** How far a change of the recovery code has come. */
export const RecoveryCodeRotationSchema = z.discriminatedUnion('phase', [
  /** A new secret is chosen. */
  z.object({ phase: z.literal('prepared'), pending }),
  /** Its vault holds a backup. */
  z.object({ phase: z.literal('uploaded'), pending, backupId: z.string().min(1).max(64) }),
  /** That backup was read back. The new secret may be this phone's by now. */
  z.object({ phase: z.literal('switching'), pending, previous }),
  /** It is. The old backups stay until the user has saved the new code. */
  z.object({ phase: z.literal('switched'), previous }),
  /** They are gone. */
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

export type RotationStep = 'prepare' | 'upload' | 'verify' | 'switch' | 'retire_old';

const NEXT_STEPS = {
  prepared: 'upload',
  uploaded: 'verify',
  switching: 'switch',
  switched: 'retire_old',
  retired: null,
} as const;

export function nextRotationStep(record: Rotation): RotationStep | null {
  return record ? NEXT_STEPS[record.phase] : 'prepare';
}

/** Whether the old code is still the one in use. */
export function isRotationCancellable(record: Rotation): boolean {
  return record?.phase === 'prepared' || record?.phase === 'uploaded';
}

/** Whether the new code is not yet in use. Once it is, the user only has to save it. */
export function isRotationUnfinished(record: Rotation): boolean {
  return record !== null && record.phase !== 'switched' && record.phase !== 'retired';
}

/** Whether the secret in use is the one that a change has brought. */
export function isNewSecret(record: Rotation, active: string | null): boolean {
  if (record?.phase === 'switching') return record.pending === active;
  return record !== null && !isRotationUnfinished(record);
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
  /** Backs up under the code in use what other phones have put into the old vault since. */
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

function stepFailed(step: RotationStep | 'cancel', error: unknown): RotationFailure {
  return { ok: false, error: 'step_failed', step, message: messageOf(error) };
}

type Advanced = { readonly ok: true; readonly record: RecoveryCodeRotation } | RotationFailure;

/** Takes the next step towards the new code, and writes it down. */
async function advance(record: Rotation, ports: RotationPorts): Promise<Advanced> {
  const reach = async (reached: RecoveryCodeRotation): Promise<Advanced> => {
    await ports.saveRecord(reached);
    return { ok: true, record: reached };
  };

  if (!record) {
    const active = await ports.loadActiveSecret();
    if (active === null) return NO_SECRET;
    let secret = ports.newSecret();
    while (secret === active) secret = ports.newSecret();
    return reach({ phase: 'prepared', pending: secret });
  }
  if (record.phase === 'prepared') {
    const backupId = await ports.uploadBackup(record.pending);
    return reach({ ...record, phase: 'uploaded', backupId });
  }
  if (record.phase === 'uploaded') {
    const { backupId, pending: secret } = record;
    if (!(await ports.verifyBackup(secret, backupId))) {
      await ports.saveRecord({ phase: 'prepared', pending: secret });
      return { ok: false, error: 'verify_failed' };
    }
    const active = await ports.loadActiveSecret();
    if (active === null) return NO_SECRET;
    return reach({ phase: 'switching', pending: secret, previous: active });
  }
  if (record.phase === 'switching') return switchSecret(record, ports, reach);
  return { ok: true, record };
}

async function switchSecret(
  { pending: secret, previous: old }: Extract<RecoveryCodeRotation, { phase: 'switching' }>,
  ports: RotationPorts,
  reach: (record: RecoveryCodeRotation) => Promise<Advanced>,
): Promise<Advanced> {
  const active = await ports.loadActiveSecret();
  // A third code was set up or taken over since: its vault has yet to go along.
  if (active !== old && active !== secret) return reach({ phase: 'prepared', pending: secret });
  await ports.saveActiveSecret(secret);
  if ((await ports.loadActiveSecret()) !== secret) throw new Error('The new code was not saved.');
  await ports.takeOverPhotos(secret);
  return reach({ phase: 'switched', previous: old });
}

/** Changes the code, from wherever an earlier run has come to. Gives the secret then in use. */
export async function runRecoveryCodeRotation(
  ports: RotationPorts,
): Promise<{ readonly ok: true; readonly secret: string } | RotationFailure> {
  let record: Rotation = null;
  try {
    record = await ports.loadRecord();
    while (!record || isRotationUnfinished(record)) {
      const step = await advance(record, ports);
      if (!step.ok) return step;
      record = step.record;
    }
    const secret = await ports.loadActiveSecret();
    return secret === null ? NO_SECRET : { ok: true, secret };
  } catch (error) {
    return stepFailed(nextRotationStep(record) ?? 'retire_old', error);
  }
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

/** Deletes the backups under the old code. Only the user can tell that the new one is saved. */
export async function finishRecoveryCodeRotation(
  ports: RotationPorts,
): Promise<{ readonly ok: true } | RotationFailure> {
  try {
    const record = await ports.loadRecord();
    if (isRotationUnfinished(record)) throw new Error('The new code isn’t in use yet.');
    if (record?.phase === 'switched') {
      await ports.emptyOldVault(record.previous);
      await ports.deleteVault(record.previous, { retire: true });
      await ports.saveRecord({ phase: 'retired' });
    }
    await ports.saveRecord(null);
    return { ok: true };
  } catch (error) {
    return stepFailed('retire_old', error);
  }
}
