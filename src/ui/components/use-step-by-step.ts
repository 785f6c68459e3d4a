import { useEffect, useState } from 'react';
import { afterPaint } from '../after-paint';

/** Cards that fill a screen, and that a phone draws without a halt. */
const STEP = 4;

/**
 * How many of so many cards to draw: those that can be seen at once, then a few more after each
 * paint. Once all are there, it is always all: what then stands below them must not go again.
 */
export function useStepByStep(count: number): number {
  const [drawn, setDrawn] = useState(STEP);
  if (drawn >= count && drawn !== Number.POSITIVE_INFINITY) setDrawn(Number.POSITIVE_INFINITY);

  useEffect(
    () => (drawn < count ? afterPaint(() => setDrawn(drawn + STEP)) : undefined),
    [drawn, count],
  );

  return Math.min(drawn, count);
}
