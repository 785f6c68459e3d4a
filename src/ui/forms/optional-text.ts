import { z } from 'zod';

/** A text field that may stay empty; then it has no value, which clears a stored one. */
export const optionalText = z.string().transform((text) => text.trim() || undefined);
