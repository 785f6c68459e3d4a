import {
  importFileDisplayName,
  parseDataImportText,
  planDataImport,
  readDataImport,
  type PaymentDetail,
} from '@/domain/data-export/data-import';
import { planPhotoImport } from '@/domain/data-export/zip-photos';
import type { SnapshotMergeSummary } from '@/domain/merging/merge-snapshots';
import { isSnapshotRecord } from '@/domain/values/snapshot';
import { nowIso } from '@/platform/clock';
import { filePicker } from '@/platform/file-picker';
import type { PickedFile } from '@/platform/file-picker.types';
import { idle } from '@/platform/idle';
import { sessionTest } from '@/store/still-wanted';
import { useStore } from '@/store/store';
import { mapPhotoRefsInSteps } from '../backup/in-steps';
import { ownPhotoUri, photoUriForKey } from '../photos/photo-files';
import { readablePhotoKeys } from '../photos/readable-photos';
import { applyImport, isPhotoTaken, type ImportResult } from './apply-import';
import type { ImportError } from './import-errors';
import { readExportFile } from './read-export-file';

/** What an import would bring. */
export type ImportPreview = {
  readonly fileName: string;
  readonly summary: SnapshotMergeSummary;
  /** Of what decides where invoices and the money go: what stays, though the file has others. */
  readonly kept: readonly PaymentDetail[];
  /** The same, where it comes from the file. */
  readonly arriving: readonly PaymentDetail[];
  /** Values that can't be read and will be set aside. */
  readonly quarantined: number;
  /** Values of the file that this phone keeps as it has them. */
  readonly skipped: number;
  /** The photos that come along and are not here yet. */
  readonly photos: number;
  /** Those that the file's records name and it lacks. */
  readonly missingPhotos: number;
  /** Merges the file into the data as it then is. */
  apply(): Promise<ImportResult>;
  /** To be called when nobody looks at the preview any more. Waits for an import that runs. */
  close(): Promise<void>;
};

const MIME_TYPES = [
  'application/json',
  'application/zip',
  'text/plain',
  'application/octet-stream',
];

/** Lets the user pick an export, and tells what it would bring; null when they pick none. */
export async function pickImportFile(): Promise<
  { readonly ok: true; readonly preview: ImportPreview | null } | ImportError
> {
  const file = await filePicker.pickSingleFile(MIME_TYPES);
  if (!file) return { ok: true, preview: null };
  const prepared = await prepareImport(file).catch(async (error: unknown) => {
    await file.release();
    throw error;
  });
  if (!prepared.ok) await file.release();
  return prepared;
}

async function prepareImport(
  file: PickedFile,
): Promise<{ readonly ok: true; readonly preview: ImportPreview } | ImportError> {
  const isSignedIn = sessionTest();
  const read = await readExportFile(file);
  if (!read.ok) return read;
  const parsed = parseDataImportText(read.text);
  if (!parsed.ok) return parsed;
  await idle.next();
  const { missing, raw, restore } = await planDataImportPhotos(parsed.raw, read.zipEntries);
  await idle.next();
  const data = readDataImport(raw, nowIso());
  if (!data.ok) return data;
  await idle.next();
  const { quarantined, ...plan } = planDataImport(useStore.getState(), data);
  const here = new Set(await readablePhotoKeys());
  const sizeOf = (path: string) => read.zipEntries.get(path) ?? 0;
  const photos = [...restore].map(([path, key]) => ({ key, path, size: sizeOf(path) }));
  const source = { file, dataBytes: read.text.length, photos, data, isSignedIn };
  let applying: Promise<unknown> = Promise.resolve();
  const preview: ImportPreview = {
    fileName: importFileDisplayName(file.name),
    ...plan,
    quarantined: quarantined.length,
    skipped: data.skippedKeys.length,
    photos: photos.filter((photo) => isPhotoTaken(photo) && !here.has(photo.key)).length,
    missingPhotos: missing,
    apply() {
      const applied = applyImport(source);
      applying = applied.catch(() => undefined);
      return applied;
    },
    async close() {
      await applying;
      await file.release();
    },
  };
  return { ok: true, preview };
}

/** Points the records of an export at this phone's own photo files. */
async function planDataImportPhotos(raw: unknown, inZip: ReadonlyMap<string, number>) {
  const plan = planPhotoImport(inZip, photoUriForKey);
  if (!isSnapshotRecord(raw) || !isSnapshotRecord(raw.data)) {
    return { raw, restore: plan.restore, missing: 0 };
  }
  // Without photos, an export has the addresses of the phone that made it.
  const rewrite = raw.includesPhotos === true ? plan.rewrite : ownPhotoUri;
  const data = await mapPhotoRefsInSteps(raw.data, rewrite);
  return { raw: { ...raw, data }, restore: plan.restore, missing: plan.missing() };
}
