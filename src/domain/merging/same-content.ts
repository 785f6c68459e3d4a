import { mapPhotoRefs, storedPhotoKey } from '../receipts/photos/photo-references';
import { isSame } from '../values/is-same';
import { stableJson } from '../values/stable-json';

/** Whether two phones' versions say the same: each has the same photos in a folder of its own. */
export function saysSame(first: unknown, second: unknown): boolean {
  return isSame(first, second, isSamePhoto);
}

/** A text that is the same on every phone for what says the same. */
export function contentText(value: unknown): string {
  return stableJson(mapPhotoRefs(value, (uri) => storedPhotoKey(uri)));
}

function isSamePhoto(first: unknown, second: unknown): boolean {
  if (typeof first !== 'string' || typeof second !== 'string') return false;
  const key = storedPhotoKey(first);
  return key !== undefined && key === storedPhotoKey(second);
}
