/*
 * Pins down the year query and the escaping of ids in paths.
 */
import { expect, test } from 'vitest';
import { pathTo, pathToYear, yearOfPath } from './paths';

test('a path can name a year, and nothing else passes for one', () => {
  expect(pathToYear(2026, 'tax-summary')).toBe('/tax-summary?year=2026');
  expect(yearOfPath('2026')).toBe(2026);
  expect(yearOfPath(['2025', '2026'])).toBe(2025);
  for (const odd of [undefined, '', '26', '2026x', '-2026', '20266', '2e10', '0026']) {
    expect(yearOfPath(odd)).toBeUndefined();
  }
});

test('an id can hold what would end or split a path', () => {
  // The "%" first becomes "%25" in toParam, and encodeURIComponent then escapes that new "%"
  // again, hence "%2525".
  expect(pathTo('shift', 'a/b#c?d%e')).toBe('/shift/a%2Fb%23c%3Fd%2525e');
});
