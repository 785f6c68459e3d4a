/*
 * Checks when a chained handler passes an uncaught error to the previous one, and that it does so
 * once per error. Fake timers stand in for the clock, so the two-second limit is tested to the
 * millisecond.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { chainErrorHandler } from './chain-error-handler';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function after(delayMs: number, run: () => void) {
  const timer = setTimeout(run, delayMs);
  return () => clearTimeout(timer);
}

test('hands a fatal error on when its report is through, or after two seconds', async () => {
  const previous = vi.fn();
  // Each report replaces this with the resolver of its own promise, so settle ends the latest
  // report only.
  let settle = () => {};
  const report = () => new Promise<void>((resolve) => (settle = resolve));
  const handler = chainErrorHandler({ report, previous, after });

  handler('quick', true);
  expect(previous).not.toHaveBeenCalled();
  settle();
  // Runs well past the limit, to show that the timer doesn't hand the error on a second time.
  await vi.advanceTimersByTimeAsync(5_000);
  expect(previous.mock.calls).toEqual([['quick', true]]);

  handler('slow', true);
  await vi.advanceTimersByTimeAsync(1_999);
  expect(previous).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(1);
  // The report gets through after the timer has already fired at 2,000 ms, and must change
  // nothing.
  settle();
  await vi.advanceTimersByTimeAsync(5_000);
  expect(previous.mock.calls.slice(1)).toEqual([['slow', true]]);
});

test('hands on at once what is not fatal, not reported, or fails to be', () => {
  const previous = vi.fn();
  const pending = () => new Promise<void>(() => {});
  const failing = () => {
    throw new Error('No report');
  };
  chainErrorHandler({ report: pending, previous, after })('minor', false);
  chainErrorHandler({ report: () => undefined, previous, after })('refused', true);
  chainErrorHandler({ report: failing, previous, after })('failing', true);
  expect(previous.mock.calls).toEqual([
    ['minor', false],
    ['refused', true],
    ['failing', true],
  ]);
  const alone = chainErrorHandler({ report: pending, previous: undefined, after });
  expect(() => alone('x', true)).not.toThrow();
});
