import type { Bytes } from '@/platform/bytes';
import { clock } from '@/platform/clock';
import { compression } from '@/platform/compression';
import { files } from '@/platform/files';
import { idle } from '@/platform/idle';

type AddOptions = {
  /** Off for photos, which get no smaller. */
  readonly compress?: boolean;
};

/** Adds a file to an archive. Its folders are a part of the path, with "/" between them. */
export type AddToZip = (path: string, bytes: Bytes, options?: AddOptions) => Promise<void>;

/**
 * Writes an archive with the files that `fill` adds, of which the memory holds one at a time. When
 * one fails, the unfinished archive stays.
 */
export async function writeZip(uri: string, fill: (add: AddToZip) => Promise<void>): Promise<void> {
  await files.writeInPieces(uri, async (append) => {
    const directory: Bytes[] = [];
    let length = 0;
    const write = async (...pieces: Bytes[]) => {
      for (const piece of pieces) {
        length += piece.length;
        assertFitsZip(directory.length, length);
        await append(piece);
      }
    };

    await fill(async (path, bytes, { compress = true } = {}) => {
      assertFitsZip(directory.length + 1, length);
      const data = compress ? await compression.deflate(bytes, 'raw') : bytes;
      const name = new TextEncoder().encode(path);
      const about = [
        ...word(VERSION),
        ...word(NAMES_IN_UTF8),
        ...word(compress ? DEFLATED : STORED),
        ...timeOf(clock.now()),
        ...double(await compression.crc32(bytes)),
        ...double(data.length),
        ...double(bytes.length),
        ...word(name.length),
        ...word(0), // extra fields
      ];
      directory.push(
        Uint8Array.from([
          ...double(0x02014b50),
          ...word(VERSION),
          ...about,
          ...word(0), // comment
          ...word(0), // disk
          ...word(0), // internal attributes
          ...double(0), // external attributes
          ...double(length),
          ...name,
        ]),
      );
      await write(Uint8Array.from([...double(0x04034b50), ...about, ...name]), data);
      // The screen gets its turn.
      await idle.next();
    });

    const start = length;
    await write(...directory);
    await write(
      Uint8Array.from([
        ...double(0x06054b50),
        ...word(0), // disk
        ...word(0), // disk of the directory
        ...word(directory.length),
        ...word(directory.length),
        ...double(length - start),
        ...double(start),
        ...word(0), // comment
      ]),
    );
  });
}

// What the fields of the format can count to. Larger archives have others, which not all programs
// read.
const MOST_BYTES = 0xffff_fffe;
const MOST_ENTRIES = 0xfffe;

/** Throws what the user reads. Who knows the sizes asks before hours of writing. */
export function assertFitsZip(entries: number, bytes: number): void {
  if (bytes > MOST_BYTES) throw new Error('A zip file can’t hold more than 4 GB.');
  if (entries > MOST_ENTRIES) throw new Error('A zip file can’t hold more than 65,000 files.');
}

const VERSION = 20;
const NAMES_IN_UTF8 = 1 << 11;
const STORED = 0;
const DEFLATED = 8;

const word = (value: number) => [value & 255, (value >>> 8) & 255];
const double = (value: number) => [...word(value), ...word(value >>> 16)];

/** The time and the date, to two seconds. */
function timeOf(now: Date): number[] {
  const time = (now.getHours() << 11) | (now.getMinutes() << 5) | (now.getSeconds() >> 1);
  const date = ((now.getFullYear() - 1980) << 9) | ((now.getMonth() + 1) << 5) | now.getDate();
  return [...word(time), ...word(date)];
}
