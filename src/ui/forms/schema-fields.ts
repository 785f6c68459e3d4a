import { z } from 'zod';
import { parseUsState } from '@/domain/places/locations';
import { emailOrBlank } from '@/domain/values/email-or-blank';

// Fields of form schemas, beside `numberText`. They turn what a field of the form holds into what
// the record holds, where an empty field is an absent one.

/** Never fails: blanks alone are nothing, which clears a stored text. */
export const optionalText = z.string().transform((text) => text.trim() || undefined);

/** A value that must be there. One that is gets the messages of its own schema. */
export function requiredValue<Value extends z.ZodType>(
  value: Value,
  message: string,
): z.ZodType<NonNullable<z.output<Value>>, z.input<Value> | null> {
  const filled = value.nullable().refine((held) => held !== null, { message, abort: true });
  // The check lets no null pass, but its type doesn't tell.
  return filled as z.ZodType<NonNullable<z.output<Value>>, z.input<Value> | null>;
}

/** A text that says something else, such as a date or a state; empty, it says nothing. */
export function parsedText<Value>(
  parse: (text: string) => Value | null | undefined,
  message: string,
): z.ZodType<Value | undefined, string> {
  return z.string().transform((text, context) => {
    const typed = text.trim();
    if (typed === '') return undefined;
    const value = parse(typed) ?? undefined;
    if (value !== undefined) return value;
    context.addIssue({ code: 'custom', message });
    return z.NEVER;
  });
}

export function usStateText(message: string) {
  return parsedText(parseUsState, message);
}

/** An address that may be left out. Keyboards add a blank behind the one that they complete. */
export const emailOrBlankText = z.string().trim().pipe(emailOrBlank);
