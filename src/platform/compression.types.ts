import type { Bytes } from './bytes';

/** The compressed bytes alone, as zip archives hold them, or with a header and a checksum. */
export type DeflateFormat = 'raw' | 'zlib';

/** Deflate and its relatives, also for many megabytes without a frozen screen. */
export interface Compression {
  /** Makes the bytes as small as it can. */
  deflate(bytes: Bytes, format: DeflateFormat): Promise<Bytes>;
  /**
   * Rejects when the bytes don't open, and when they hold more than `limit`: a few kilobytes of a
   * hostile file could fill the memory.
   */
  inflate(bytes: Bytes, format: DeflateFormat, limit: number): Promise<Bytes>;
  /** The checksum that zip archives carry. */
  crc32(bytes: Bytes): Promise<number>;
}
