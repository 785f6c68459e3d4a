/*
 * Checks the sizes worked out from the phone's font scale against numbers that can be followed by
 * hand, mostly at the limits where a layout changes or growth stops.
 */
import { expect, it } from 'vitest';
import {
  firstLineLayout,
  headerTitleFontSize,
  iconSize,
  isHugeText,
  isLargeText,
  isStackedHeader,
  layoutScale,
  tabBadgeWidth,
  tabBarTextStyles,
} from './text-scale';

it('leaves the navigator its own sizes at ordinary text', () => {
  for (const scale of [0.85, 1]) {
    expect(headerTitleFontSize(scale, scale)).toBeUndefined();
    expect(tabBarTextStyles(scale, scale)).toBeUndefined();
  }
});

it('undoes what the phone enlarges too much', () => {
  // The title may grow to 20 × 1.3 = 26; where the system doubles it, 13 has to be asked for.
  expect(headerTitleFontSize(2, 2)).toBe(13);
  expect(headerTitleFontSize(2, 1)).toBe(26);
  expect(tabBarTextStyles(2, 2)).toEqual({
    label: { fontSize: 6.5 },
    badge: {
      fontSize: expect.closeTo(9.1),
      lineHeight: expect.closeTo(11.5375),
      height: 24.375,
      borderRadius: 12.1875,
    },
  });
});

it('gives the count of a tab the room of its digits', () => {
  // One digit needs 0.6 × 14 + 8 = 16.4, less than the badge's height, so the badge stays round at
  // 18.75. Three need 25.2 + 8 = 33.2, and at scale 2 the text grows by 1.3 only, while the
  // padding stays.
  expect(tabBadgeWidth(0.85, 1, 0.6)).toBe(18.75);
  expect(tabBadgeWidth(1, 3, 0.6)).toBeCloseTo(33.2);
  expect(tabBadgeWidth(2, 3, 0.6)).toBeCloseTo(40.76);
});

it.each([
  [0.85, 1, 20, false, false, false],
  [1.29, 1.29, 26, false, false, false],
  [1.3, 1.3, 26, true, false, false],
  [1.5, 1.5, 30, true, true, false],
  [3, 2, 30, true, true, true],
])('at a font scale of %s', (scale, layout, icon, large, stacked, huge) => {
  expect(layoutScale(scale)).toBe(layout);
  expect(iconSize(20, scale)).toBe(icon);
  expect(isLargeText(scale)).toBe(large);
  expect(isStackedHeader(scale)).toBe(stacked);
  expect(isHugeText(scale)).toBe(huge);
});

it('keeps an icon level with the first line of a wrapping label', () => {
  expect(firstLineLayout(1.2, 16, 48, 4)).toBeUndefined();
  // The line is 21 × 2 = 42 high, which leaves 3 above and below in a height of 48, so the least
  // padding of 4 wins.
  expect(firstLineLayout(2, 16, 48, 4)).toEqual({
    row: { alignItems: 'flex-start', paddingVertical: 4 },
    label: { lineHeight: 21 },
    slot: { height: 42, justifyContent: 'center' },
  });
  // Here the room left decides: (42 − 18 × 1.3) / 2 = 9.3.
  expect(firstLineLayout(1.3, 14, 42, 0)?.row.paddingVertical).toBeCloseTo(9.3);
});
