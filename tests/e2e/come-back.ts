import type { Page } from '@playwright/test';

/** Leaves the app, or returns to it. */
export async function show(page: Page, state: 'hidden' | 'visible'): Promise<void> {
  await page.evaluate((visibility) => {
    Object.defineProperty(document, 'visibilityState', { value: visibility, configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
  }, state);
}

/** Leaves the app, and returns to it after so many minutes. */
export async function comeBackAfter(page: Page, minutes: number): Promise<void> {
  await show(page, 'hidden');
  await page.clock.fastForward(minutes * 60_000);
  await show(page, 'visible');
}
