import { withPassthroughPhotos } from '@/domain/backup/passthrough-photos';
import {
  DATA_IMPORT_PHOTO_MAX_BYTES,
  mergeDataImport,
  type DataImport,
} from '@/domain/data-export/data-import';
import { nowIso } from '@/platform/clock';
import type { PickedFile } from '@/platform/file-picker.types';
import { files } from '@/platform/files';
import { mergeWithCopy, type MergeRefusal } from '@/store/merges/merge-with-copy';
import { sealedStoreFile } from '@/store/sealed-file/set-aside';
import { keepBackupPassthrough } from '../backup/merge-news';
import { reportHandled, reportHandledAs } from '../error-reports/reporter';
import { deletePhotoAndOriginal, holdPhotoCleanup } from '../photos/photo-cleanup';
import { photoUriForKey } from '../photos/photo-files';
import { readablePhotoKeys } from '../photos/readable-photos';
import { restorePhoto } from '../photos/store-photo';
import { readZip } from '../zip/read-zip';
import type { ImportError } from './import-errors';
import { keepImportUndo } from './import-undo';

export type ImportResult =
  | { readonly ok: true; readonly photosRestored: number; readonly photosSkipped: number }
  | { readonly ok: false; readonly error: MergeRefusal }
  | Extract<ImportError, { error: 'no_space' }>;

/** A file that is ready to be imported. */
export type ImportSource = {
  readonly file: PickedFile;
  /** The size of its records. */
  readonly dataBytes: number;
  /** The photos in it that those name. */
  readonly photos: readonly ZipPhoto[];
  /** What the file brings. */
  readonly data: DataImport;
  /** Whether the user is still the one who picked the file. */
  readonly isSignedIn: () => boolean;
};

export type ZipPhoto = { readonly key: string; readonly path: string; readonly size: number };

/** One that is larger than any photo stays out. */
export const isPhotoTaken = ({ size }: ZipPhoto): boolean => size <= DATA_IMPORT_PHOTO_MAX_BYTES;

/** Brings the photos back, then merges the records. What fails leaves the phone as it was. */
export async function applyImport(source: ImportSource): Promise<ImportResult> {
  // No record names the photos yet.
  const release = holdPhotoCleanup();
  try {
    const here = new Set(await readablePhotoKeys());
    const lacking = source.photos.filter(({ key }) => !here.has(key));
    const fitting = lacking.filter(isPhotoTaken);
    const shortage = await shortageOfSpace(source.dataBytes, fitting);
    return shortage ?? (await mergeWithPhotos(source, lacking));
  } finally {
    release();
  }
}

/** A full disk keeps a little for the system, and for the next receipt. */
const DISK_RESERVE = 20 * 1024 * 1024;

/** Tells when the phone is too full for the photos, a copy of its data, and the merged data. */
async function shortageOfSpace(
  dataBytes: number,
  photos: readonly ZipPhoto[],
): Promise<Extract<ImportError, { error: 'no_space' }> | null> {
  const stored = await sealedStoreFile();
  const storedBytes = (stored && (await files.info(stored))?.size) || 0;
  // Sealed text takes two characters for each byte.
  const storeBytes = 2 * storedBytes + 2 * dataBytes;
  const photoBytes = photos.reduce((sum, { size }) => sum + size, 0);
  const neededBytes = photoBytes + storeBytes + DISK_RESERVE;
  const freeBytes = await files.freeSpace();
  return freeBytes < neededBytes ? { ok: false, error: 'no_space', freeBytes, neededBytes } : null;
}

async function mergeWithPhotos(
  { data, file, isSignedIn }: ImportSource,
  photos: readonly ZipPhoto[],
): Promise<ImportResult> {
  const { issues, passthrough } = data;
  const restored = new Set<string>();
  const merged = await restoreZipPhotos(file, photos, isSignedIn, restored)
    .then(() =>
      mergeWithCopy(
        (own) => mergeDataImport(own, data).state,
        { issues, origin: 'import:' },
        isSignedIn,
      ),
    )
    .catch(async (error: unknown) => {
      await removePhotos(restored);
      throw error;
    });
  if (!merged.ok) {
    await removePhotos(restored);
    return merged;
  }
  // The vault that holds the photos of what is carried along may be another one.
  keepBackupPassthrough(withPassthroughPhotos(passthrough, []));
  await keepImportUndo(merged.value, nowIso(), isSignedIn).catch(
    reportHandledAs('dataImport', { level: 'warning', detail: { operation: 'keepImportUndo' } }),
  );
  const photosRestored = restored.size;
  return { ok: true, photosRestored, photosSkipped: photos.length - photosRestored };
}

/** Writes the photos, and adds the keys of those that it could. One that fails costs no other. */
async function restoreZipPhotos(
  file: PickedFile,
  photos: readonly ZipPhoto[],
  isWanted: () => boolean,
  restored: Set<string>,
): Promise<void> {
  if (photos.length === 0) return;
  const waiting = new Map(photos.map(({ key, path }) => [path, key]));
  await readZip(file, {
    accept: (path) => waiting.has(path) && isWanted(),
    maxEntryBytes: DATA_IMPORT_PHOTO_MAX_BYTES,
    onDamaged: (path) => waiting.delete(path),
    async onEntry(path, photo) {
      const key = waiting.get(path) ?? '';
      waiting.delete(path);
      try {
        if (await restorePhoto(key, photo)) restored.add(key);
      } catch (error) {
        const detail = { operation: 'restorePhoto' };
        reportHandled(error, { area: 'dataImport', level: 'warning', detail });
      }
    },
  });
}

async function removePhotos(keys: Iterable<string>): Promise<void> {
  for (const key of keys) await deletePhotoAndOriginal({ imageUri: photoUriForKey(key) });
}
