import { z } from 'zod';

/** A recovery secret in a record of a code change. */
const HexSecretSchema = z.string().regex(/^[0-9a-f]{32}$/, 'must be a 32-character hex secret');
const pending = HexSecretSchema;
const previous = HexSecretSchema;

/**
 * How far a change of the recovery code has come. Each step is written down once it is done, so
 * that one which was interrupted can go on.
 */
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

/** Whether the old code is still the one in use. */
export function isRotationCancellable(record: RecoveryCodeRotation | null): boolean {
  return record?.phase === 'prepared' || record?.phase === 'uploaded';
}

/** Whether the new code is not yet in use. Afterwards, the user only has to save it. */
export function isRotationUnfinished(record: RecoveryCodeRotation | null): boolean {
  return record !== null && record.phase !== 'switched' && record.phase !== 'retired';
}
