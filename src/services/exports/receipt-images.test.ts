/*
 * Measures how large photos get when they share a PDF page with text, and what happens when the
 * text alone is too long. A fake resizer returns base64 whose length grows with the square of the
 * height, so the search for a fitting size runs without real images. The page then goes through
 * the real printing code, with only the native print call and the share sheet replaced.
 */
import { printToFileAsync } from 'expo-print';
import { expect, test, vi } from 'vitest';
import { files } from '@/platform/files';
import { LARGEST_PAGE, pageSize } from '@/platform/page-size';
import { photoResizer } from '@/platform/photo-resizer';
import { shareSheet } from '@/platform/share-sheet';
import { PHOTO_FOLDER } from '../photos/photo-files';
import { pageWithPhotos } from './receipt-images';
import { sharePdf } from './share-file';

vi.mock('expo-print', () => ({ printToFileAsync: vi.fn() }));
vi.mock('@/platform/pdf-printer', () => vi.importActual('../../platform/pdf-printer.ts'));

const PHOTO = `${PHOTO_FOLDER}photo.jpg`;

/** Prints a page on a phone; gives it, and the heights at which its photos were asked for. */
async function print(count: number, charactersPerSquare: number, text: string) {
  await files.writeText(PHOTO, 'photo');
  // At a detail of 0.12, a height of 1800 gives 600 + 0.12 × 3,240,000 = 389,400 characters.
  const resize = vi
    .spyOn(photoResizer, 'jpegBase64')
    .mockImplementation(async (_, height) => 'A'.repeat(600 + charactersPerSquare * height ** 2));
  // Spying again on a method returns the same spy, so the heights of earlier rows would count here
  // too.
  resize.mockClear();
  vi.spyOn(shareSheet, 'shareFile').mockReset().mockResolvedValue();
  vi.mocked(printToFileAsync).mockImplementation(async () => {
    const uri = `${files.cacheDirectory}Print/page.pdf`;
    await files.writeText(uri, 'PDF');
    return { uri, numberOfPages: 1 };
  });
  const photos = Array.from({ length: count }, (_, i) => [`r${i}`, PHOTO] as const);
  const html = await pageWithPhotos(photos, (images) => text + [...images.values()].join('\n'));
  const printing = sharePdf('Report', html);
  return { printing, html, heights: resize.mock.calls.map(([, height]) => height) };
}

test.each([
  { page: 'few photos', count: 10, detail: 0.12, text: 50_000, least: 1800 },
  { page: '200 simple ones', count: 200, detail: 0.1, text: 50_000, least: 700 },
  { page: '200 full of detail', count: 200, detail: 0.4, text: 50_000, least: 400 },
  { page: 'a year with history', count: 2000, detail: 0.15, text: 1_700_000, least: 150 },
])('$page: the photos fit beside the text, as large as they can', async (row) => {
  // The dash takes three bytes in UTF-8, so a third as many of them fills the bytes that the row
  // names.
  const { printing, html, heights } = await print(row.count, row.detail, '–'.repeat(row.text / 3));
  await printing;
  expect(pageSize(html)).toBeLessThanOrEqual(LARGEST_PAGE);
  // Placeholders have spaces after the comma, so only photos that were really embedded match.
  expect(html.match(/base64,A/g)).toHaveLength(row.count);
  expect(Math.min(...heights)).toBeGreaterThanOrEqual(row.least);
  expect(shareSheet.shareFile).toHaveBeenCalledOnce();
});

test('a phone refuses a page that is too long, and reads no photo for it', async () => {
  const { printing, heights } = await print(10, 0.1, '–'.repeat(LARGEST_PAGE / 3));
  await expect(printing).rejects.toThrow('This is too long for one PDF. Choose a shorter period.');
  expect(heights).toEqual([]);
  expect(shareSheet.shareFile).not.toHaveBeenCalled();
});
