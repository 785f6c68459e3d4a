/*
 * Checks the borders of the value schemas: what each accepts, the message it refuses with, and
 * what the helpers beside them return. Accepted samples are filtered down to the ones that fail,
 * so a broken one is named in the test's output.
 */
import { expect, test } from 'vitest';
import { CentsSchema, parseCents, toCents } from './cents';
import { DateKeySchema, parseDateKey } from './date-key';
import { IdSchema, prefixedId } from './id';
import { TimestampSchema, toTimestamp } from './timestamp';

test('a timestamp is any text that names an instant', () => {
  const accepted = [
    toTimestamp(new Date()),
    '2024-03-05T10:00:00.000Z',
    '2024-03-05T10:00:00Z',
    '2024-03-05T10:00:00.1234567Z',
    '2024-03-05T10:00:00-06:00',
    '2024-03-05',
  ];
  expect(accepted.filter((text) => !TimestampSchema.safeParse(text).success)).toEqual([]);
  for (const text of ['', 'yesterday']) {
    expect(TimestampSchema.safeParse(text).error?.issues[0]?.message).toBe('Invalid timestamp');
  }
});

test('a date key is a date of the calendar', () => {
  const accepted = ['2024-02-29', '2000-02-29', '0000-01-01'];
  expect(accepted.filter((text) => !DateKeySchema.safeParse(text).success)).toEqual([]);
  const refused = [
    '2023-02-29',
    '1900-02-29',
    '2024-2-9',
    '2024-02-30',
    '2024-13-01',
    '2024-00-10',
    '2024-03-00',
    '2024-03-05 ',
    '2024-03-05\n',
    '2024-03-05T00:00',
  ];
  // The form alone refuses most of these. 2023-02-29, 1900-02-29 and 2024-02-30 match it and fail
  // only at the check of the parsed date.
  for (const text of refused) {
    expect(DateKeySchema.safeParse(text).error?.issues[0]?.message).toBe('Invalid date key');
  }
  expect(parseDateKey(20240305)).toBeNull();
});

test('cents are whole numbers of any sign', () => {
  expect([0, -300, 1250].every((cents) => CentsSchema.safeParse(cents).success)).toBe(true);
  expect(parseCents(12.5)).toBeNull();
  expect(parseCents('12')).toBeNull();
});

// Halves go up, also below zero: -2.5 becomes -2. `toBe` tells -0 from 0, and `Math.round(-0.5)`
// gives -0, so the last two rows also demand a plain zero.
test.each([
  [2.5, 3],
  [-2.5, -2],
  [1234.4999, 1234],
  [-0.5, 0],
  [-0.2, 0],
])('%d cents round to %d', (cents, expected) => {
  expect(toCents(cents)).toBe(expected);
});

test('an id is any text that is not empty', () => {
  expect(IdSchema.safeParse('').success).toBe(false);
  expect(IdSchema.safeParse(' ').success).toBe(true);
  // An empty prefix counts as none, so no id begins with a bare underscore.
  expect([prefixedId('rcpt', 'x'), prefixedId('', 'x'), prefixedId(undefined, 'x')]).toEqual([
    'rcpt_x',
    'x',
    'x',
  ]);
});
