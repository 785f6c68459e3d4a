import { expect, test } from 'vitest';
import { taxYearToShow } from './report-years';

test.each([
  ['2027-01-02', [2027, 2026], 2026],
  ['2027-04-15', [2027, 2026], 2026],
  ['2027-04-16', [2027, 2026], 2027],
  // Nothing of last year is known.
  ['2027-01-02', [2027, 2025], 2027],
  ['2027-04-15', [2027], 2027],
])('on %s, of the years %o, tax screens open on %i', (today, offered, year) => {
  expect(taxYearToShow(today, offered)).toBe(year);
});
