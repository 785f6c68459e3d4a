/*
 * Checks the compression against Node's zlib in both directions, so that two errors of its own
 * can't cancel each other out. Each format runs the same cases, while the checksum, which has no
 * format, is compared once.
 */
import { crc32, deflateRawSync, deflateSync, inflateRawSync, inflateSync } from 'node:zlib';
import { describe, expect, it } from 'vitest';
import { compression } from './compression';

const FORMATS = [
  ['raw', deflateRawSync, inflateRawSync],
  ['zlib', deflateSync, inflateSync],
] as const;

/** Words that come again, and noise that nothing makes smaller. */
function sample(length: number) {
  // A fixed seed gives the same bytes in every run. The product stays below 2^53, so the remainder
  // is exact.
  let seed = 1;
  return Uint8Array.from({ length }, (_, index) => {
    seed = (seed * 16_807) % 2_147_483_647;
    return index % 3000 < 2000 ? index % 61 : seed & 255;
  });
}

describe.each(FORMATS)('%s', (format, deflated, inflated) => {
  it('writes what others read, and reads what they write', async () => {
    // Zero bytes still need one closing push in the scripted version; 700,001 bytes take eleven
    // steps of 64 KiB.
    for (const length of [0, 1, 700_001]) {
      const bytes = sample(length);
      const small = await compression.deflate(bytes, format);
      expect(Buffer.compare(inflated(small), bytes)).toBe(0);
      const read = await compression.inflate(new Uint8Array(deflated(bytes)), format, length);
      expect(Buffer.compare(read, bytes)).toBe(0);
    }
  });

  it('refuses damaged bytes, and more of them than allowed', async () => {
    const small = await compression.deflate(sample(700_000), format);
    // One byte below the true length.
    await expect(compression.inflate(small, format, 699_999)).rejects.toThrow();
    const short = small.slice(0, small.length - 2000);
    await expect(compression.inflate(short, format, 700_000)).rejects.toThrow();
    const bomb = new Uint8Array(deflated(new Uint8Array(50_000_000)));
    await expect(compression.inflate(bomb, format, 1000)).rejects.toThrow();
  });
});

it('gives the checksum of archives', async () => {
  for (const bytes of [sample(0), sample(5), sample(100_000)]) {
    expect(await compression.crc32(bytes)).toBe(crc32(bytes));
  }
});
