import { z } from 'zod';

/**
 * The schema of a stored record. It lets fields pass that it doesn't know, and keeps them: a newer
 * version of the app may have written them. The type names only the known fields, so that a
 * misspelt one is still an error.
 */
export function storedObject<Shape extends z.ZodRawShape>(shape: Shape): z.ZodObject<Shape> {
  return z.looseObject(shape);
}
