import type { Bytes } from './bytes';
import { idle } from './idle';

// A phone's script engine interprets every step, which makes loops over many bytes dear. Hence two
// bytes at a time, and tables in place of arithmetic.
// An entry's index holds its first byte in the low half, as all phones and browsers order them.

/** Up to so many bytes, as of a key, the tables take longer to make than they save. */
const FEW = 4 * 1024;

/** Bytes that are written between two pauses: a few milliseconds of work on a slow phone. */
const STEP = 128 * 1024;

type Tables = {
  /** The four digits of two bytes. */
  readonly digits: Uint32Array;
  /** The first, and the second, of two bytes by its two digits; `INVALID` for other characters. */
  readonly first: Uint32Array;
  readonly second: Uint32Array;
};

const INVALID = 0x10000;
const NO_DIGITS = 'Characters that are no hexadecimal digits';

let tables: Tables | undefined;

function makeTables(): Tables {
  const digits = new Uint32Array(0x10000);
  const first = new Uint32Array(0x10000).fill(INVALID);
  const second = new Uint32Array(0x10000).fill(INVALID);

  const pairs = new Uint16Array(256);
  for (const letters of ['0123456789ABCDEF', '0123456789abcdef']) {
    for (let byte = 0; byte < 256; byte += 1) {
      const pair = letters.charCodeAt(byte >> 4) | (letters.charCodeAt(byte & 15) << 8);
      pairs[byte] = pair;
      first[pair] = byte;
      second[pair] = byte << 8;
    }
  }
  for (let two = 0; two < digits.length; two += 1) {
    digits[two] = pairs[two & 255]! | (pairs[two >> 8]! << 16);
  }
  return { digits, first, second };
}

/** Bytes with room for an even number of them, so that they can be taken two at a time. */
function evenCopy(bytes: Uint8Array): Uint16Array<ArrayBuffer> {
  const pairs = new Uint16Array(Math.ceil(bytes.length / 2));
  new Uint8Array(pairs.buffer).set(bytes);
  return pairs;
}

/** All bytes but an odd last one, two at a time, and where they lie if they can be read there. */
function pairsOf(bytes: Uint8Array): Uint16Array {
  if (bytes.byteOffset % 2 === 1) return evenCopy(bytes).subarray(0, bytes.length >> 1);
  return new Uint16Array(bytes.buffer, bytes.byteOffset, bytes.length >> 1);
}

function write(pairs: Uint16Array, digits: Uint32Array, from: number, to: number): void {
  const table = (tables ??= makeTables()).digits;
  for (let index = from; index < to; index += 1) digits[index] = table[pairs[index]!]!;
}

const DIGITS = '0123456789abcdef';

function writeFew(bytes: Uint8Array): Bytes {
  const digits = new Uint8Array(bytes.length * 2);
  for (const [index, byte] of bytes.entries()) {
    digits[2 * index] = DIGITS.charCodeAt(byte >> 4);
    digits[2 * index + 1] = DIGITS.charCodeAt(byte & 15);
  }
  return digits;
}

function readFew(digits: Uint8Array): Bytes {
  const bytes = new Uint8Array(digits.length / 2);
  for (const [index, digit] of digits.entries()) {
    const value = Number.parseInt(String.fromCharCode(digit), 16);
    if (Number.isNaN(value)) throw new Error(NO_DIGITS);
    bytes[index >> 1] = bytes[index >> 1]! * 16 + value;
  }
  return bytes;
}

/** The lower-case digits, as ASCII. Pauses now and then, so that the app answers touches. */
export async function toHexadecimal(bytes: Uint8Array): Promise<Bytes> {
  if (bytes.length <= FEW) return writeFew(bytes);
  const pairs = pairsOf(bytes);
  const digits = new Uint32Array(Math.ceil(bytes.length / 2));
  for (let from = 0; from < pairs.length; from += STEP / 2) {
    // Before the first one too: whoever made so many bytes has just taken their time.
    if (bytes.length > STEP) await idle.next();
    write(pairs, digits, from, Math.min(from + STEP / 2, pairs.length));
  }
  const written = new Uint8Array(digits.buffer, 0, bytes.length * 2);
  if (bytes.length % 2 === 1) written.set(writeFew(bytes.subarray(-1)), written.length - 2);
  return written;
}

/** Throws when the digits are odd in number, or any of them is none. */
export function fromHexadecimal(digits: Uint8Array): Bytes {
  if (digits.length % 2 !== 0) throw new Error('An odd number of hexadecimal digits');
  const length = digits.length / 2;
  if (length <= FEW) return readFew(digits);
  const source =
    digits.byteOffset % 2 === 0
      ? new Uint16Array(digits.buffer, digits.byteOffset, length)
      : evenCopy(digits);

  const { first, second } = (tables ??= makeTables());
  const pairs = new Uint16Array(Math.ceil(length / 2));
  const whole = length >> 1;
  let seen = 0;
  for (let index = 0, digit = 0; index < whole; index += 1, digit += 2) {
    const pair = first[source[digit]!]! | second[source[digit + 1]!]!;
    seen |= pair;
    pairs[index] = pair;
  }
  if (length % 2 === 1) {
    const last = first[source[length - 1]!]!;
    seen |= last;
    pairs[whole] = last;
  }
  if (seen >= INVALID) throw new Error(NO_DIGITS);
  return new Uint8Array(pairs.buffer, 0, length);
}
