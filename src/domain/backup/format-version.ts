import { z } from 'zod';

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
