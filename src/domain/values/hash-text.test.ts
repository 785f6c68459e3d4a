import { expect, test } from 'vitest';
import { hashText } from './hash-text';

// The values were made once with the public cyrb53; stored ids rest on them.
test.each([
  ['', 'wvjl67o803'],
  ['abc', '1dtlchkfkb1'],
  ['Café – 😀 \ud800', 'ylo4knxnn7'],
  ['a'.repeat(2000), '13zriicmm0z'],
  ['a’b'.repeat(1000), '24w3c44ulbe'],
])('the hash of "%s" never changes', (text, hash) => {
  expect(hashText(text)).toBe(hash);
});
