import { isSafePhotoKey, somePhotoRef, storedPhotoKey } from '../receipts/photos/photo-references';
import type { BackupPassthrough } from '../records/cloud-backup-settings';
import type { Snapshot } from '../values/snapshot';
import { BACKUP_MAX_PHOTOS, type BackupPhoto, type BlobId } from './backup-photos';

/** Gives the passthrough these photos. */
export function withPassthroughPhotos(
  { photos: _photos, ...passthrough }: BackupPassthrough,
  photos: readonly BackupPhoto[],
): BackupPassthrough {
  const kept = safePhotos(photos).slice(0, BACKUP_MAX_PHOTOS);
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

/** The vault's copies of those photos that a backup refers to. */
export function carriedPassthroughPhotos(
  passthrough: BackupPassthrough | undefined,
  referencedKeys: ReadonlySet<string>,
): readonly BackupPhoto[] {
  return photosToFetchAfterPromotion(referencedKeys, new Set(), passthrough?.photos);
}

/** Completes a manifest by carried photos, as far as the vault is known to hold them. */
export function withCarriedPhotos(
  manifest: readonly BackupPhoto[],
  carried: readonly BackupPhoto[],
  inVault?: ReadonlySet<BlobId>,
): readonly BackupPhoto[] {
  const listed = new Set(manifest.map(({ key }) => key));
  const added = safePhotos(carried).filter(
    ({ blobId, key }) => !listed.has(key) && (inVault?.has(blobId) ?? true),
  );
  return [...manifest, ...added].slice(0, BACKUP_MAX_PHOTOS);
}

/** The photos that are in use and that this phone doesn't have yet. */
export function photosToFetchAfterPromotion(
  referencedKeys: ReadonlySet<string>,
  keysHere: ReadonlySet<string>,
  photos: readonly BackupPhoto[] = [],
): readonly BackupPhoto[] {
  return safePhotos(photos).filter(({ key }) => referencedKeys.has(key) && !keysHere.has(key));
}

/** Safe keys only, and the first entry of each. */
function safePhotos(photos: readonly BackupPhoto[]): BackupPhoto[] {
  const byKey = new Map<string, BackupPhoto>();
  for (const photo of photos) {
    if (isSafePhotoKey(photo.key) && !byKey.has(photo.key)) byKey.set(photo.key, photo);
  }
  return [...byKey.values()];
}
