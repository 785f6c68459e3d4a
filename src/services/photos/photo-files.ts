import { PHOTO_ROOT_NAME } from '@/domain/receipts/photos/photo-keys';
import { isSafePhotoKey, storedPhotoKey } from '@/domain/receipts/photos/photo-references';
import { joinBytes, type Bytes } from '@/platform/bytes';
import { files } from '@/platform/files';
import { canOpenBytes, openBytes, sealBytes } from '@/store/sealed-file/sealing';

export const PHOTO_FOLDER = `${files.documentDirectory}${PHOTO_ROOT_NAME}/`;
/** Plain copies, to be shown; emptied whenever the app locks. */
export const VIEW_FOLDER = `${files.cacheDirectory}receipts-view/`;
/** Holds the photos as they were taken, for those that the user edited since. */
export const ORIGINALS = 'originals/';

/** The first bytes of every sealed photo. Photos from before sealing begin otherwise. */
const MARK = new TextEncoder().encode('PLE1');

const STAGING_ENDING = '.sealing';

export function fileNameOf(uri: string): string {
  return uri.slice(uri.lastIndexOf('/') + 1);
}

/** Where the photo of a key lies, or would lie. */
export function photoUriForKey(key: string): string {
  return PHOTO_FOLDER + key.split('/').map(encodeURIComponent).join('/');
}

/**
 * A path with "..", written in any way, or with an end that the phone leaves away: what stands before
 * it is then the file.
 */
const LEADS_ELSEWHERE = /[?#]|(^|\/|%2f)(\.|%2e){2}($|\/|%2f)/i;

/**
 * This phone's own file for the photo that an address names, whether or not it is there. Records
 * come from backups, imports and the server too: they can name a photo, and never any other file.
 */
export function ownPhotoUri(uri: string): string | undefined {
  const key = storedPhotoKey(uri);
  if (key !== undefined) return photoUriForKey(key);
  // Old photos may have a name that is no safe key, such as "old scan.jpg".
  const path = uri.startsWith(PHOTO_FOLDER) ? uri.slice(PHOTO_FOLDER.length) : '';
  return path === '' || LEADS_ELSEWHERE.test(path) ? undefined : uri;
}

export function isOwnPhoto(uri: string): boolean {
  return ownPhotoUri(uri) === uri;
}

/** The file of a key, for a key that can only name a photo. */
export function safePhotoUri(key: string): string | undefined {
  return isSafePhotoKey(key) ? photoUriForKey(key) : undefined;
}

export async function photoExistsAt(uri: string): Promise<boolean> {
  const photoUri = ownPhotoUri(uri);
  return photoUri !== undefined && (await files.info(photoUri)) !== null;
}

export async function sealPhoto(photo: Bytes): Promise<Bytes> {
  return joinBytes([MARK, await sealBytes(photo)]);
}

function isSealed(bytes: Bytes): boolean {
  return MARK.every((byte, position) => bytes[position] === byte);
}

export async function isSealedAt(uri: string): Promise<boolean> {
  return isSealed(await files.readStart(uri, MARK.length));
}

/** The photo in plain bytes, where it lies, and whether it lay sealed. */
export async function readPhoto(
  uri: string,
): Promise<{ photo: Bytes; photoUri: string; sealed: boolean }> {
  const photoUri = ownPhotoUri(uri);
  if (photoUri === undefined) throw new Error('Photo not found');
  const bytes = await files.readBytes(photoUri);
  if (!isSealed(bytes)) return { photo: bytes, photoUri, sealed: false };
  return { photo: await openBytes(bytes.subarray(MARK.length)), photoUri, sealed: true };
}

/** Whether the photo is there and opens. Rejects when its key can't be read now. */
export async function canReadPhoto(uri: string): Promise<boolean> {
  const bytes = (await photoExistsAt(uri)) ? await files.readBytes(uri).catch(() => null) : null;
  if (!bytes) return false;
  return !isSealed(bytes) || canOpenBytes(bytes.subarray(MARK.length));
}

/** The staging files that this process is writing, which are no leftovers. */
const staged = new Set<string>();

/** Two writes of the same photo at once would mix in one staging file. */
let writes = 0;

export function isStagingFile(name: string): boolean {
  return name.endsWith(STAGING_ENDING);
}

export function isLeftover(uri: string): boolean {
  return isStagingFile(uri) && !staged.has(uri);
}

/**
 * Writes a photo so that it is never seen, or left, half written: were it, everything that finds
 * the file there would take it for the photo. The staging files of all folders lie in the photo
 * folder, where the sealing pass clears them away.
 */
export async function writePhotoFile(uri: string, bytes: Bytes): Promise<void> {
  writes += 1;
  const staging = `${PHOTO_FOLDER}${fileNameOf(uri)}.${writes}${STAGING_ENDING}`;
  staged.add(staging);
  try {
    await files.writeBytes(staging, bytes);
    await files.move(staging, uri);
  } catch (error) {
    // On a full disk the half-written file would keep the next one from fitting.
    await files.remove(staging).catch(() => undefined);
    throw error;
  } finally {
    staged.delete(staging);
  }
}
