/*
 * Holds the quick check against the full schemas: whatever it passes, the schema must accept too.
 * For each schema a sound value is made, then spoilt in one place at a time, and both verdicts are
 * compared. The opposite error is allowed for spoilt values, because faultOf asks the schema again
 * after a refusal.
 */
import { expect, test } from 'vitest';
import type { z } from 'zod';
import { quickCheck } from './quick-check';
import {
  DRIVE_STATE_SCHEMAS,
  PERSISTED_COLLECTION_SCHEMAS,
  PERSISTED_SETTING_SCHEMAS,
} from './stored-data';
import { soundValue } from './test-values';

// The times of a timesheet must fit each other, which is left to its schema.
const { timesheets: _timesheets, ...collections } = PERSISTED_COLLECTION_SCHEMAS;

const SCHEMAS: [string, z.ZodType][] = Object.entries({
  ...collections,
  ...PERSISTED_SETTING_SCHEMAS,
  ...DRIVE_STATE_SCHEMAS,
}).map(([key, schemaOf]) => [key, schemaOf()]);

const ODD = [undefined, null, '', ' ', 'x', '2026-02-30', -1, 1.5, 1e300, Number.NaN, true, [], {}];

/** The value with each of its parts in turn replaced by something odd. */
function* spoilt(value: unknown): Generator<unknown> {
  yield* ODD;
  if (Array.isArray(value)) {
    // The first element stays sound and the second is spoilt, which catches a check that looks
    // only at the first.
    for (const element of spoilt(value[0])) yield [value[0], element];
  } else if (typeof value === 'object' && value !== null) {
    yield { ...value, unknownField: 1 };
    for (const [key, member] of Object.entries(value)) {
      const { [key]: _dropped, ...others } = { ...value } as Record<string, unknown>;
      yield others;
      // The recursion reaches nested members, while everything around the odd one stays sound.
      for (const odd of spoilt(member)) yield { ...value, [key]: odd };
    }
  }
}

test.each(SCHEMAS)('the quick check of %s passes nothing that its schema refuses', (_, schema) => {
  const sound = soundValue(schema);
  const check = quickCheck(schema);
  expect(schema.safeParse(sound).error).toBeUndefined();
  // Without this, a check that refuses everything would pass the loop below.
  expect(check(sound)).toBe(true);
  for (const value of spoilt(sound)) {
    // This expectation is meant to fail, so that the report shows the value wrongly passed.
    if (check(value) && !schema.safeParse(value).success) expect(value).toBe('refused');
  }
});
