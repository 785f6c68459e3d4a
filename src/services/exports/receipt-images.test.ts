import { expect, test, vi } from 'vitest';
import { files } from '@/platform/files';
import { photoResizer } from '@/platform/photo-resizer';
import { PHOTO_FOLDER } from '../photos/photo-files';
import { embedImages } from './receipt-images';

const PHOTO = `${PHOTO_FOLDER}photo.jpg`;

/** How large the page gets, in MB, and the heights at which its photos were asked for. */
async function embed(count: number, charactersPerSquare: number) {
  await files.writeText(PHOTO, 'photo');
  const resize = vi
    .spyOn(photoResizer, 'jpegBase64')
    .mockImplementation(async (_, height) => 'A'.repeat(600 + charactersPerSquare * height ** 2));
  resize.mockClear();
  const images = await embedImages(Array.from({ length: count }, (_, i) => [`r${i}`, PHOTO]));
  const size = [...images.values()].reduce((sum, { length }) => sum + length, 0) / 1e6;
  return { count: images.size, size, heights: resize.mock.calls.map(([, height]) => height) };
}

test('photos get smaller the more there are, and always fit on a page that prints', async () => {
  const few = await embed(10, 0.12);
  expect(few.heights).toEqual(Array.from({ length: 10 }, () => 1800));

  const usual = await embed(200, 0.1);
  expect(usual.count).toBe(200);
  expect(usual.size).toBeLessThan(19);
  expect(usual.heights).toHaveLength(200);
  expect(usual.heights[0]).toBeGreaterThan(700);

  const detailed = await embed(200, 0.4);
  expect(detailed.count).toBe(200);
  expect(detailed.size).toBeLessThan(19);
  expect(detailed.heights.at(-1)).toBeGreaterThan(400);
});
