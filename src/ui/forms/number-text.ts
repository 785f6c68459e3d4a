import { z } from 'zod';

const DECIMAL = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i;

/** The number a text consists of; a comma counts as the decimal point. Undefined for any other. */
export function parseNumberText(text: string): number | undefined {
  const plain = text.trim().replace(',', '.');
  const value = DECIMAL.test(plain) ? Number(plain) : Number.NaN;
  return Number.isFinite(value) ? value : undefined;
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
