/*
 * Checks which drawn signatures the schema accepts and which message comes first for those it
 * refuses.
 */
import { expect, test } from 'vitest';
import { DrawnSignatureSchema, type SignatureStroke } from './drawn-signature';

const LINE: SignatureStroke = [
  [10, 10],
  [200, 100],
];
/**
 * Two points in the same place, so a length check alone would take it for a line.
 */
const DOT: SignatureStroke = [
  [10, 10],
  [10, 10],
];

// The y of 301 fits the grid but not the pad's height of 300. The last row has 500 + 301 = 801
// points, one above the limit, though each stroke alone is within it.
test.each([
  ['a line', [DOT, LINE], undefined],
  ['nothing', [], 'Draw a signature to sign.'],
  ['mere touches', [DOT, DOT], 'Draw a signature to sign.'],
  ['a line below the pad', [[...LINE, [0, 301]]], 'A point is outside the pad.'],
  [
    'too many points over all strokes',
    [Array(500).fill([1, 2]), [...Array(300).fill([1, 2]), [3, 4]]],
    'The signature has too many points.',
  ],
])('%s', (_what, strokes, message) => {
  const { error } = DrawnSignatureSchema.safeParse({ height: 300, strokes });
  // Without an expected message this demands that parsing succeeds, as only then is there no
  // error.
  expect(error?.issues[0]?.message).toBe(message);
  if (message) expect(error?.issues[0]?.path).toEqual(['strokes']);
});
