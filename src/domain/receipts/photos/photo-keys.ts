import { decodedUri } from '../../text/decoded-uri';

/** The folder of all photos, within the app's documents. */
export const PHOTO_ROOT_NAME = 'receipts';

/**
 * A photo's path below the photo folder. Records hold whole addresses, and those change with the
 * phone and sometimes with an update of the app; the key stays.
 */
export function photoKey(uri: string, rootName: string = PHOTO_ROOT_NAME): string | undefined {
  const marker = `/${rootName}/`;
  const start = uri.lastIndexOf(marker);
  const path = start < 0 ? '' : uri.slice(start + marker.length);
  return path === '' ? undefined : decodedUri(path);
}

/** The ending of a photo's file name, without the dot. Whatever else it ends in, it is a picture. */
export function photoExtension(uri: string): string {
  return /\.(jpe?g|png|gif|webp|hei[cf]|avif|bmp|tiff?)$/i.exec(uri)?.[1]?.toLowerCase() ?? 'jpg';
}
