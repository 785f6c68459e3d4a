/*
 * Checks the zip reader against whole and damaged archives, one made by `writeZip` before the
 * tests and others by fflate. Damage is done to copies, so the archive that the tests share stays
 * as written. The positions of the damage follow from the layout that `writeZip` gives, and shift
 * when the names, their order or the headers change.
 */
import { deflateRawSync } from 'node:zlib';
import { zipSync } from 'fflate';
import { beforeAll, describe, expect, it, test } from 'vitest';
import type { Bytes } from '@/platform/bytes';
import { files } from '@/platform/files';
import { isZipFile, readZip, ZipFormatError, type ZipSource } from './read-zip';
import { writeZip } from './write-zip';

const ARCHIVE = `${files.cacheDirectory}test.zip`;
const utf8 = (text: string) => new TextEncoder().encode(text);

const FILES: Readonly<Record<string, Bytes>> = {
  'data.json': utf8('{"amountCents":18000}'.repeat(9)),
  'photos/first.jpg': Uint8Array.from({ length: 60 }, (_, at) => at * at),
  'photos/originals/Zürich.jpg': Uint8Array.from({ length: 40 }, (_, at) => at * 7),
  'photos/empty.jpg': utf8(''),
};

/**
 * `slice` stops at the end of the bytes, so a read past it comes back short, which is how
 * `readZip` notices truncated data.
 */
const sourceOf = (bytes: Bytes): ZipSource => ({
  size: bytes.length,
  read: async (from, length) => bytes.slice(from, from + length),
});

/**
 * By default a name outside `FILES` is declined, so a file whose name was damaged counts as
 * missing.
 */
async function read(archive: Bytes, wanted = (name: string) => name in FILES, maxEntryBytes = 1e4) {
  const found: Record<string, Bytes> = {};
  const damaged: string[] = [];
  const result = await readZip(sourceOf(archive), {
    accept: wanted,
    maxEntryBytes,
    onEntry: async (name, bytes) => void (found[name] = bytes),
    onDamaged: (name) => damaged.push(name),
  });
  return { ...result, found, damaged };
}

let archive: Bytes;
beforeAll(async () => {
  await writeZip(ARCHIVE, async (add) => {
    for (const [name, bytes] of Object.entries(FILES)) {
      await add(name, bytes, { compress: name === 'data.json' });
    }
  });
  archive = await files.readBytes(ARCHIVE);
});

test('what the app and other programs write is read back', async () => {
  // fflate puts the comment into each directory entry, 7 bytes that the reader has to step over to
  // find the next entry.
  const byOthers = new Uint8Array(zipSync({ ...FILES }, { comment: 'by hand' }));
  for (const zip of [archive, byOthers]) {
    expect(await isZipFile(sourceOf(zip))).toBe(true);
    const { found, sizes } = await read(zip);
    expect(found).toEqual(FILES);
    expect([...sizes.keys()]).toEqual(Object.keys(FILES));
  }
  const others = (name: string) => name !== 'photos/first.jpg';
  // With a limit of 45, data.json is too large at 21 × 9 = 189 bytes. `sizes` still lists it, and
  // the declined photo too.
  const { found, sizes, oversized } = await read(archive, others, 45);
  expect(Object.keys(found)).toEqual(['photos/originals/Zürich.jpg', 'photos/empty.jpg']);
  expect(oversized).toEqual(['data.json']);
  expect(sizes.size).toBe(4);
  expect(await isZipFile(sourceOf(utf8('{"format":"velno-export"}')))).toBe(false);
  // Without files there is just the end record: its 22 bytes pass the length check, but begin with
  // another signature.
  expect(await isZipFile(sourceOf(new Uint8Array(zipSync({}))))).toBe(false);
});

test('whichever bit flips, the archive is refused or one file is missing', async () => {
  const outcomes = { refused: 0, one: 0, none: 0 };
  for (let bit = 0; bit < archive.length * 8; bit += 1) {
    const flipped = archive.slice();
    // Bit 13, for example, lies in byte 13 >> 3 = 1, under the mask 1 << 5 = 32.
    flipped[bit >> 3]! ^= 1 << (bit & 7);
    const reading = await read(flipped).catch((error: unknown) => {
      expect(error).toBeInstanceOf(ZipFormatError);
      return null;
    });
    if (!reading) {
      outcomes.refused += 1;
      continue;
    }
    const { found } = reading;
    for (const [name, bytes] of Object.entries(found)) expect(bytes).toEqual(FILES[name]);
    const missing = Object.keys(FILES).length - Object.keys(found).length;
    expect(missing, `bit ${bit}`).toBeLessThanOrEqual(1);
    outcomes[missing === 1 ? 'one' : 'none'] += 1;
  }
  // Shows that the loop has met each of the three outcomes often, and not just refusals.
  expect(Math.min(...Object.values(outcomes))).toBeGreaterThan(100);
});

describe('an archive', () => {
  // Without `onDamaged`, the first damaged file makes `readZip` reject.
  const all = { accept: () => true, maxEntryBytes: 1e4, onEntry: async () => {} };
  const refusal = (zip: Bytes) => readZip(sourceOf(zip), all);
  const changed = (at: number, ...bytes: number[]) => {
    const zip = archive.slice();
    zip.set(bytes, at < 0 ? zip.length + at : at);
    return zip;
  };

  it('says what is wrong with it', async () => {
    // Where the directory starts, counted from the end: the end record, four headers and the
    // names. The last 1 is for the "ü", one character in the string but two bytes in the archive.
    const directory = archive.length - 22 - 4 * 46 - Object.keys(FILES).join('').length - 1;
    await expect(refusal(archive.slice(0, -1))).rejects.toThrow('Not a zip file');
    await expect(refusal(changed(-6, 0, 0, 255))).rejects.toThrow('Zip directory is out of range');
    await expect(refusal(changed(-12, 5))).rejects.toThrow('Zip directory is corrupt');
    await expect(refusal(changed(directory + 10, 9))).rejects.toThrow(
      'Zip entry data.json uses an unsupported compression method',
    );
    // Declares 255 + 15 × 256 = 4095 compressed bytes: more than the archive has, yet under
    // `maxEntryBytes`, above which the file would be skipped without an error.
    await expect(refusal(changed(directory + 20, 255, 15))).rejects.toThrow(
      'Zip entry data.json is truncated',
    );
    await expect(refusal(changed(40, 0))).rejects.toThrow('Zip entry data.json is corrupt');
  });

  it('holds no more than it declares', async () => {
    const bomb = deflateRawSync(new Uint8Array(1e6));
    // The data of data.json begins at 39, after a header of 30 bytes and a name of 9. The
    // directory still declares 189 bytes for it.
    const zip = changed(39, ...bomb.subarray(0, 20));
    await expect(refusal(zip)).rejects.toThrow('Zip entry data.json is corrupt');
  });
});
