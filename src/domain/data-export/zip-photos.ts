import { PHOTO_ROOT_NAME } from '../receipts/photos/photo-keys';
import { isSafePhotoKey, storedPhotoKey } from '../receipts/photos/photo-references';

/** Where an export's zip holds the records. */
export const DATA_EXPORT_ZIP_DATA_PATH = 'data.json';

/** The folder of its photos. */
export const DATA_EXPORT_ZIP_PHOTOS_DIR = 'photos';

const PHOTOS = `${DATA_EXPORT_ZIP_PHOTOS_DIR}/`;

export function zipPhotoPath(key: string): string {
  return PHOTOS + key;
}

export function photoKeyFromZipPath(path: string): string | undefined {
  const key = path.startsWith(PHOTOS) ? path.slice(PHOTOS.length) : '';
  return isSafePhotoKey(key) ? key : undefined;
}

// Both plans are made for `mapPhotoRefs`, which may take the records part by part: all of them at
// once would hold up the screen.

/** Points records at the photos in a zip, and lists what has to go there. */
export function planPhotoExport(rootName: string = PHOTO_ROOT_NAME) {
  const paths = new Map<string, { readonly key: string; readonly path: string }>();
  return {
    photos: () => [...paths.values()],
    rewrite(uri: string): string | undefined {
      const key = storedPhotoKey(uri, rootName);
      if (key === undefined) return undefined;
      const path = zipPhotoPath(key);
      paths.set(path, { key, path });
      return path;
    },
  };
}

/**
 * Points records from a zip at this phone's photo files, whether or not the zip brings them. Lists
 * those that it does, and counts the others.
 */
export function planPhotoImport(
  inZip: { has(path: string): boolean },
  uriForKey: (key: string) => string,
) {
  const restore = new Map<string, string>();
  const missing = new Set<string>();
  return {
    /** The keys of the photos to restore, by their paths in the zip. */
    restore: restore as ReadonlyMap<string, string>,
    missing: () => missing.size,
    rewrite(path: string): string | undefined {
      const key = photoKeyFromZipPath(path);
      if (key === undefined) return undefined;
      if (inZip.has(path)) restore.set(path, key);
      else missing.add(path);
      return uriForKey(key);
    },
  };
}
