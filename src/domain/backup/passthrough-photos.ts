import { isSafePhotoKey, somePhotoRef, storedPhotoKey } from '../receipts/photos/photo-references';
import type { BackupPassthrough } from '../records/cloud-backup-settings';
import type { Snapshot } from '../storage/snapshot';
import { BACKUP_MAX_PHOTOS, type BackupPhoto } from './backup-photos';

/** Gives the passthrough these photos: safe keys only, the first entry of each. */
export function withPassthroughPhotos(
  { photos: _photos, ...passthrough }: BackupPassthrough,
  photos: readonly BackupPhoto[],
): BackupPassthrough {
  const byKey = new Map<string, BackupPhoto>();
  for (const photo of photos) {
    if (isSafePhotoKey(photo.key) && !byKey.has(photo.key)) byKey.set(photo.key, photo);
  }
  const kept = [...byKey.values()].slice(0, BACKUP_MAX_PHOTOS);
  return kept.length > 0 ? { ...passthrough, photos: kept } : passthrough;
}

/** Gives the passthrough those of the photos to which it or the state refers. */
export function keepReferencedPhotos(
  passthrough: BackupPassthrough,
  photos: readonly BackupPhoto[] | undefined,
  state: Snapshot = {},
): BackupPassthrough {
  const unseen = new Set(photos?.map(({ key }) => key));
  const seesLastKey = (uri: string) => {
    const key = storedPhotoKey(uri);
    if (key !== undefined) unseen.delete(key);
    return unseen.size === 0;
  };
  // The state is large: it is searched last, and no further than to the last photo.
  const places = [passthrough.keys, passthrough.records, state];
  if (unseen.size > 0) places.some((place) => somePhotoRef(place, seesLastKey));
  return withPassthroughPhotos(passthrough, photos?.filter(({ key }) => !unseen.has(key)) ?? []);
}
