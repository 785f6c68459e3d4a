import { clock } from '@/platform/clock';
import { files } from '@/platform/files';
import { idle } from '@/platform/idle';
import { keyValue } from '@/platform/key-value';
import {
  isLeftover,
  isSealedAt,
  isStagingFile,
  PHOTO_FOLDER,
  photoExistsAt,
  readPhoto,
  sealPhoto,
  writePhotoFile,
} from './photo-files';
import { clearDecryptedPhotos } from './read-photo';

/** The pass goes through thousands of files, and each one takes the screen a moment. */
export const FILES_AT_ONCE = 50;

const SEALED_UNTIL = 'velno.photosSealedUntil';
const LONGEST_WRITE_MS = 60_000;

let lastPass: Promise<void> = Promise.resolve();

/** Seals the photos that were stored before photos were sealed. */
export function securePhotosAtRest(): Promise<void> {
  lastPass = encryptLegacyPhotos();
  return lastPass;
}

/** Resolves when no pass is under way, however the last one ended. */
export async function sealingSettled(): Promise<void> {
  await lastPass.catch(() => undefined);
}

async function encryptLegacyPhotos(): Promise<void> {
  await clearDecryptedPhotos();
  for (const [position, name] of (await files.list(PHOTO_FOLDER)).entries()) {
    if (position % FILES_AT_ONCE === 0) await idle.next();
    const uri = PHOTO_FOLDER + encodeURIComponent(name);
    if (isLeftover(uri)) await files.remove(uri);
    if (isStagingFile(name)) continue;
    try {
      if (!(await isSealedAt(uri))) await sealAt(uri);
    } catch (error) {
      // The user may have deleted the photo meanwhile.
      if (await photoExistsAt(uri)) throw error;
    }
  }
}

async function sealAt(uri: string): Promise<void> {
  const { photo } = await readPhoto(uri);
  await keyValue.set(SEALED_UNTIL, String(clock.now().getTime() + LONGEST_WRITE_MS));
  await writePhotoFile(uri, await sealPhoto(photo));
}

/** Up to this time, a photo's file may look younger than the photo, because it was sealed late. */
export async function lastSealingTime(): Promise<number> {
  return Number((await keyValue.get(SEALED_UNTIL)) ?? Number.NEGATIVE_INFINITY);
}
