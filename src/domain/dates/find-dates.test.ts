/*
 * Pins down which spellings are found in a text and which lookalikes are passed over, for whole
 * dates, for months with a year and for days without one. The three tables expect one match at
 * most, so a text that two forms both matched would fail.
 */
import { expect, test } from 'vitest';
import { findDates, findMonths, findNextDays } from './find-dates';

// Some texts fit no form, like 05MAR20:24, where a colon and a digit follow the short year. Others
// fit one but give no valid key: 3/5/204 keeps its three-digit year.
test.each([
  ['2024-03-05', '2024-03-05'],
  ['3/5/24', '2024-03-05'],
  ['03/05/1998', '1998-03-05'],
  ['MAR. 5th, 2024', '2024-03-05'],
  ['Mar 5,2024', '2024-03-05'],
  ['5 March, 2024', '2024-03-05'],
  ['2024/03/05', '2024-03-05'],
  ['03-05-2024', '2024-03-05'],
  ['3-5-24', '2024-03-05'],
  ['05-MAR-24', '2024-03-05'],
  ['5/Mar/2024', '2024-03-05'],
  ['05MAR2024:20:24', '2024-03-05'],
  ["MAR05'24", '2024-03-05'],
  ['Mar 5 \u201924', '2024-03-05'],
  ["5 Mar'24", '2024-03-05'],
  ["Bay 12 '24", undefined],
  // Any word that begins like a month counts as one.
  ['Marriott 12 2024', '2024-03-12'],
  ['2/30/2024', undefined],
  ['3/5/204', undefined],
  ['13/5/2024', undefined],
  ['Room 12 2024', undefined],
  ['12024-03-05', undefined],
  ['Part 03-05-24-7', undefined],
  ['555-03-05-2024', undefined],
  ['05MAR24A', undefined],
  // Twenty-four minutes past eight in the evening.
  ['05MAR20:24', undefined],
])('%j names the day %s', (text, value) => {
  expect(findDates(text).map((found) => found.value)).toEqual(value ? [value] : []);
});

test.each([
  ['11/2027', '2027-11-30'],
  ['2-2028', '2028-02-29'],
  ['11/27', '2027-11-30'],
  ['Nov. 2027', '2027-11-30'],
  ['NOV-2027', '2027-11-30'],
  ['13/2027', undefined],
  ['11/14/2027', undefined],
  ['14 November 2027', undefined],
  ['Room 2027', undefined],
])('%j names the month that ends on %s', (text, value) => {
  expect(findMonths(text).map((found) => found.value)).toEqual(value ? [value] : []);
});

// January 7 has passed by the start date, so the next year is tried; December 18 itself still
// counts. Names of months are checked strictly here, so Marietta is none.
test.each([
  ['Wed, Jan 7', '2026-01-07'],
  ['07JAN 08:15', '2026-01-07'],
  ['Jan 7 – 10, 2026', '2026-01-07'],
  ['December 31st', '2025-12-31'],
  ['Purchased Dec 18', '2025-12-18'],
  ['Jan 7, 2025', undefined],
  ['7 Jan 2025', undefined],
  ["Jan 7 '25", undefined],
  ["7 Jan'25", undefined],
  ['Feb 30', undefined],
  ['Marietta 12', undefined],
])('from December 18 on, %j means %s', (text, value) => {
  expect(findNextDays(text, '2025-12-18')).toEqual(value ? [value] : []);
});

test('dates are listed form by form, each with its place', () => {
  // `end` is exclusive: the match at 25 has eight characters and ends at 33.
  expect(findDates('Issued Mar 5, 2024, ends 3/5/2026 (2026-03-05)')).toEqual([
    { value: '2026-03-05', index: 35, end: 45 },
    { value: '2026-03-05', index: 25, end: 33 },
    { value: '2024-03-05', index: 7, end: 18 },
  ]);
});
