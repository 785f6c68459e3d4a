import type { RecoveryCodeRotation } from '@/domain/backup/code-rotation';
import type { BackupError, NoBackups } from './backup-errors';

const NOT_YET = 'Not built yet';

/** Why the recovery code could not be changed. */
export type RotationError = { readonly ok: false } & (
  | {
      readonly error:
        | 'busy'
        | 'no_secret'
        | 'verify_failed'
        | 'not_cancellable'
        | 'newer_format'
        | 'code_changed';
    }
  | { readonly error: 'step_failed'; readonly step: string; readonly message: string }
  | { readonly error: 'request_failed'; readonly message: string }
);

/**
 * Changes the recovery code, or goes on with a change that was interrupted. The backups under the
 * old code stay until the user has saved the new one: see `finishRotation`.
 */
export async function rotateRecoveryCode(): Promise<
  { readonly ok: true; readonly code: string } | RotationError
> {
  throw new Error(NOT_YET);
}

/** Only while the old code is in use: see `isRotationCancellable`. */
export async function cancelRotation(): Promise<{ readonly ok: true } | RotationError> {
  throw new Error(NOT_YET);
}

/** Deletes the backups under the old code. To be called once the user has saved the new one. */
export async function finishRotation(): Promise<{ readonly ok: true } | RotationError> {
  throw new Error(NOT_YET);
}

/** A change of the code that is under way, or whose new code the user has yet to save. */
export async function loadRotation(): Promise<RecoveryCodeRotation | null> {
  throw new Error(NOT_YET);
}

/** The new code, when the user has yet to save it. */
export async function pendingNewCode(): Promise<string | null> {
  throw new Error(NOT_YET);
}

/** Goes on with the code to which another phone has changed. */
export async function adoptRecoveryCode(
  _typedCode: string,
): Promise<{ readonly ok: true } | BackupError | NoBackups> {
  throw new Error(NOT_YET);
}

/** What the user reads. */
export function describeRotationError(_failure: RotationError): string {
  throw new Error(NOT_YET);
}
