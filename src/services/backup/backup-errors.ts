/*
 * Names what can go wrong with a backup as plain values, and puts each failure into words for the
 * user. The `error` field tells the kinds apart, and a kind that needs more detail brings it
 * along, such as the size or the problem with the code. Finding an empty vault has a type of its
 * own, which `describeBackupError` doesn't take: callers deal with it themselves.
 */
import type { RecoveryCodeProblem } from '@/domain/backup/recovery-code';
import { BACKUP_MAX_BYTES } from '@/domain/server/backup-vault';

/** Why a backup could not be made, found or read. */
export type BackupError = { readonly ok: false } & (
  | { readonly error: 'no_secret' | 'wrong_code' | 'unreadable' | 'code_changed' | 'newer_format' }
  | { readonly error: 'too_large'; readonly sizeBytes: number }
  | { readonly error: 'request_failed'; readonly message: string }
  | { readonly error: 'invalid_code'; readonly reason: RecoveryCodeProblem }
);

/** A vault that could be asked, and holds nothing. */
export type NoBackups = { readonly ok: false; readonly error: 'no_backups' };

/**
 * Counts 1024 × 1024 bytes as one megabyte, so 1,572,864 bytes give 1.5.
 */
const megabytes = (bytes: number) => bytes / (1024 * 1024);

/**
 * Typed by the problems themselves, so a new kind of problem doesn't compile until it has a text
 * here.
 */
const CODE_PROBLEMS: Readonly<Record<RecoveryCodeProblem, string>> = {
  wrong_length: 'A recovery code has 27 letters and digits. Check that none are missing.',
  invalid_character:
    'That code has a character recovery codes never use. Check it against your copy.',
  checksum_mismatch: 'One of the characters doesn’t match. Check the code against your copy.',
};

/** What the user reads. */
export function describeBackupError(failure: BackupError): string {
  // There is no default on purpose to keep: with `string` as the return type, a kind of error
  // without a case is found by the type check instead of showing the user nothing.
  switch (failure.error) {
    case 'no_secret':
      return 'Cloud backup isn’t set up on this device. Turn it on, or restore with a recovery code.';
    case 'too_large':
      return `This backup would be ${megabytes(failure.sizeBytes).toFixed(1)} MB, over the ${megabytes(BACKUP_MAX_BYTES)} MB limit. Nothing was uploaded.`;
    case 'request_failed':
      return `Couldn’t reach Velno: ${failure.message}`;
    case 'invalid_code':
      return CODE_PROBLEMS[failure.reason];
    case 'wrong_code':
      return 'This recovery code can’t unlock that backup. Nothing on this device changed.';
    case 'unreadable':
      return 'That backup couldn’t be read. It may come from a newer version of Velno. Nothing on this device changed.';
    case 'code_changed':
      return 'This recovery code was replaced by a new one on another device. Enter the new code. Nothing on this device changed.';
    case 'newer_format':
      return 'These backups were made by a newer version of Velno. Update the app to back up, sync or restore. Nothing on this device changed.';
  }
}
