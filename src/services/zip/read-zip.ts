import type { Bytes } from '@/platform/bytes';
import { compression } from '@/platform/compression';

/** Any file that can be read at every position. */
export type ZipSource = {
  readonly size: number;
  /** Gives fewer bytes than asked for where the file ends. */
  read(from: number, length: number): Promise<Bytes>;
};

/** An archive, or a file in it, that isn't as the format has it. */
export class ZipFormatError extends Error {}

type ZipDirectoryEntry = {
  readonly name: string;
  readonly method: number;
  readonly crc32: number;
  readonly compressedSize: number;
  readonly size: number;
  readonly localOffset: number;
};

type ReadOptions = {
  /** Whether the caller wants the file of that name. */
  readonly accept: (name: string) => boolean;
  readonly onEntry: (name: string, bytes: Bytes) => Promise<void>;
  /** Larger files are left out, whichever of their sizes is. */
  readonly maxEntryBytes: number;
  /** Gets the name of a damaged file, which then costs no other. Without it, the reading ends. */
  readonly onDamaged?: (name: string) => void;
};

const LOCAL_HEADER = 0x04034b50;
const DIRECTORY_HEADER = 0x02014b50;
const END_RECORD = 0x06054b50;

const LOCAL_HEADER_LENGTH = 30;
const DIRECTORY_HEADER_LENGTH = 46;
const END_RECORD_LENGTH = 22;
const LONGEST_COMMENT = 0xffff;

/** That of 65,535 files with long names. A larger one would only fill the memory. */
const MAX_DIRECTORY_BYTES = 16 * 1024 * 1024;

const STORED = 0;
const DEFLATED = 8;

/** False also for an archive without files. */
export async function isZipFile(file: ZipSource): Promise<boolean> {
  if (file.size < END_RECORD_LENGTH) return false;
  return numbersIn(await file.read(0, 4)).double(0) === LOCAL_HEADER;
}

/**
 * Hands the wanted files of an archive to the caller, one after the other. Gives the sizes of all
 * files in it by their names, and the names of the wanted ones that were too large.
 */
export async function readZip(
  file: ZipSource,
  { accept, maxEntryBytes, onDamaged, onEntry }: ReadOptions,
): Promise<{ readonly sizes: ReadonlyMap<string, number>; readonly oversized: readonly string[] }> {
  const entries = await readDirectory(file);
  const oversized: string[] = [];
  for (const entry of entries) {
    const { compressedSize, name, size } = entry;
    if (!accept(name)) continue;
    if (size > maxEntryBytes || compressedSize > maxEntryBytes) {
      oversized.push(name);
      continue;
    }
    let bytes: Bytes;
    try {
      bytes = await readEntry(file, entry);
    } catch (error) {
      if (!onDamaged || !(error instanceof ZipFormatError)) throw error;
      onDamaged(name);
      continue;
    }
    await onEntry(name, bytes);
  }
  return { sizes: new Map(entries.map(({ name, size }) => [name, size])), oversized };
}

async function readDirectory(file: ZipSource): Promise<readonly ZipDirectoryEntry[]> {
  const from = Math.max(0, file.size - END_RECORD_LENGTH - LONGEST_COMMENT);
  const tail = numbersIn(await file.read(from, file.size - from));
  let end = tail.length - END_RECORD_LENGTH;
  while (end >= 0 && tail.double(end) !== END_RECORD) end -= 1;
  if (end < 0) throw new ZipFormatError('Not a zip file');

  const count = tail.word(end + 10);
  const length = tail.double(end + 12);
  const offset = tail.double(end + 16);
  if (offset + length > file.size) throw new ZipFormatError('Zip directory is out of range');
  if (length > MAX_DIRECTORY_BYTES) throw new ZipFormatError('Zip directory is corrupt');

  const bytes = await file.read(offset, length);
  const directory = numbersIn(bytes);
  const decoder = new TextDecoder();
  const entries: ZipDirectoryEntry[] = [];
  let at = 0;
  while (entries.length < count) {
    if (directory.double(at) !== DIRECTORY_HEADER) {
      throw new ZipFormatError('Zip directory is corrupt');
    }
    const name = at + DIRECTORY_HEADER_LENGTH;
    const afterName = name + directory.word(at + 28);
    entries.push({
      name: decoder.decode(bytes.subarray(name, afterName)),
      method: directory.word(at + 10),
      crc32: directory.double(at + 16),
      compressedSize: directory.double(at + 20),
      size: directory.double(at + 24),
      localOffset: directory.double(at + 42),
    });
    at = afterName + directory.word(at + 30) + directory.word(at + 32);
  }
  // A wrong count would leave out files without a word.
  if (at !== length) throw new ZipFormatError('Zip directory is corrupt');
  return entries;
}

async function readEntry(file: ZipSource, entry: ZipDirectoryEntry): Promise<Bytes> {
  const { compressedSize, crc32, localOffset, method, name, size } = entry;
  const corrupt = () => new ZipFormatError(`Zip entry ${name} is corrupt`);
  const header = numbersIn(await file.read(localOffset, LOCAL_HEADER_LENGTH));
  if (header.double(0) !== LOCAL_HEADER) throw corrupt();
  // Its own name and extra field may differ in length from those of the directory.
  const start = localOffset + LOCAL_HEADER_LENGTH + header.word(26) + header.word(28);
  const data = await file.read(start, compressedSize);
  if (data.length < compressedSize) throw new ZipFormatError(`Zip entry ${name} is truncated`);
  if (method !== STORED && method !== DEFLATED) {
    throw new ZipFormatError(`Zip entry ${name} uses an unsupported compression method`);
  }
  const bytes = method === STORED ? data : await inflated(data, size);
  // One wrong bit in a record may be another amount.
  if (bytes?.length !== size || (await compression.crc32(bytes)) !== crc32) throw corrupt();
  return bytes;
}

/** Null when the bytes don't open, or hold more than they should. */
async function inflated(data: Bytes, size: number): Promise<Bytes | null> {
  try {
    return await compression.inflate(data, 'raw', size);
  } catch {
    return null;
  }
}

/** The numbers of the format; those past the end are zero. */
function numbersIn(bytes: Bytes) {
  const byte = (at: number) => bytes[at] ?? 0;
  const word = (at: number) => byte(at) | (byte(at + 1) << 8);
  return {
    length: bytes.length,
    word,
    double: (at: number) => (word(at) | (word(at + 2) << 16)) >>> 0,
  };
}
