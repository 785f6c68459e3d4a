import { clock } from '@/platform/clock';

/**
 * Runs what can wait until the screen shows what was just drawn. An effect alone doesn't: it may
 * come first. The function it returns cancels that.
 */
export function afterPaint(run: () => void): () => void {
  let stopTimer = () => {};
  const frame = requestAnimationFrame(() => {
    stopTimer = clock.after(0, run);
  });
  return () => {
    cancelAnimationFrame(frame);
    stopTimer();
  };
}
