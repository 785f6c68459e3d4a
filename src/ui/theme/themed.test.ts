/*
 * Checks that a themed view is rebuilt on a read after the palette changed, also when it copies
 * from another themed record. The palette is state that the tests share, so each starts from the
 * light one.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { applyPalette, colors } from './colors';
import { themed } from './themed';
import { tones } from './tones';

beforeEach(() => applyPalette('light', false));

it('rebuilds once for each palette, on the next read', () => {
  const build = vi.fn(() => ({ ink: colors.ink, size: 4 }));
  const view = themed(build);
  applyPalette('light', false);
  expect(view.ink).toBe('#101828');
  expect(build).toHaveBeenCalledTimes(1);

  // Two changes without a read between them cost one build, made by the spread below.
  applyPalette('dark', false);
  applyPalette('dark', true);
  expect(build).toHaveBeenCalledTimes(1);
  expect({ ...view }).toEqual({ ink: '#E9F0EF', size: 4 });
  expect(build).toHaveBeenCalledTimes(2);
});

it('follows the palette through records built from other records', () => {
  const badge = themed(() => ({ ...tones.neutral }));
  applyPalette('dark', true);
  expect(badge.fg).toBe('#CBD6D4');
});
