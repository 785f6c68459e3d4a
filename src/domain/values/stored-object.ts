import { z } from 'zod';

/**
 * The schema of a stored record. It lets fields pass that it doesn't know, and keeps them: a newer
 * version of the app may have written them. The type names only the known fields, so that a
 * misspelt one is still an error.
 */
export function storedObject<Shape extends z.ZodRawShape>(shape: Shape): z.ZodObject<Shape> {
  return z.looseObject(shape);
}

/** The schema of a stored object with values for some of these names, or for newer ones. */
export function storedByName<Name extends string, Value extends z.ZodType>(
  names: readonly Name[],
  value: Value,
): z.ZodObject<Record<Name, z.ZodOptional<Value>>> {
  const members = Object.fromEntries(names.map((name) => [name, value.optional()]));
  return storedObject(members as Record<Name, z.ZodOptional<Value>>);
}
