/*
 * `taps` remembers the press before, so each expectation depends on the call above it and their
 * order matters.
 */
import type { GestureResponderEvent } from 'react-native';
import { expect, it, vi } from 'vitest';

/**
 * Named with its extension, to get the phone's version itself and no mock.
 */
const { taps } = await vi.importActual<typeof import('./taps')>('./taps.ts');

const tap = (timestamp: number, pageX?: number, pageY?: number) =>
  taps.isSecond({ nativeEvent: { timestamp, pageX, pageY } } as GestureResponderEvent);

it('knows the second half of a double tap by its time and place', () => {
  expect(tap(10_000, 100, 600)).toBe(false);
  // 200 ms later and about 14 away, within the limits of 400 and 40.
  expect(tap(10_200, 110, 590)).toBe(true);
  expect(tap(10_400, 100, 600)).toBe(true);
  expect(tap(11_000, 100, 600)).toBe(false);
  // Soon enough, but 60 away.
  expect(tap(11_200, 100, 540)).toBe(false);
  // By a screen reader.
  expect(tap(11_300)).toBe(false);
  expect(tap(11_400)).toBe(false);
});
