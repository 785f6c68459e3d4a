import type { Page } from '@playwright/test';

const WINDOW_HEIGHT = 844;

/** The page believes in a keyboard of this height at its bottom; 0 closes it. */
export async function setKeyboard(page: Page, height: number): Promise<void> {
  await page.evaluate((visible) => {
    const viewport = window.visualViewport;
    if (!viewport) throw new Error('The browser has no visual viewport.');
    Object.defineProperty(viewport, 'height', { configurable: true, value: visible });
    viewport.dispatchEvent(new Event('resize'));
  }, WINDOW_HEIGHT - height);
}
