import type { Locator, Page } from '@playwright/test';

const STEPS = 10;

type Movement = {
  readonly right?: number;
  readonly down?: number;
  /** Points per second at which the finger lets go. Without it, it comes to rest first. */
  readonly speed?: number;
  /** The system takes the finger away, as for a call: it is not let go. */
  readonly lost?: true;
};

/**
 * Drags a finger from the middle of an element. The events carry their own times, so that a fling
 * is as quick on a busy computer.
 */
export async function dragFinger(
  page: Page,
  from: Locator,
  { right = 0, down = 0, speed, lost }: Movement,
): Promise<void> {
  // Waits for what still slides in: a finger beside it would touch nothing.
  await from.hover({ trial: true });
  const box = await from.boundingBox();
  if (!box) throw new Error('There is nothing to touch.');
  const start = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  const seconds = speed ? Math.hypot(right, down) / speed : 0.5;
  const touch = await page.context().newCDPSession(page);
  let time = Date.now() / 1_000;

  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel', share?: number) =>
    touch.send('Input.dispatchTouchEvent', {
      type,
      touchPoints:
        share === undefined ? [] : [{ x: start.x + right * share, y: start.y + down * share }],
      timestamp: time,
    });

  await send('touchStart', 0);
  for (let step = 1; step <= STEPS; step += 1) {
    time += seconds / STEPS;
    await send('touchMove', step / STEPS);
  }
  if (!speed) {
    for (const share of [0.999, 1]) {
      time += 0.1;
      await send('touchMove', share);
    }
  }
  await send(lost ? 'touchCancel' : 'touchEnd');
  await touch.detach();
}

/** Taps there at once, whatever lies on top. */
export async function tapPlaceOf(page: Page, target: Locator): Promise<void> {
  const box = await target.boundingBox();
  if (!box) throw new Error('There is nothing to tap');
  await page.mouse.click(box.x + box.width / 2, box.y + box.height / 2);
}
