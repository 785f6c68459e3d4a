import type { Page } from '@playwright/test';

/** Leaves the app, and returns to it after so many minutes. */
export async function comeBackAfter(page: Page, minutes: number): Promise<void> {
  const show = (state: 'hidden' | 'visible') =>
    page.evaluate((visibility) => {
      Object.defineProperty(document, 'visibilityState', { value: visibility, configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
    }, state);
  await show('hidden');
  await page.clock.fastForward(minutes * 60_000);
  await show('visible');
}
