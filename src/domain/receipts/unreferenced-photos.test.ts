/*
 * Checks which photos count as named by receipts, drafts and unreadable records, and which of the
 * others are old enough to be cleaned up.
 */
import { expect, test } from 'vitest';
import {
  orphanedPhotoKeys,
  PHOTO_CLEANUP_MIN_AGE_MS,
  quarantinedPhotoUris,
  referencedPhotoUris,
} from './unreferenced-photos';

test('photos are named by receipts and drafts, and by whatever could not be read', () => {
  const receipts = [{ imageUri: 'a', original: { imageUri: 'b' } }, { imageUri: '' }];
  const drafts = [{ imageUri: 'c', originalImageUri: 'd' }, {}];
  expect(referencedPhotoUris(receipts, drafts)).toEqual(['a', 'b', 'c', 'd']);

  // `nested(9)` wraps the text in nine objects and `nested(10)` in ten, yet 'deep' is expected
  // once.
  const nested = (depth: number): unknown => (depth === 0 ? 'deep' : { in: nested(depth - 1) });
  expect(
    quarantinedPhotoUris([
      { value: 'text' },
      { value: null },
      { value: [{ imageUri: 'e' }, 5] },
      { value: nested(9) },
      { value: nested(10) },
    ]),
  ).toEqual(['text', 'e', 'deep']);
});

test('only old photos that nothing names are too many', () => {
  const now = 10 * PHOTO_CLEANUP_MIN_AGE_MS;
  // Exactly the minimum age is old enough, one millisecond less is not, and a photo of unknown age
  // stays.
  const photos = [
    { key: 'named', touchedAt: 0 },
    { key: 'old', touchedAt: now - PHOTO_CLEANUP_MIN_AGE_MS },
    { key: 'young', touchedAt: now - PHOTO_CLEANUP_MIN_AGE_MS + 1 },
    { key: 'ageless' },
  ];
  expect(orphanedPhotoKeys(photos, new Set(['named']), now)).toEqual(['old']);
  // When no names are known at all, nothing is given up, not even 'old'.
  expect(orphanedPhotoKeys(photos, new Set(), now)).toEqual([]);
});
