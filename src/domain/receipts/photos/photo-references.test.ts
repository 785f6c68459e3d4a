/*
 * Checks how photo addresses inside nested records are found, turned into keys and replaced.
 * Reading and rewriting both walk a value by field name to the same depth, and the key pattern
 * decides which addresses count as files of the photo folder. Identity checks matter here, because
 * an unchanged part must come back as the same object.
 */
import { describe, expect, it, test } from 'vitest';
import {
  isSafePhotoKey,
  mapPhotoRefs,
  photoRefsIn,
  rehomePhotoRefs,
  storedPhotoKeysIn,
} from './photo-references';

test('a safe photo key names a file in the photo folder, or in one folder there', () => {
  // A name may be 128 characters long: one first character and up to 127 more. Dots are fine
  // anywhere but at the start.
  const safe = ['img_1.jpg', 'originals/original-img_1.jpg', '-a', 'a..b', 'x'.repeat(128)];
  expect(safe.filter((key) => !isSafePhotoKey(key))).toEqual([]);
  const unsafe = [
    '',
    '.',
    '..',
    '.hidden',
    '../store.enc',
    'originals/.hidden',
    'originals/..',
    'a/b/c',
    '/a',
    'a/',
    'a//b',
    'a b',
    'a\\b',
    'a\n',
    'é.jpg',
    'x'.repeat(129),
  ];
  expect(unsafe.filter(isSafePhotoKey)).toEqual([]);
});

const PHOTOS = 'file:///app/documents/receipts';
/**
 * Two addresses must not be found: notes is no photo field, and the outer uri holds a list, whose
 * bare strings have no field name.
 */
const records = {
  receipts: [
    {
      id: 'r1',
      imageUri: `${PHOTOS}/img_1.jpg`,
      original: { imageUri: `${PHOTOS}/originals/original-img_1.jpg` },
      notes: `${PHOTOS}/img_9.jpg`,
    },
    { id: 'r2', imageUri: `${PHOTOS}/img_1.jpg` },
  ],
  credentials: [
    { attachments: [{ uri: `${PHOTOS}/../store.enc`, originalUri: 'https://x.org/a' }] },
  ],
  uri: [`${PHOTOS}/img_8.jpg`],
};

describe('the photo references of records', () => {
  it('lists the photos in the photo folder, each once', () => {
    expect(storedPhotoKeysIn(records)).toEqual(['img_1.jpg', 'originals/original-img_1.jpg']);
  });

  it('points safe references at this phone and leaves the others alone', () => {
    const moved = rehomePhotoRefs(records, (key) => `file:///here/${key}`);
    expect(photoRefsIn(moved)).toEqual([
      'file:///here/img_1.jpg',
      'file:///here/originals/original-img_1.jpg',
      `${PHOTOS}/../store.enc`,
      'https://x.org/a',
    ]);
    // Neither address here yields a safe key, so the whole list is returned uncopied.
    expect(moved.credentials).toBe(records.credentials);
    expect(moved.receipts[0]?.notes).toBe(records.receipts[0]?.notes);
  });

  it('gives back the very same value when nothing changes', () => {
    expect(mapPhotoRefs(records, () => undefined)).toBe(records);
  });

  it('looks 12 levels deep', () => {
    // The outermost object is level 0, so nested(12) has its uri at level 12, the last one looked
    // at.
    const nested = (levels: number): unknown =>
      levels === 0 ? { uri: 'found' } : { inner: nested(levels - 1) };
    expect(photoRefsIn(nested(12))).toEqual(['found']);
    expect(photoRefsIn(nested(13))).toEqual([]);
    expect(mapPhotoRefs(nested(13), () => 'new')).toEqual(nested(13));
  });

  it('is done at once with a record of a hundred thousand photos', () => {
    // Copying the record once for each changed field would make the work grow with the square of
    // the count.
    const photos = Array.from({ length: 100_000 }, (_, i) => [`p${i}`, { uri: 'photos/a.jpg' }]);
    const moved = mapPhotoRefs(Object.fromEntries(photos), () => 'here');
    expect(moved.p99999).toEqual({ uri: 'here' });
  }, 10_000);
});
