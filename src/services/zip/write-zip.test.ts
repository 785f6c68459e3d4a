/*
 * Writes one archive with `writeZip` and opens it with fflate, so that a mistake shared by this
 * app's own writer and reader can't go unnoticed. The checksum is compared separately, straight
 * from the bytes of the first header.
 */
import { crc32 } from 'node:zlib';
import { unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { files } from '@/platform/files';
import { writeZip } from './write-zip';

const ARCHIVE = `${files.cacheDirectory}test.zip`;
const utf8 = (text: string) => new TextEncoder().encode(text);

test('an archive holds its files in their order, small where that helps', async () => {
  const csv = utf8('Date,Merchant\n'.repeat(500));
  const photo = Uint8Array.from({ length: 5000 }, (_, index) => (index * index) >> 3);
  await writeZip(ARCHIVE, async (add) => {
    await add('Zürich – 2026.csv', csv);
    await add('receipts/a.jpg', photo, { compress: false });
    await add('empty.csv', utf8(''));
  });

  const archive = await files.readBytes(ARCHIVE);
  const compressed: Record<string, boolean> = {};
  // The filter serves to note the sizes of each file; it returns true so that all are unpacked.
  const entries = unzipSync(archive, {
    filter: ({ name, size, originalSize }) => {
      compressed[name] = size < originalSize;
      return true;
    },
  });
  expect(entries).toEqual({
    'Zürich – 2026.csv': csv,
    'receipts/a.jpg': photo,
    'empty.csv': utf8(''),
  });
  // Compared as a list, because `toEqual` ignores the order of an object's keys. The empty file
  // counts as not compressed: deflating nothing can't make it smaller than zero bytes.
  expect(Object.entries(compressed)).toEqual([
    ['Zürich – 2026.csv', true],
    ['receipts/a.jpg', false],
    ['empty.csv', false],
  ]);
  // The first file's checksum, without which many programs take the archive for damaged.
  expect(new DataView(archive.buffer).getUint32(14, true)).toBe(crc32(csv));
});
