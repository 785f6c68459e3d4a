/*
 * Checks the split first on worked examples, then on 5000 random draws for what must hold of any
 * split: an exact sum and fair parts.
 */
import { expect, test } from 'vitest';
import { randomNumbers } from '../../../tests/random-numbers';
import { apportionCents } from './apportion-cents';
import { sumCents } from './sums';

test.each([
  [100, [1, 1, 1], [34, 33, 33]],
  [100, [1, 2], [33, 67]],
  [2, [1, 3], [0, 2]],
  [5, [0, 0, 0], [2, 2, 1]],
  [7, [], []],
  // The product of these amounts is beyond what a number holds exactly.
  [900_719_925_474_099, [900_719_925_474_098, 1], [900_719_925_474_098, 1]],
])('%i cents over %j', (total, weights, parts) => {
  expect(apportionCents(total, weights)).toEqual(parts);
});

test('every sum is kept, and each part is within a cent of its exact share', () => {
  const random = randomNumbers(7);
  for (let round = 0; round < 5000; round += 1) {
    const size = 10 ** (1 + random(9));
    // A zero from `random(4)` makes the weight 0, which mixes empty shares into the draws.
    const weights = Array.from({ length: 1 + random(8) }, () => random(4) && random(size));
    const total = random(size);
    const parts = apportionCents(total, weights);
    expect(sumCents(parts)).toBe(total);
    const weightSum = sumCents(weights);
    parts.forEach((part, i) => {
      const exact = weightSum ? (total * (weights[i] ?? 0)) / weightSum : total / weights.length;
      expect(part).toBeGreaterThanOrEqual(0);
      // `exact` is itself a rounded floating-point number, hence the margin above one cent.
      expect(Math.abs(part - exact)).toBeLessThan(1.001);
    });
  }
});
