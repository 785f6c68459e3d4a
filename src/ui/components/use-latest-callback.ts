import { useCallback, useLayoutEffect, useRef } from 'react';

/**
 * A function that stays the same and runs the latest callback: for subscriptions, and for what the
 * display thread hands over later.
 */
export function useLatestCallback<Arguments extends readonly unknown[], Answer = void>(
  callback: (...given: Arguments) => Answer,
): (...given: Arguments) => Answer {
  const latest = useRef(callback);
  useLayoutEffect(() => {
    latest.current = callback;
  });
  return useCallback((...given) => latest.current(...given), []);
}
