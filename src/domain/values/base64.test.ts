/*
 * Checks the base64 conversion in both directions against Node.js, and what the reader tolerates
 * or refuses.
 */
import { expect, test } from 'vitest';
import { base64Length, base64ToBytes, bytesToBase64 } from './base64';

test('any bytes come back from the text that Node.js makes of them', () => {
  const bytes = Uint8Array.from({ length: 20_000 }, (_, i) => Math.imul(i, 2654435761) >>> 13);
  // Lengths 0 to 19 cover each remainder of the six-byte rounds; the long ones need several chunks
  // of text.
  for (const length of [...Array(20).keys(), 19_998, 19_999, 20_000]) {
    const part = bytes.subarray(0, length);
    const text = bytesToBase64(part);
    expect(text).toBe(Buffer.from(part).toString('base64'));
    expect(text).toHaveLength(base64Length(length));
    expect(Buffer.compare(part, base64ToBytes(text)!)).toBe(0);
  }
});

// Padding may be missing or wrong, and the spare bits of "QR==" are dropped.
test.each([
  ['', []],
  ['==', []],
  ['QQ', [0x41]],
  ['QQ=', [0x41]],
  ['QR==', [0x41]],
  ['QUI', [0x41, 0x42]],
  ['QUJD=', [0x41, 0x42, 0x43]],
])('"%s" is read without the right padding', (text, bytes) => {
  expect(base64ToBytes(text)).toEqual(Uint8Array.from(bytes));
});

test.each(['Q', 'QUJDR', 'QQ===', 'QQ=Q', 'QU JD', 'QQ==\n', 'Q-_Q', 'Qé=='])(
  '"%s" is refused',
  (text) => {
    expect(base64ToBytes(text)).toBeNull();
  },
);
