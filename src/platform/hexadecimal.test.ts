import { describe, expect, it } from 'vitest';
import { joinBytes } from './bytes';
import { fromHexadecimal, toHexadecimal } from './hexadecimal';

const ascii = (text: string) => new TextEncoder().encode(text);

describe('hexadecimal', () => {
  it('writes and reads every byte, in even and odd numbers and over several steps', async () => {
    for (const length of [0, 1, 2, 255, 256, 300_001]) {
      const bytes = Uint8Array.from({ length }, (_, index) => (index * 167 + (index >> 8)) & 255);
      const digits = await toHexadecimal(bytes);
      expect(Buffer.from(digits).toString()).toBe(Buffer.from(bytes).toString('hex'));
      expect(Buffer.compare(fromHexadecimal(digits), bytes)).toBe(0);
      // A view that starts at an odd place can't be taken two bytes at a time as it is.
      const shifted = (view: Uint8Array) => joinBytes([Uint8Array.of(0), view]).subarray(1);
      expect(Buffer.compare(fromHexadecimal(shifted(digits)), bytes)).toBe(0);
      expect(Buffer.compare(await toHexadecimal(shifted(bytes)), digits)).toBe(0);
    }
  });

  // Few digits are read one by one, and many through tables.
  describe.each([
    ['few digits', ''],
    ['many digits', '00'.repeat(5_000)],
  ])('of %s', (_, before) => {
    it('reads capital letters too', () => {
      const bytes = fromHexadecimal(ascii(`${before}ABcdEF`));
      expect(bytes.subarray(-3)).toEqual(Uint8Array.of(0xab, 0xcd, 0xef));
    });

    it.each(['abc', 'ab cd ', '00zz', 'zz00', '0011zz', 'ab\n0', '0x00', 'ÿÿ'])(
      'refuses "%s"',
      (text) => {
        expect(() => fromHexadecimal(ascii(before + text))).toThrow();
      },
    );
  });
});
