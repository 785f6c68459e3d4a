import { z } from 'zod';
import { canReadFormat } from '../backup/format-version';
import { isEmptyPassthrough } from '../backup/passthrough';
import { BackupPassthroughSchema, type BackupPassthrough } from '../records/cloud-backup-settings';
import { parsePersistedState } from '../storage/persisted-state';
import type { PersistedStateIssue } from '../storage/quarantine';
import { PERSISTED_KEYS } from '../storage/stored-data';
import { isSnapshotRecord, objectOf, type Snapshot } from '../values/snapshot';
import { TimestampSchema, type Timestamp } from '../values/timestamp';

// "Export all data" writes this document, alone or in a zip beside the photos, and "Import from
// file" reads it back, also after ten years. A person who opens it can read it, too.

export const DATA_EXPORT_FORMAT = 'velno-export';

/** Records alone. The first version was the bare state beside the time of the export. */
export const DATA_EXPORT_VERSION = 2;

/** Records that point at the photos in the same zip. */
export const DATA_EXPORT_PHOTOS_VERSION = 3;

/** The format that this version of the app writes, and the newest that it reads. */
export const DATA_EXPORT_FORMAT_VERSION = 1;
export const DATA_EXPORT_MIN_READER_VERSION = 1;

export const DATA_EXPORT_NOTES =
  'Photos (receipts, drafts, credentials, CME certificates and tax-home evidence) are not in this file. Export with "Include photos" to get a zip with them.';
export const DATA_EXPORT_PHOTOS_NOTES =
  'Photos are in the photos/ folder of this zip, unencrypted, and records point at them by that path. Keep the zip somewhere safe.';

/** What concerns this phone and its accounts, or only passes through it. */
export const DATA_EXPORT_EXCLUDED_KEYS: readonly string[] = [
  'session',
  'account',
  'calendar',
  'calendarMirror',
  'pastShiftNotices',
  'alertsOnPhone',
  'appLockTimeout',
  'cloudBackup',
  'deletedPhotoKeys',
  'quarantinedRecords',
  'recentSearches',
  'sampleSeed',
  'feedbackDraft',
];

export const DATA_EXPORT_KEYS: readonly string[] = PERSISTED_KEYS.filter(
  (key) => !DATA_EXPORT_EXCLUDED_KEYS.includes(key),
);

/** Deletions go along, so that an import brings nothing back that was deleted since. */
export const DATA_EXPORT_TOMBSTONES_KEY = 'deletedRecords';

const EXPORTED_KEYS = [...DATA_EXPORT_KEYS, DATA_EXPORT_TOMBSTONES_KEY];

const CountSchema = z.int().min(1);

export const DataExportSchema = z.object({
  format: z.literal(DATA_EXPORT_FORMAT),
  version: z.literal([DATA_EXPORT_VERSION, DATA_EXPORT_PHOTOS_VERSION]),
  formatVersion: CountSchema.optional(),
  minReaderVersion: CountSchema.optional(),
  exportedAt: TimestampSchema,
  appVersion: z.string(),
  includesPhotos: z.boolean(),
  /** For the person who opens the file. */
  notes: z.string(),
  data: z.record(z.string(), z.unknown()),
  /** What a newer version of the app wrote, and the exporting one could only carry along. */
  passthrough: BackupPassthroughSchema.optional(),
});
export type DataExport = z.infer<typeof DataExportSchema>;

/** What every export says of its version, whatever else newer ones hold. */
const VersionsSchema = z.object({
  version: CountSchema,
  formatVersion: CountSchema.default(1),
  minReaderVersion: CountSchema.optional(),
});

export function buildDataExport(
  state: Snapshot,
  exportedAt: Timestamp,
  appVersion: string,
): DataExport {
  const passthrough = exportPassthrough(objectOf(state.cloudBackup).passthrough);
  return {
    format: DATA_EXPORT_FORMAT,
    version: DATA_EXPORT_VERSION,
    formatVersion: DATA_EXPORT_FORMAT_VERSION,
    minReaderVersion: DATA_EXPORT_MIN_READER_VERSION,
    exportedAt,
    appVersion,
    includesPhotos: false,
    notes: DATA_EXPORT_NOTES,
    data: exportedPartOf(state),
    ...(passthrough && { passthrough }),
  };
}

/** The export for a zip. `planPhotoExport` then points its records at the photos there. */
export function buildPhotoDataExport(
  state: Snapshot,
  exportedAt: Timestamp,
  appVersion: string,
): DataExport {
  return {
    ...buildDataExport(state, exportedAt, appVersion),
    version: DATA_EXPORT_PHOTOS_VERSION,
    includesPhotos: true,
    notes: DATA_EXPORT_PHOTOS_NOTES,
  };
}

function exportedPartOf(state: Snapshot): Record<string, unknown> {
  const present = EXPORTED_KEYS.filter((key) => state[key] !== undefined);
  return Object.fromEntries(present.map((key) => [key, state[key]]));
}

function exportPassthrough(stored: unknown): BackupPassthrough | undefined {
  const passthrough = BackupPassthroughSchema.safeParse(stored).data;
  if (!passthrough || isEmptyPassthrough(passthrough)) return undefined;
  const { keys, photos = [], records, stamps } = passthrough;
  return { keys, stamps, records, ...(photos.length > 0 && { photos }) };
}

type ExportRefusal = 'not_an_export' | 'damaged' | 'newer_format';

export type DataExportReading =
  | {
      readonly ok: true;
      readonly version: 1 | 2 | 3;
      readonly state: Snapshot;
      readonly issues: readonly PersistedStateIssue[];
      readonly passthrough?: BackupPassthrough;
    }
  | { readonly ok: false; readonly error: ExportRefusal };

/** Reads the parsed JSON of an export. What can't be read of its values costs nothing else. */
export function readDataExport(value: unknown): DataExportReading {
  if (!isSnapshotRecord(value)) return { ok: false, error: 'not_an_export' };
  if (value.format !== DATA_EXPORT_FORMAT) {
    const isFirstVersion = value.format === undefined && typeof value.exportedAt === 'string';
    if (!isFirstVersion) return { ok: false, error: 'not_an_export' };
    return { ok: true, version: 1, ...parsePersistedState(exportedPartOf(value)) };
  }
  const gate = dataExportReaderGate(value);
  if (!gate.ok) return gate;
  const envelope = DataExportSchema.safeParse(value).data;
  if (!envelope) return { ok: false, error: 'damaged' };
  const { data, version } = envelope;
  const passthrough = exportPassthrough(envelope.passthrough);
  const parsed = parsePersistedState(exportedPartOf(data));
  return { ok: true, version, ...parsed, ...(passthrough && { passthrough }) };
}

/** Refuses what was written for newer versions of the app, whose data this one might misread. */
export function dataExportReaderGate(
  value: unknown,
): { readonly ok: true } | { readonly ok: false; readonly error: 'damaged' | 'newer_format' } {
  const versions = VersionsSchema.safeParse(value).data;
  if (!versions) return { ok: false, error: 'damaged' };
  const isReadable =
    versions.version <= DATA_EXPORT_PHOTOS_VERSION &&
    canReadFormat(versions, DATA_EXPORT_FORMAT_VERSION);
  return isReadable ? { ok: true } : { ok: false, error: 'newer_format' };
}
