/*
 * Checks how a photo's address is cut to a stored key and which file ending it gets.
 */
import { expect, test } from 'vitest';
import { photoExtension, photoKey } from './photo-keys';

// The last "/receipts/" counts, and a stray "%" that can't be decoded stays as it is.
test.each([
  ['file:///data/receipts/img%20a.jpg', 'img a.jpg'],
  ['file:///data/receipts/originals/original-a.jpg', 'originals/original-a.jpg'],
  ['file:///receipts/old/receipts/img_100%.jpg', 'img_100%.jpg'],
  ['file:///data/receipts/', undefined],
  ['file:///cache/receipts-view/a.jpg', undefined],
])('the key of %s is %s', (uri, key) => {
  expect(photoKey(uri)).toBe(key);
});

test('the ending of a photo is that of its name', () => {
  expect(['a/scan.JPEG', 'a.b/scan', 'a/img.exe'].map(photoExtension)).toEqual([
    'jpeg',
    'jpg',
    'jpg',
  ]);
});
