/*
 * Checks that leading whole hours are read, and that otherwise the fallback stands.
 */
import { expect, it } from 'vitest';
import { hoursFromText } from './onboarding-rules-form';

it.each([
  ['8.5', 8],
  ['12h', 12],
  [' 6', 6],
  ['', 4],
  ['abc', 4],
])('reads the hours of "%s"', (text, hours) => {
  expect(hoursFromText(text, 4)).toBe(hours);
});
