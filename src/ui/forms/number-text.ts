import { z } from 'zod';

const DECIMAL = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i;

/** "1,250" and "12,345.6". After a zero nothing is grouped: "0,125" is an eighth. */
const GROUPED = /^[+-]?[1-9]\d*(,\d{3})+(\.\d*)?$/;

/**
 * The number a text consists of; undefined for any other. A comma before exactly three digits
 * groups thousands, any other is a decimal point.
 */
export function parseNumberText(text: string): number | undefined {
  const typed = text.trim();
  const plain = GROUPED.test(typed) ? typed.replaceAll(',', '') : typed.replace(',', '.');
  const value = DECIMAL.test(plain) ? Number(plain) : Number.NaN;
  return Number.isFinite(value) ? value : undefined;
}

/** The number of a rate, in which a comma is always a decimal point: "1,085" is 1.085. */
export function parseRateText(text: string): number | undefined {
  return parseNumberText(text.replace(',', '.'));
}

type Bounds = {
  readonly min: number;
  readonly max: number;
  /** What an empty text stands for. Without it, the field must be filled in. */
  readonly blank?: number;
  /** Takes whole numbers only. */
  readonly integer?: boolean;
};

/** A text field whose value is a number within the bounds. */
export function numberText({ min, max, blank, integer = false }: Bounds, message: string) {
  return z.string().transform((text, context) => {
    const value = text.trim() === '' ? blank : parseNumberText(text);
    const fits = value !== undefined && value >= min && value <= max;
    if (fits && (!integer || Number.isInteger(value))) return value;
    context.addIssue({ code: 'custom', message });
    return z.NEVER;
  });
}
