/*
 * Runs the text helpers on short literal inputs and compares exact results, down to invisible
 * characters. Folding, title keys and keywords share one decomposition, so the cases pin where
 * they part: search drops accents, while title keys and keywords keep them as marks. The later
 * cases write no-break spaces and word joiners as escapes, since a plain-looking string would hide
 * a difference.
 */
import { expect, test } from 'vitest';
import { fileName } from './file-names';
import { foldText, titleKey, wordText } from './fold-text';
import { containsKeyword } from './keywords';
import { formatHours, joinAnd, keepDots, keepTogether, plural, pluralVerb } from './phrases';

test('search ignores accents, case and ligatures', () => {
  expect(foldText('Crème Brûlée')).toBe('creme brulee');
  expect(foldText('O\ufb03ce')).toBe('office');
});

test('a crafted run of accents is folded at once', () => {
  // The two marks have different combining classes, so normalizing must reorder them: the costly
  // case for one long run.
  const accents = '\u0301\u0323'.repeat(50_000);
  expect(foldText(`ED Shift ${accents}`)).toBe('ed shift ');
  // No slice may end within a character that takes two code units.
  expect(foldText(`a${'𝐄'.repeat(400)}`)).toBe(`a${'e'.repeat(400)}`);
});

test('a title key joins white space and keeps accents', () => {
  expect(titleKey('  Night\u00a0\t Shift\n')).toBe('night shift');
  expect(titleKey('Café')).not.toBe(titleKey('Cafe'));
});

test('a file is named as its title, as far as a phone takes it', () => {
  expect(fileName('Report – A/B: "C"?', 'pdf')).toBe('Report – A-B- -C-.pdf');
  const long = fileName('é🏥'.repeat(200), 'csv');
  expect(new TextEncoder().encode(long).length).toBeLessThanOrEqual(255);
  // Four bytes go to ".csv", leaving 251. Each pair takes 2 + 4, so 41 pairs fill 246; one more
  // "é" fits, but the next emoji needs 4 of the 3 left.
  expect(long).toMatch(/^(é🏥){41}é\.csv$/u);
});

test('word text keeps the letters a to z', () => {
  expect(wordText("Coeur d'Alene, ID 83814")).toBe(' coeur d alene id ');
  expect(wordText('123')).toBe('  ');
});

// "Never ER" needs a second look, as the first "er" follows a "v". "Café" matches because the
// split-off accent counts as a boundary. A no-break space decomposes to a plain one, so it is a
// blank keyword too.
test.each([
  ['ER night', 'er', true],
  ['er/icu', 'ER', true],
  ['Nerve clinic', 'er', false],
  ['Never ER', 'er', true],
  ['Café', 'cafe', true],
  ['night  shift', 'night shift', false],
  ['On call – Mercy', 'on call', true],
  ['on-call', 'on call', false],
  ['Shift (ICU+)', '(icu+)', true],
  ['Anything', '', false],
  ['Any thing', ' ', false],
  ['Any thing', '\u00a0', false],
])('"%s" contains the keyword "%s": %s', (text, keyword, expected) => {
  expect(containsKeyword(text, keyword)).toBe(expected);
});

test('counts and lists read as English', () => {
  expect([1, 0, 1.5, 1200].map((count) => plural(count, 'receipt'))).toEqual([
    '1 receipt',
    '0 receipts',
    '1.5 receipts',
    '1200 receipts',
  ]);
  expect(plural(2, 'day off', 'days off')).toBe('2 days off');
  expect([1, 2].map((count) => pluralVerb(count, 'moves', 'move'))).toEqual(['moves', 'move']);
  expect([[], ['a'], ['a', 'b'], ['a', 'b', 'c']].map(joinAnd)).toEqual([
    '',
    'a',
    'a and b',
    'a, b and c',
  ]);
  expect([8, 7.5, 7.125, 7.333].map(formatHours)).toEqual(['8 h', '7.5 h', '7.13 h', '7.33 h']);
});

test('lines break between the parts of a text, and within none that has to stay whole', () => {
  expect(keepTogether('Mar 5\t2025')).toBe('Mar\u00a05\t2025');
  expect(keepTogether('Mar 5 – Mar 9')).toBe('Mar\u00a05\u00a0–\u2060\u00a0Mar\u00a09');
  // "Lakeshore General" has 17 characters but no figure, so the limit of 13 applies and its space
  // may still break.
  expect(keepDots('Lakeshore General · 07-07–07-13 · 404-555 · INV-0042')).toBe(
    'Lakeshore General\u00a0· 07-\u206007–\u206007-\u206013\u00a0· 404-555\u00a0· INV-\u20600042',
  );
  expect(
    keepDots('Mercy / Valley Hospital · 24 shifts · All paid · paid after 12 working days'),
  ).toBe(
    'Mercy\u00a0/ Valley Hospital\u00a0· 24\u00a0shifts\u00a0· All\u00a0paid\u00a0· paid after 12 working days',
  );
  expect(keepDots('Accepted · Mar 8 – Mar 14')).toBe(
    'Accepted\u00a0· Mar\u00a08\u00a0–\u2060\u00a0Mar\u00a014',
  );
  // Without a dot there is only one part, so just the dates are joined. "May 120" is no date: a
  // day has at most two digits.
  expect(keepDots('Week of Mar 28 – April 4, 2026, through Sep 2026, May 120')).toBe(
    'Week of Mar\u00a028\u00a0– April\u00a04,\u00a02026, through Sep\u00a02026, May 120',
  );
});
