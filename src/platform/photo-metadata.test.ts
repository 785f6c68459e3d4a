/*
 * Photos are written as hex, in groups whose spaces the helper strips. In the first case both
 * `ffe1` segments before `ffda` go, while the same bytes after it stay, as part of the image data.
 */
import { expect, test } from 'vitest';
import { withoutPhotoMetadata } from './photo-metadata';

const bytes = (hex: string) => Uint8Array.from(Buffer.from(hex.replaceAll(' ', ''), 'hex'));

test.each([
  [
    'the metadata goes, wherever it stands before the image',
    'ffd8 ffe0 0003 aa ffe1 0006 45786966 ffdb 0003 bb ffe1 0002 ffda 0002 ffe1 0002 ffd9',
    'ffd8 ffe0 0003 aa ffdb 0003 bb ffda 0002 ffe1 0002 ffd9',
  ],
  ['a photo that breaks off stays', 'ffd8 ffe0 00ff aa', 'ffd8 ffe0 00ff aa'],
  ['another kind of image stays', '89504e47 ffe1 0002', '89504e47 ffe1 0002'],
  ['nothing stays nothing', '', ''],
])('%s', (_what, photo, expected) => {
  expect(withoutPhotoMetadata(bytes(photo))).toEqual(bytes(expected));
});
