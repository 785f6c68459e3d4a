import { expect, test } from 'vitest';
import { z } from 'zod';
import { quickCheck } from './quick-check';
import {
  DRIVE_STATE_SCHEMAS,
  PERSISTED_COLLECTION_SCHEMAS,
  PERSISTED_SETTING_SCHEMAS,
} from './stored-data';

// The times of a timesheet must fit each other, which is left to its schema.
const { timesheets: _timesheets, ...collections } = PERSISTED_COLLECTION_SCHEMAS;

const SCHEMAS: [string, z.ZodType][] = Object.entries({
  ...collections,
  ...PERSISTED_SETTING_SCHEMAS,
  ...DRIVE_STATE_SCHEMAS,
}).map(([key, schemaOf]) => [key, schemaOf()]);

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
function soundValue(schema: z.core.$ZodType): unknown {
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

const ODD = [undefined, null, '', ' ', 'x', '2026-02-30', -1, 1.5, 1e300, Number.NaN, true, [], {}];

/** The value with each of its parts in turn replaced by something odd. */
function* spoilt(value: unknown): Generator<unknown> {
  yield* ODD;
  if (Array.isArray(value)) {
    for (const element of spoilt(value[0])) yield [value[0], element];
  } else if (typeof value === 'object' && value !== null) {
    yield { ...value, unknownField: 1 };
    for (const [key, member] of Object.entries(value)) {
      const { [key]: _dropped, ...others } = { ...value } as Record<string, unknown>;
      yield others;
      for (const odd of spoilt(member)) yield { ...value, [key]: odd };
    }
  }
}

test.each(SCHEMAS)('the quick check of %s passes nothing that its schema refuses', (_, schema) => {
  const sound = soundValue(schema);
  const check = quickCheck(schema);
  expect(schema.safeParse(sound).error).toBeUndefined();
  expect(check(sound)).toBe(true);
  for (const value of spoilt(sound)) {
    if (check(value) && !schema.safeParse(value).success) expect(value).toBe('refused');
  }
});
