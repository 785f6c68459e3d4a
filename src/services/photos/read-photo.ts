import { bytesToBase64 } from '@/domain/values/base64';
import type { Bytes } from '@/platform/bytes';
import { files } from '@/platform/files';
import { createId } from '@/store/edits/records';
import { fileNameOf, photoExistsAt, readPhoto, safePhotoUri, VIEW_FOLDER } from './photo-files';

/** The names of the plain copies that something still reads or writes. */
const inUse = new Set<string>();

async function withTemporaryName<Result>(
  photoUri: string,
  run: (copyUri: string) => Promise<Result>,
): Promise<Result> {
  const name = `${createId('read')}-${fileNameOf(photoUri)}`;
  inUse.add(name);
  try {
    return await run(VIEW_FOLDER + name);
  } finally {
    inUse.delete(name);
    await files.remove(VIEW_FOLDER + name);
  }
}

/**
 * The address under which an image view can show a photo; null when there is no file. Rejects when
 * the photo doesn't open.
 */
export async function viewablePhotoUri(uri: string): Promise<string | null> {
  if (!(await photoExistsAt(uri))) return null;
  const viewUri = VIEW_FOLDER + fileNameOf(uri);
  if (await files.info(viewUri)) return viewUri;

  const { photo, photoUri, sealed } = await readPhoto(uri);
  if (!sealed) return photoUri;
  // Written under another name first: a copy cut short would be shown from then on.
  await withTemporaryName(uri, async (copyUri) => {
    await files.writeBytes(copyUri, photo);
    await files.move(copyUri, viewUri);
  });
  return viewUri;
}

/** Lends a plain copy of the photo; it is gone afterwards. */
export async function withDecryptedPhoto<Result>(
  uri: string,
  run: (plainUri: string) => Promise<Result>,
): Promise<Result> {
  if (!(await photoExistsAt(uri))) throw new Error('Photo not found');
  return withTemporaryName(uri, async (copyUri) => {
    const { photo, photoUri, sealed } = await readPhoto(uri);
    if (!sealed) return run(photoUri);
    await files.writeBytes(copyUri, photo);
    return run(copyUri);
  });
}

/** The photo's plain bytes, null when there is no file. */
export async function readPhotoBytes(uri: string): Promise<Bytes | null> {
  return (await photoExistsAt(uri)) ? (await readPhoto(uri)).photo : null;
}

export async function readPhotoBase64(uri: string): Promise<string | null> {
  const photo = await readPhotoBytes(uri);
  return photo && bytesToBase64(photo);
}

export async function readPhotoBytesByKey(key: string): Promise<Bytes | null> {
  const uri = safePhotoUri(key);
  return uri === undefined ? null : readPhotoBytes(uri);
}

/** Deletes the plain copies, but for those in use. */
export async function clearDecryptedPhotos(): Promise<void> {
  for (const name of (await files.list(VIEW_FOLDER)).map(encodeURIComponent)) {
    if (!inUse.has(name)) await files.remove(VIEW_FOLDER + name);
  }
}
