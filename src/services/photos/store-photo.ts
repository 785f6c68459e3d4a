import {
  LEAST_ROOM_FOR_PHOTOS,
  PHONE_FULL_NOTICE,
  PHOTO_ATTACH_FAILED_NOTICE,
  type PhotoPickNotice,
} from '@/domain/receipts/photos/photo-pick';
import type { Bytes } from '@/platform/bytes';
import { files } from '@/platform/files';
import { createId } from '@/store/edits/records';
import { reportHandled } from '../error-reports/reporter';
import {
  canReadPhoto,
  fileNameOf,
  ORIGINALS,
  PHOTO_FOLDER,
  photoExistsAt,
  safePhotoUri,
  sealPhoto,
  writePhotoFile,
} from './photo-files';

/** A photo, and its copy as first taken, as forms and drafts carry them. */
export type PhotoPair = { imageUri: string; originalImageUri?: string };

export function photoAt(
  imageUri: string | undefined,
  originalImageUri: string | undefined,
): PhotoPair | undefined {
  return imageUri ? { imageUri, originalImageUri } : undefined;
}

/**
 * Stores a sealed copy of a picked image and gives its address. The plain file that the picker left
 * in the app's cache goes.
 */
export async function persistPhoto(pickedUri: string): Promise<string> {
  const uri = `${PHOTO_FOLDER}${createId('img')}.jpg`;
  await writePhotoFile(uri, await sealPhoto(await files.readBytes(pickedUri)));
  // One that can't be removed is no reason to lose the photo.
  if (pickedUri.startsWith(files.cacheDirectory)) {
    await files.remove(pickedUri).catch(() => undefined);
  }
  return uri;
}

/** Keeps the photo as it is now, for a record's history. What was kept first stays. */
export async function preserveOriginalPhoto(photoUri: string): Promise<string> {
  const uri = `${PHOTO_FOLDER}${ORIGINALS}original-${fileNameOf(photoUri)}`;
  if (!(await photoExistsAt(uri))) await writePhotoFile(uri, await files.readBytes(photoUri));
  return uri;
}

/** A camera, a picker and the file system fail in many words where there is no room. */
export async function isPhoneFull(): Promise<boolean> {
  const free = await files.freeSpace().catch(() => Infinity);
  return free < LEAST_ROOM_FOR_PHOTOS;
}

/** What to tell the user of a photo that could not be stored. */
export async function unstoredPhotoNotice(): Promise<PhotoPickNotice> {
  return (await isPhoneFull()) ? PHONE_FULL_NOTICE : PHOTO_ATTACH_FAILED_NOTICE;
}

/** Stores a picked image, and its copy as first taken, unless the phone is too full for two. */
export async function storePickedPhoto(pickedUri: string): Promise<PhotoPair> {
  const imageUri = await persistPhoto(pickedUri);
  try {
    return { imageUri, originalImageUri: await preserveOriginalPhoto(imageUri) };
  } catch (error) {
    const detail = { operation: 'preserveOriginal' };
    reportHandled(error, { area: 'photos', level: 'warning', detail });
    return { imageUri };
  }
}

/** Brings a photo back from a backup or an import. One that is there already stays, if it opens. */
export async function restorePhoto(key: string, photo: Bytes): Promise<boolean> {
  const uri = safePhotoUri(key);
  if (uri === undefined || (await canReadPhoto(uri))) return false;
  await writePhotoFile(uri, await sealPhoto(photo));
  return true;
}
