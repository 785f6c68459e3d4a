/*
 * Pins down the limits at which a swipe changes its outcome, with plain offsets, widths and speeds
 * in place of a gesture. Negative offsets lie on the trailing side.
 */
import { expect, it } from 'vitest';
import { isArmed, releaseOf, swipedTo } from './swipe-release';

const both = { leading: true, trailing: true };
const trailingOnly = { leading: false, trailing: true };

it('hardly gives way towards a side without an action', () => {
  expect(swipedTo(100, trailingOnly)).toBe(20);
  expect(swipedTo(-100, trailingOnly)).toBe(-100);
});

// Half of 400 is 200, and that limit counts as armed. Half of 160 is 80, less than the 88 of an
// action, so such a row never arms.
it.each([
  [199, 400, false],
  [200, 400, true],
  [-200, 400, true],
  [160, 160, false],
])('at %i of a row %i wide is armed: %s', (offset, width, armed) => {
  expect(isArmed(offset, width, both)).toBe(armed);
});

it('never arms towards a side without an action', () => {
  expect(isArmed(250, 400, trailingOnly)).toBe(false);
});

// A fling needs more than 88 of distance and a speed in the direction of the offset.
it.each([
  ['closes just before half the action', 43, 0, false, 'close'],
  ['reveals from half the action on', 44, 0, false, 'reveal'],
  ['runs when armed, at any speed', -210, 0, true, 'commit'],
  ['runs on a fling', 90, 1600, false, 'commit'],
  ['takes a fling for none before the action has shown', 88, 1600, false, 'reveal'],
  ['takes a fling back for none', -100, 1600, false, 'reveal'],
] as const)('%s', (_, offset, velocity, armed, release) => {
  expect(releaseOf(offset, velocity, armed, both)).toBe(release);
});

it('closes on the side without an action', () => {
  expect(releaseOf(60, 3000, false, trailingOnly)).toBe('close');
});
