import {
  buildDataExport,
  buildPhotoDataExport,
  type DataExport,
} from '@/domain/data-export/data-export';
import { DATA_EXPORT_ZIP_DATA_PATH, planPhotoExport } from '@/domain/data-export/zip-photos';
import { timestampToDateKey } from '@/domain/dates/local-dates';
import type { Snapshot } from '@/domain/values/snapshot';
import type { Timestamp } from '@/domain/values/timestamp';
import { buildSettings } from '@/platform/build-settings';
import { nowIso } from '@/platform/clock';
import { files } from '@/platform/files';
import { idle } from '@/platform/idle';
import { useStore } from '@/store/store';
import { photoUriForKey } from '../photos/photo-files';
import { assertFitsZip } from '../zip/write-zip';
import { dataExportText } from './data-export-text';
import { shareExport } from './share-file';
import { shareZip, type ZipContents } from './share-zip';

type Build = (state: Snapshot, exportedAt: Timestamp, appVersion: string) => DataExport;

const TITLE = 'Velno data export';

function exportNow(build: Build): { readonly envelope: DataExport; readonly name: string } {
  const now = nowIso();
  const envelope = build({ ...useStore.getState() }, now, buildSettings.version || 'unknown');
  return { envelope, name: `velno-export-${timestampToDateKey(now)}` };
}

/** Shares all records as a JSON file. Resolves once the share sheet has closed. */
export async function exportAllData(): Promise<void> {
  const { envelope, name } = exportNow(buildDataExport);
  const write = async (file: string) => files.writeBytes(file, await dataExportText(envelope));
  await shareExport(TITLE, 'json', write, name);
}

/**
 * Shares all records and their photos as a zip. Gives how many photos are in it, and how many are
 * not because they are gone or don't open.
 */
export async function exportAllDataWithPhotos(): Promise<{ photos: number; missing: number }> {
  const { envelope, name } = exportNow(buildPhotoDataExport);
  let count = 0;
  // All of it within the export's folder: until that is free, nobody deletes the photos.
  const fill = async ({ addPhoto, addText }: ZipContents) => {
    const plan = planPhotoExport();
    const data = await dataExportText(envelope, plan.rewrite);
    // By its key: a record from another phone may still name the photo's place there.
    const photos = plan.photos().map(({ key, path }) => ({ path, uri: photoUriForKey(key) }));
    count = photos.length;
    // Before anything is written, as that may take minutes.
    assertFitsZip(count + 1, data.length + (await sizeOf(photos)));
    await addText(DATA_EXPORT_ZIP_DATA_PATH, data);
    for (const { path, uri } of photos) await addPhoto(path, uri, 'readPhoto');
  };
  const missing = await shareZip(TITLE, fill, name);
  return { photos: count - missing, missing };
}

async function sizeOf(photos: readonly { readonly uri: string }[]): Promise<number> {
  let size = 0;
  for (const [at, { uri }] of photos.entries()) {
    if (at % 256 === 255) await idle.next();
    size += (await files.info(uri))?.size ?? 0;
  }
  return size;
}

/** Shares the stored values that could not be read, as they are. */
export async function exportRecoveredData(): Promise<void> {
  const exportedAt = nowIso();
  const { quarantinedRecords } = useStore.getState();
  const text = JSON.stringify({ exportedAt, quarantinedRecords }, null, 2);
  const name = `velno-recovered-${timestampToDateKey(exportedAt)}`;
  await shareExport('Velno recovered data', 'json', (file) => files.writeText(file, text), name);
}
