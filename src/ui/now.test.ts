import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { followNow, moveNowAt } from './now';

const app = vi.hoisted(() => ({ comeBack: () => {} }));

vi.mock('expo-router', () => ({ useFocusEffect: () => {} }));
vi.mock('@/platform/app-activity', () => ({
  appActivity: {
    subscribe(listener: (state: string) => void) {
      app.comeBack = () => listener('active');
    },
  },
}));

/** What a screen has shown, in the phone's own time. */
const shown: string[] = [];
const stops: (() => void)[] = [];
const show = () => stops.push(followNow((now) => shown.push(now.toTimeString().slice(0, 8))));

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2025, 2, 8, 21, 30) });
  shown.length = 0;
});

afterEach(() => {
  for (const stop of stops.splice(0)) stop();
  // Once nobody follows, no timer may stay behind.
  expect(vi.getTimerCount()).toBe(0);
});

it('stands still until midnight, the named moments and the return to the app', () => {
  show();
  stops.push(moveNowAt(['2030-01-01T00:00:00.000Z', new Date(2025, 2, 8, 23).toISOString()]));
  // One millisecond short of 23:00 nothing has moved yet; the instant in 2030 must not hide the
  // nearer one.
  vi.advanceTimersByTime(90 * 60_000 - 1);
  expect(shown).toEqual(['21:30:00']);

  vi.advanceTimersByTime(1);
  vi.advanceTimersByTime(60 * 60_000);
  expect(shown).toEqual(['21:30:00', '23:00:00', '00:00:00']);

  vi.advanceTimersByTime(5 * 60_000);
  app.comeBack();
  expect(shown.at(-1)).toBe('00:05:00');

  // The clocks go forward in this night: the next midnight is 23 hours away.
  vi.advanceTimersByTime(23 * 3_600_000 - 5 * 60_000);
  // Holds only in a time zone that changes its clocks on 9 March 2025.
  expect(shown.at(-1)).toBe('00:00:00');
});

it('gives all that is drawn together the same now', () => {
  // A set tells dates apart by identity, so one entry means the very same object: the last
  // follower joins 800 ms after the first, within the second that shares a reading.
  const readings = new Set<Date>();
  for (const wait of [0, 400, 400]) {
    vi.advanceTimersByTime(wait);
    stops.push(followNow((now) => readings.add(now)));
  }
  expect(readings.size).toBe(1);

  vi.advanceTimersByTime(60_000);
  show();
  expect(readings.size).toBe(2);
});
