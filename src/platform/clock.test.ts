/*
 * Runs the clock against fake timers whose date is fixed before each test, so both delays and
 * `nowIso` give exact results. Afterwards the stubbed globals and the real timers come back.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clock, nowIso } from './clock';

beforeEach(() => vi.useFakeTimers({ now: new Date('2025-03-05T10:00:00.000Z') }));
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('a timer fires once unless it is cancelled, and cancelling is always safe', () => {
  const fired: string[] = [];
  const cancelFirst = clock.after(1000, () => fired.push('first'));
  const cancelSecond = clock.after(1000, () => fired.push('second'));
  cancelSecond();
  cancelSecond();
  vi.advanceTimersByTime(999);
  expect(fired).toEqual([]);
  vi.advanceTimersByTime(5000);
  cancelFirst();
  expect(fired).toEqual(['first']);
});

test('the time and the zone are the phone’s', () => {
  expect(nowIso()).toBe('2025-03-05T10:00:00.000Z');
  expect(clock.timeZone()).toBe('America/Chicago');
  // Without `Intl` the constructor call throws, and `timeZone` turns that into undefined.
  vi.stubGlobal('Intl', undefined);
  expect(clock.timeZone()).toBeUndefined();
});
