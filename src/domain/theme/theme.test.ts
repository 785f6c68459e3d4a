/*
 * Checks the palettes against the contrast minimums, and the small functions that pick a scheme, a
 * palette or a place colour. The contrast cases run for each scheme with and without increased
 * contrast, so a changed colour is tested in each palette it reaches.
 */
import { describe, expect, it, test } from 'vitest';
import { ColorSchemeSchema, resolveColorScheme } from './color-scheme';
import { CONTRAST_PAIRS, ELEVATION_PAIRS, contrastRatio } from './contrast';
import { DARK_PALETTE, LIGHT_PALETTE, paletteFor } from './palettes';
import { placeToken } from './place-tokens';

describe.each(ColorSchemeSchema.options)('the %s palette', (scheme) => {
  it.each([false, true])('keeps every contrast (increased: %s)', (increased) => {
    const palette = paletteFor(scheme, increased);
    // An unreadable colour counts as 0 and so lands among the weak pairs, which name the tokens
    // when the test fails.
    const weak = CONTRAST_PAIRS.filter(
      ({ foreground, background, minimum }) =>
        !((contrastRatio(palette[foreground], palette[background]) ?? 0) >= minimum),
    );
    // Guards against pairs dropping out unnoticed, as an empty list would have no weak ones;
    // adding a pair means raising this number.
    expect(CONTRAST_PAIRS).toHaveLength(46);
    expect(weak).toEqual([]);
    for (const { foreground, background, minimum } of ELEVATION_PAIRS) {
      expect(contrastRatio(palette[foreground], palette[background])).toBeGreaterThanOrEqual(
        minimum[scheme],
      );
    }
  });
});

test('strengthens only the quiet texts when more contrast is asked for', () => {
  expect(paletteFor('dark', true)).toEqual({
    ...DARK_PALETTE,
    muted: '#CBD6D4',
    textTertiary: '#AEBCBA',
    faint: '#8C9C9A',
    disabledFg: '#AEBCBA',
  });
  // Compares by identity: the plain palette is handed out, not copied.
  expect(paletteFor('light')).toBe(LIGHT_PALETTE);
});

test.each([
  ['system', 'dark', 'dark'],
  ['system', 'light', 'light'],
  ['system', 'unspecified', 'light'],
  ['system', null, 'light'],
  ['light', 'dark', 'light'],
  ['dark', 'light', 'dark'],
] as const)('resolves %s on a phone set to %s as %s', (preference, system, scheme) => {
  expect(resolveColorScheme(preference, system)).toBe(scheme);
});

// Black on white gives (1 + 0.05) / (0 + 0.05) = 21, in either order.
test.each([
  ['#FFFFFF', '#000000', 21],
  ['#000000', '#ffffff', 21],
  ['#0B6E64', '#0B6E64', 1],
  ['#FFF', '#000000', undefined],
  ['rgba(0,0,0,0.6)', '#000000', undefined],
])('gives %s against %s the contrast %s', (one, other, ratio) => {
  expect(contrastRatio(one, other)).toBe(ratio);
});

// For -6 the remainder is -1, and adding 5 gives index 4, "muted". 1.5 and NaN hit no entry and
// fall back to "primary".
test('goes round the place colours', () => {
  expect([0, 1, 2, 3, 4, 5, -1, -6, 1.5, NaN].map(placeToken)).toEqual([
    'primary',
    'info',
    'ink',
    'success',
    'muted',
    'primary',
    'muted',
    'muted',
    'primary',
    'primary',
  ]);
});
