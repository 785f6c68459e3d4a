import { photoKey } from '@/domain/receipts/photos/photo-keys';
import { orphanedPhotoKeys, type PhotoFileAge } from '@/domain/receipts/photos/unreferenced-photos';
import { clock } from '@/platform/clock';
import { files } from '@/platform/files';
import { newestSetAsideTime } from '@/store/sealed-file/set-aside';
import { deleteExports } from '../exports/export-folder';
import {
  fileNameOf,
  isStagingFile,
  ownPhotoUri,
  PHOTO_FOLDER,
  photoUriForKey,
  VIEW_FOLDER,
} from './photo-files';
import { lastSealingTime, sealingSettled } from './seal-plain-photos';
import type { PhotoPair } from './store-photo';

let holds = 0;

/** Keeps all photos while one may not be named by a record yet. Gives the release. */
export function holdPhotoCleanup(): () => void {
  let held = true;
  holds += 1;
  return () => {
    if (held) holds -= 1;
    held = false;
  };
}

/**
 * Deletes the photos that no record names. `referenced` lists the addresses of those that one does.
 * Gives the number deleted, or null when something holds the photos.
 */
export async function deleteUnreferencedPhotos(
  referenced: () => readonly string[],
  now: number = clock.now().getTime(),
): Promise<number | null> {
  await sealingSettled();
  if (holds > 0) return null;
  const keys = await photoKeys();
  const spared = await sparedUntil();

  const referencedKeys = new Set(referenced().flatMap((uri) => photoKey(uri) ?? []));
  const photos: PhotoFileAge[] = [];
  for (const key of keys) {
    if (referencedKeys.has(key)) continue;
    const file = await files.info(photoUriForKey(key));
    // A phone that can't tell the time of a file says 0.
    if (file?.modifiedAt && file.modifiedAt >= spared) {
      photos.push({ key, touchedAt: file.modifiedAt });
    }
  }

  let deleted = 0;
  for (const key of orphanedPhotoKeys(photos, referencedKeys, now)) {
    // Who took a hold since then relies on the photos that are there.
    if (holds > 0) return null;
    await deletePhotoFile(photoUriForKey(key));
    deleted += 1;
  }
  return deleted;
}

/**
 * Photos older than what was put aside of the store may belong to the data in it, which the user
 * may still get back.
 */
async function sparedUntil(): Promise<number> {
  const savedUntil = await newestSetAsideTime();
  return Number.isFinite(savedUntil) ? Math.max(savedUntil, await lastSealingTime()) : savedUntil;
}

/** The keys of all photos in the folder, however deep. */
export async function photoKeys(folder = ''): Promise<string[]> {
  const uri = photoUriForKey(folder);
  const names = (await files.list(uri)).filter((name) => !isStagingFile(name));
  const keys = names.map((name) => folder + name);
  for (const name of await files.listFolders(uri)) {
    keys.push(...(await photoKeys(`${folder}${name}/`)));
  }
  return keys;
}

async function deletePhotoFile(uri: string): Promise<void> {
  await files.remove(uri);
  await files.remove(VIEW_FOLDER + fileNameOf(uri));
}

/** Leaves alone whatever lies outside the photo folder, also when a record names it. */
export async function deletePhotoAndOriginal({
  imageUri,
  originalImageUri,
}: PhotoPair): Promise<void> {
  for (const uri of [imageUri, originalImageUri]) {
    const photoUri = uri && ownPhotoUri(uri);
    if (photoUri) await deletePhotoFile(photoUri);
  }
}

/** Gives the number of photos that there were. */
export async function deleteAllPhotos(): Promise<number> {
  // The photo that is being sealed would be written anew.
  await sealingSettled();
  const { length } = await photoKeys();
  for (const folder of [PHOTO_FOLDER, VIEW_FOLDER]) await files.remove(folder);
  await deleteExports();
  return length;
}
