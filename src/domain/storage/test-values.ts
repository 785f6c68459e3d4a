/*
 * Builds a sample value by walking a zod schema. Objects, arrays and records recurse into their
 * parts, a union or enum takes its first option, and wrappers such as optional are looked through,
 * so that optional fields get a value too.
 */
import { z } from 'zod';

const TEXTS = [
  '2026-03-02T16:00:00.000Z',
  '2026-03-02',
  '2026',
  '07:00',
  'America/Chicago',
  '1,2>3,4',
  'a'.repeat(64),
  'a',
];
const NUMBERS = [1, 0.5, 60];

/** A value with every field set that fits the schema. */
export function soundValue(schema: z.core.$ZodType): unknown {
  if (schema instanceof z.ZodObject) {
    const members = Object.entries(schema.shape).map(([key, member]) => [key, soundValue(member)]);
    return Object.fromEntries(members);
  }
  if (schema instanceof z.ZodArray) return [soundValue(schema.element)];
  if (schema instanceof z.ZodRecord) {
    return { [String(soundValue(schema.keyType))]: soundValue(schema.valueType) };
  }
  if (schema instanceof z.ZodUnion) return soundValue(schema.options[0]!);
  if (schema instanceof z.ZodEnum) return schema.options[0];
  if (schema instanceof z.ZodLiteral) return schema.value;
  if (schema instanceof z.ZodBoolean) return true;
  if (schema instanceof z.ZodString || schema instanceof z.ZodNumber) {
    // Texts come before numbers, and the first candidate that parses wins: an unconstrained string
    // gets the timestamp. When none fits, the result is undefined.
    return [...TEXTS, ...NUMBERS].find((value) => z.safeParse(schema, value).success);
  }
  if (
    schema instanceof z.ZodOptional ||
    schema instanceof z.ZodNullable ||
    schema instanceof z.ZodDefault ||
    schema instanceof z.ZodCatch
  ) {
    return soundValue(schema._zod.def.innerType);
  }
  return 'anything';
}
