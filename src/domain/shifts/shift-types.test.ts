/*
 * Pins how a shift's type is guessed: the title counts before the length, and the length before
 * the starting hour. The table sends whole inputs through inferShiftType and compares type,
 * confidence and reason at once. The later tests cover inputs that give no guess, the cost of
 * matching a long title, and policies that the schema refuses. Expected values rest on the default
 * SHIFT_TYPE_POLICY, so a change to it has to be matched here.
 */
import { expect, test } from 'vitest';
import { ShiftTypePolicySchema } from './shift-type-schema';
import {
  hourLabel,
  inferShiftType,
  SHIFT_TYPE_POLICY,
  typeFromTitle,
  type ShiftTypeInput,
} from './shift-types';

/**
 * Sorting decides which word the reason quotes: “overnight nights” becomes nights, overnight, and
 * the first finding is “nights”.
 */
const titled = (text: string) => ({ words: text.split(' ').sort(), text });
const timed = (hours: number, startHour?: number, title?: string): ShiftTypeInput => ({
  title: title === undefined ? undefined : titled(title),
  allDay: false,
  hours,
  startHour,
});
const allDay = (days: number, title: string): ShiftTypeInput => ({
  title: titled(title),
  allDay: true,
  days,
  hours: days * 24,
});

// “24h call” stays a call because the 24-hour pattern yields to that type, while “night or day”
// names two types and leaves the choice to the hour. A length of NaN fails the 18-hour comparison,
// so the clock decides there too.
test.each<[input: ShiftTypeInput, type: string, confidence: number, reason: string]>([
  [timed(12, 7, 'overnight nights'), 'night', 0.9, 'Title says “nights”'],
  [timed(12, 7, '24h call'), 'call', 0.9, 'Title says “call”'],
  [timed(12, 7, '24 - hour shift'), '24h', 0.9, 'Title says “24 hours”'],
  [timed(12, 7, 'night or day'), 'day', 0.85, 'Starts 7 AM, a day shift'],
  [timed(12, 19, '124 hours'), 'night', 0.85, 'Starts 7 PM, a night shift'],
  [allDay(3, 'nights'), 'night', 0.9, 'Title says “nights”'],
  [timed(18, 7), '24h', 0.85, '18-hour event, a 24-hour shift'],
  [timed(17.9, 7), 'day', 0.85, 'Starts 7 AM, a day shift'],
  [timed(8, 5), 'day', 0.6, 'Starts 5 AM, a day shift'],
  [timed(8, 4), 'night', 0.6, 'Starts 4 AM, a night shift'],
  [timed(8, 0), 'night', 0.85, 'Starts 12 AM, a night shift'],
  [timed(Number.NaN, 12), 'swing', 0.85, 'Starts 12 PM, a swing shift'],
])('guesses the type of %j: %s', (input, value, confidence, reason) => {
  expect(inferShiftType(input)).toEqual({ value, confidence, reason });
});

test('gives no type to blocks of days, plain all-day events and events without a start', () => {
  // Four days exceed the limit of three, so the title is never read.
  expect(inferShiftType(allDay(4, 'nights'))).toBeUndefined();
  expect(inferShiftType(allDay(1, 'St. Mary'))).toBeUndefined();
  expect(inferShiftType(timed(8))).toBeUndefined();
  expect(hourLabel(23)).toBe('11 PM');
});

test('reads a title with any run of blanks', () => {
  // Trying every way to share out the blanks would outlast the test's time limit.
  const text = `24${' '.repeat(500_000)}x`;
  // The word “24” names no type by itself, so the result hangs on the pattern, which must cross
  // all the blanks before it fails at the x.
  expect(typeFromTitle({ words: ['24'], text })).toBeUndefined();
});

test('a table that leaves an hour or a word in doubt is refused', () => {
  // The spread is shallow: a changed key replaces its whole table.
  const problemsOf = (change: object) =>
    ShiftTypePolicySchema.safeParse({ ...SHIFT_TYPE_POLICY, ...change }).error?.issues.map(
      ({ message }) => message,
    );
  const [day, swing, night] = SHIFT_TYPE_POLICY.clockBands;
  // Night now covers 17 to 3, which leaves hour 4 without a band.
  expect(problemsOf({ clockBands: [day, swing, { ...night, to: 3 }] })).toEqual([
    'Hour 4 is in 0 bands, not exactly one',
  ]);
  expect(problemsOf({ clockBands: [{ ...day, to: 11 }, swing, night] })).toEqual([
    'Hour 11 is in 2 bands, not exactly one',
  ]);
  expect(problemsOf({ titleWords: { day: ['am', 'day'], call: ['am'], swing: ['am'] } })).toEqual([
    'Words name more than one type: am, am',
  ]);
  const [pattern] = SHIFT_TYPE_POLICY.titlePatterns;
  expect(problemsOf({ titlePatterns: [{ ...pattern, pattern: '(' }] })).toEqual([
    'Not a valid regular expression',
  ]);
});
