const ALPHABET = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/';

const encoder = new TextEncoder();

/** What passes for base64; the padding may be missing. */
export const BASE64_PATTERN = /^[A-Za-z0-9+/]*={0,2}$/;

/** How many characters so many bytes take. */
export function base64Length(byteCount: number): number {
  return Math.ceil(byteCount / 3) * 4;
}

// Backups are megabytes, and the phone's script engine pays for every single step. So both ways
// take two neighbours at once, bytes or digits, read as one 16-bit number that a table translates.
// In such a number the first of the two is the low byte, on every phone and computer we run on.

type PairTables = {
  /** For a pair of bytes: the two digits of its first 12 bits, as the codes of two characters. */
  digitsOfStart: Uint16Array;
  /** The same of its last 12 bits, in the upper half of 32 bits. */
  digitsOfEnd: Uint32Array;
  /** For a pair of digits: the pair of bytes that starts with its 12 bits. */
  startOfBytes: Uint16Array;
  /** The pair of bytes that ends with its 12 bits. */
  endOfBytes: Uint16Array;
};

let pairTables: PairTables | undefined;

function makePairTables(): PairTables {
  const codes = encoder.encode(ALPHABET);
  const digitsOfStart = new Uint16Array(0x10000);
  const digitsOfEnd = new Uint32Array(0x10000);
  const startOfBytes = new Uint16Array(0x10000);
  const endOfBytes = new Uint16Array(0x10000);
  for (let bits = 0; bits < 0x1000; bits += 1) {
    const digits = codes[bits >> 6]! | (codes[bits & 63]! << 8);
    startOfBytes[digits] = swapBytes(bits << 4);
    endOfBytes[digits] = swapBytes(bits);
    for (let others = 0; others < 16; others += 1) {
      digitsOfStart[swapBytes((bits << 4) | others)] = digits;
      digitsOfEnd[swapBytes((others << 12) | bits)] = digits * 0x10000;
    }
  }
  return { digitsOfStart, digitsOfEnd, startOfBytes, endOfBytes };
}

function swapBytes(pair: number): number {
  return ((pair & 0xff) << 8) | (pair >> 8);
}

export function bytesToBase64(bytes: Uint8Array): string {
  pairTables ??= makePairTables();
  const { digitsOfStart, digitsOfEnd } = pairTables;

  // Three bytes are two pairs that share the middle byte. A second copy, one byte further on, lets
  // every byte be read as the first and as the second of a pair.
  const rounds = Math.ceil(bytes.length / 6);
  const copy = new Uint8Array(rounds * 6);
  const shiftedCopy = new Uint8Array(rounds * 6 + 2);
  copy.set(bytes);
  shiftedCopy.set(bytes, 1);
  const pairs = new Uint16Array(copy.buffer);
  const shiftedPairs = new Uint16Array(shiftedCopy.buffer);

  const length = rounds * 2;
  const digits = new Uint32Array(length);
  for (let from = 0, to = 0; to < length; from += 3, to += 2) {
    digits[to] = digitsOfStart[pairs[from]!]! + digitsOfEnd[shiftedPairs[from + 1]!]!;
    digits[to + 1] = digitsOfStart[shiftedPairs[from + 2]!]! + digitsOfEnd[pairs[from + 2]!]!;
  }
  return asciiText(new Uint8Array(digits.buffer))
    .slice(0, Math.ceil((bytes.length * 4) / 3))
    .padEnd(base64Length(bytes.length), '=');
}

function asciiText(codes: Uint8Array): string {
  // A call takes only so many arguments.
  const chunk = 0x2000;
  let text = '';
  for (let start = 0; start < codes.length; start += chunk) {
    text += Reflect.apply(String.fromCharCode, null, codes.subarray(start, start + chunk));
  }
  return text;
}

/** The bytes of a base64 text, or null when it is none. */
export function base64ToBytes(text: string): Uint8Array<ArrayBuffer> | null {
  if (!BASE64_PATTERN.test(text)) return null;
  const padding = text.indexOf('=', text.length - 2);
  const digitCount = padding === -1 ? text.length : padding;
  if (digitCount % 4 === 1) return null;

  pairTables ??= makePairTables();
  const { startOfBytes, endOfBytes } = pairTables;
  const rounds = Math.ceil(digitCount / 8);
  // "A" is the digit 0.
  const digits = new Uint8Array(rounds * 8).fill(ALPHABET.charCodeAt(0));
  digits.set(encoder.encode(text).subarray(0, digitCount));
  const pairs = new Uint16Array(digits.buffer);

  // Eight digits are three pairs of bytes. What a shift moves beyond 16 bits falls away.
  const length = rounds * 3;
  const bytes = new Uint16Array(length);
  for (let from = 0, to = 0; to < length; from += 4, to += 3) {
    const second = endOfBytes[pairs[from + 1]!]!;
    const third = startOfBytes[pairs[from + 2]!]!;
    bytes[to] = startOfBytes[pairs[from]!]! | (second << 8);
    bytes[to + 1] = (second >> 8) | (third << 8);
    bytes[to + 2] = (third >> 8) | endOfBytes[pairs[from + 3]!]!;
  }
  return new Uint8Array(bytes.buffer).slice(0, Math.floor((digitCount * 3) / 4));
}
