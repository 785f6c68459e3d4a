/*
 * Checks which photo addresses the records still name, and which files may be deleted because none
 * of them does. The collectors differ by kind of record, and unreadable records give up all texts
 * within reach. The cleanup then weighs names and age together.
 */
import { expect, test } from 'vitest';
import {
  cmePhotoUris,
  credentialPhotoUris,
  evidencePhotoUris,
  orphanedPhotoKeys,
  PHOTO_CLEANUP_MIN_AGE_MS,
  quarantinedPhotoUris,
  referencedPhotoUris,
} from './unreferenced-photos';

test('photos are named by receipts and drafts, and by whatever could not be read', () => {
  // An empty address is dropped, as is a missing one.
  const receipts = [{ imageUri: 'a', original: { imageUri: 'b' } }, { imageUri: '' }];
  const drafts = [{ imageUri: 'c', originalImageUri: 'd' }, {}];
  expect(referencedPhotoUris(receipts, drafts)).toEqual(['a', 'b', 'c', 'd']);

  const attachment = { uri: 'v', originalUri: 'w', mimeType: 'image/jpeg' };
  expect(credentialPhotoUris([{ attachment }, {}])).toEqual(['v', 'w']);
  expect(cmePhotoUris([{ certificate: attachment }, {}])).toEqual(['v', 'w']);
  const photos = ['x', 'y'].map((imageUri) => ({ id: imageUri, imageUri, addedAt: '' }));
  const evidence = { utilities: { attachments: photos }, drivers_license: { attachments: [] } };
  expect(evidencePhotoUris({ answers: {}, evidence })).toEqual(['x', 'y']);

  // Nine objects around the text are still searched, ten are not, so "deep" comes out once.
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
  // The age limit is inclusive: "old" is exactly 600,000 ms old and goes, "young" is 1 ms short. A
  // file without a time stays.
  const photos = [
    { key: 'named', touchedAt: 0 },
    { key: 'old', touchedAt: now - PHOTO_CLEANUP_MIN_AGE_MS },
    { key: 'young', touchedAt: now - PHOTO_CLEANUP_MIN_AGE_MS + 1 },
    { key: 'ageless' },
  ];
  expect(orphanedPhotoKeys(photos, new Set(['named']), now)).toEqual(['old']);
  // Even "old" stays when no key is named at all.
  expect(orphanedPhotoKeys(photos, new Set(), now)).toEqual([]);
});
