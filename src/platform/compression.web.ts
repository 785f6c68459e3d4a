import { Deflate, Inflate, Unzlib, Zlib } from 'fflate';
import { joinBytes, type Bytes } from './bytes';
import type { Compression } from './compression.types';
import { idle } from './idle';

/**
 * So much is done at a time, between which the screen gets its turn. It holds 66 MB at most, so
 * that a limit is never passed by much more.
 */
const STEP = 64 * 1024;

/** Sends the bytes through a stream, and gives what comes out of it. */
async function through(
  stream: Deflate | Zlib | Inflate | Unzlib,
  bytes: Bytes,
  limit = Number.POSITIVE_INFINITY,
): Promise<Bytes> {
  const chunks: Uint8Array[] = [];
  let length = 0;
  stream.ondata = (chunk) => {
    length += chunk.length;
    if (length > limit) throw new Error('More bytes than allowed');
    chunks.push(chunk);
  };
  let from = 0;
  do {
    if (from > 0) await idle.next();
    stream.push(bytes.subarray(from, from + STEP), from + STEP >= bytes.length);
    from += STEP;
  } while (from < bytes.length);
  return joinBytes(chunks);
}

const CRC_TABLE = Uint32Array.from({ length: 256 }, (_, byte) => {
  let crc = byte;
  for (let bit = 0; bit < 8; bit += 1) crc = crc & 1 ? (crc >>> 1) ^ 0xedb88320 : crc >>> 1;
  return crc;
});

export const compression: Compression = {
  deflate: async (bytes, format) =>
    through(format === 'raw' ? new Deflate({ level: 9 }) : new Zlib({ level: 9 }), bytes),

  inflate: async (bytes, format, limit) =>
    through(format === 'raw' ? new Inflate() : new Unzlib(), bytes, limit),

  async crc32(bytes) {
    let crc = -1;
    for (const byte of bytes) crc = CRC_TABLE[(crc ^ byte) & 255]! ^ (crc >>> 8);
    return ~crc >>> 0;
  },
};
