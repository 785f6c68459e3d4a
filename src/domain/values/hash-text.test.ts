import { expect, test } from 'vitest';
import { hashText } from './hash-text';

test.each([
  ['', 'wvjl67o803'],
  ['abc', '1dtlchkfkb1'],
])('the hash of "%s" never changes', (text, hash) => {
  expect(hashText(text)).toBe(hash);
});
