import { z } from 'zod';

/**
 * Money as a whole number of hundredths, in the currency of the record that holds it (US dollars
 * when it names none). Credits, refunds and deductions are negative.
 */
export const CentsSchema = z.int();
export type Cents = z.infer<typeof CentsSchema>;

/** An amount that can't be mistaken for another number. */
export const BrandedCentsSchema = CentsSchema.brand<'Cents'>();
export type BrandedCents = z.infer<typeof BrandedCentsSchema>;

export function parseCents(value: unknown): BrandedCents | null {
  return BrandedCentsSchema.safeParse(value).data ?? null;
}

/** Rounds computed money to whole cents; exactly half a cent goes up, also below zero. */
export function toCents(cents: number): Cents {
  // Adding 0 turns the -0 that rounding -0.5 gives into 0, which no amount may show as "-$0.00".
  return Math.round(cents) + 0;
}

/** So many times an amount, in whole cents. */
export function timesCents(cents: Cents, factor: number): Cents {
  // 50 cents at 0.29 are 14.5 cents, but 14.499999999999998 in binary: rounding to the digits that
  // a number holds exactly brings the half cent back, which then goes up.
  return toCents(Number((cents * factor).toPrecision(15)));
}
