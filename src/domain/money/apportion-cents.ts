import type { Cents } from '../values/cents';
import { sumCents } from './sums';

/**
 * Splits a total in proportion to the weights (both 0 or more) so that the parts sum to it exactly:
 * the cents that rounding down leaves over go to the largest remainders.
 */
export function apportionCents(totalCents: Cents, weights: readonly Cents[]): Cents[] {
  const weightSum = weights.reduce((sum, weight) => sum + BigInt(weight), BigInt(0));
  if (weightSum <= 0) return splitEvenly(totalCents, weights.length);

  // The product of two amounts can exceed what a number holds exactly.
  const parts = weights.map((weight, position) => {
    const product = BigInt(totalCents) * BigInt(weight);
    return {
      position,
      weight,
      cents: Number(product / weightSum),
      remainder: product % weightSum,
    };
  });
  const leftover = totalCents - sumCents(parts.map((part) => part.cents));
  const byClaim = [...parts].sort((a, b) => {
    if (a.remainder !== b.remainder) return a.remainder > b.remainder ? -1 : 1;
    return b.weight - a.weight || a.position - b.position;
  });
  for (const part of byClaim.slice(0, leftover)) part.cents += 1;
  return parts.map((part) => part.cents);
}

/** The first parts take the odd cents. */
export function splitEvenly(totalCents: Cents, count: number): Cents[] {
  if (count <= 0) return [];
  const base = Math.floor(totalCents / count);
  const odd = totalCents - base * count;
  return Array.from({ length: count }, (_, position) => base + (position < odd ? 1 : 0));
}
