/*
 * Adds up amounts in cents; an empty list gives 0.
 */
import type { Cents } from '../values/cents';

export function sumCents(amounts: readonly Cents[]): Cents {
  return amounts.reduce((sum, cents) => sum + cents, 0);
}
