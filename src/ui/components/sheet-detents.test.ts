/*
 * Checks the sheet arithmetic as plain functions, without a gesture or a rendered sheet.
 */
import { expect, it } from 'vitest';
import {
  detentHeights,
  dismisses,
  draggedDown,
  draggedPanel,
  restingDetent,
} from './sheet-detents';

/**
 * The two resting heights in a window 800 high: 0.5 and 0.9 of it.
 */
const HEIGHTS = [400, 720];

it('sorts the heights and names none twice', () => {
  expect(detentHeights(['large', 'medium', 'large'], 845)).toEqual([423, 761]);
  expect(detentHeights([], 800)).toEqual([]);
});

// Past the largest, 820 is wanted and only a fifth of the extra 100 counts: 740.
it.each([
  ['between the detents', 400, -100, { height: 500, drag: 0 }],
  ['past the largest', 720, -100, { height: 740, drag: 0 }],
  ['below the smallest', 400, 120, { height: 400, drag: 120 }],
])('follows the finger %s', (_, start, movement, panel) => {
  expect(draggedPanel(HEIGHTS, start, movement)).toEqual(panel);
});

it('gives way upward only a little without detents', () => {
  expect([draggedDown(50), draggedDown(-50)]).toEqual([50, -10]);
});

// The panel is 400 high, so a drag has to exceed 100. Speed counts only once the panel is pulled
// down.
it.each([
  [120, 0, true],
  [100, 0, false],
  [80, 1200, true],
  [80, 900, false],
  [0, 1500, false],
])('pulled down by %i at a speed of %i, closes: %s', (drag, velocity, closes) => {
  expect(dismisses(drag, velocity, 400)).toBe(closes);
});

// A release is projected 0.15 seconds on: 500 + 150 = 650 is nearer to 720.
it.each([
  ['the nearer detent', 500, 0, 0],
  ['the smaller one half-way', 560, 0, 0],
  ['where its speed leads', 500, -1000, 1],
  ['the smaller one after a fling down', 620, 1500, 0],
])('comes to rest at %s', (_, height, velocity, index) => {
  expect(restingDetent(HEIGHTS, height, velocity)).toBe(index);
});
