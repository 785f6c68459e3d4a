import { z } from 'zod';
import type { CloudBackupSettings } from '../records/cloud-backup-settings';
import type { BackupSummary } from '../server/backup-vault';

/** The number of a format of backups and export files, or of the oldest reader that it needs. */
export const FormatVersionSchema = z.int().min(1);

/** The format that this version writes, and the highest that it reads. */
export const BACKUP_FORMAT_VERSION = 1;

/** The oldest reader of what this version writes. */
export const BACKUP_MIN_READER_VERSION = 1;

/** What every backup and export file says of its format. */
export const BackupEnvelopeSchema = z.object({
  formatVersion: FormatVersionSchema,
  /** Absent, only readers of the very format can read it. */
  minReaderVersion: FormatVersionSchema.optional(),
});
export type BackupEnvelope = z.infer<typeof BackupEnvelopeSchema>;

export function minReaderOf({ formatVersion, minReaderVersion }: BackupEnvelope): number {
  return minReaderVersion ?? formatVersion;
}

export type ReaderVerdict =
  | { ok: true }
  | { ok: false; error: 'newer_format'; formatVersion: number; minReaderVersion: number };

/** Refuses what was written for newer readers. */
export function readerGate(envelope: BackupEnvelope, readerVersion: number): ReaderVerdict {
  const { formatVersion } = envelope;
  const minReaderVersion = minReaderOf(envelope);
  return minReaderVersion <= readerVersion
    ? { ok: true }
    : { ok: false, error: 'newer_format', formatVersion, minReaderVersion };
}

export function canReadFormat(envelope: BackupEnvelope, readerVersion: number): boolean {
  return readerGate(envelope, readerVersion).ok;
}

/** Whether this version reads a backup. */
export function isReadableFormat(envelope: BackupEnvelope): boolean {
  return canReadFormat(envelope, BACKUP_FORMAT_VERSION);
}

type FormatOf = Pick<BackupSummary, 'formatVersion'>;

/** The highest format in a vault, when it is newer than what this version writes. */
export function newerVaultFormat(backups: readonly FormatOf[]): number | null {
  const newest = Math.max(0, ...backups.map(({ formatVersion }) => formatVersion));
  return newest > BACKUP_FORMAT_VERSION ? newest : null;
}

/** Refuses to write into a vault that a newer version already writes to: it would push that out. */
export function vaultWriteGate(
  backups: readonly FormatOf[],
): { ok: true } | { ok: false; error: 'newer_format'; formatVersion: number } {
  const formatVersion = newerVaultFormat(backups);
  return formatVersion === null
    ? { ok: true }
    : { ok: false, error: 'newer_format', formatVersion };
}

/** Whether the phone's own vault holds backups that only a newer version may follow. */
export function needsAppUpdate({
  newerFormatSeen,
}: Pick<CloudBackupSettings, 'newerFormatSeen'>): boolean {
  return (newerFormatSeen ?? 0) > BACKUP_FORMAT_VERSION;
}
