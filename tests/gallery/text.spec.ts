/*
 * Checks at `/text` how text grows with the font scale, shrinks to fit and breaks within its row.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';

test('text grows with the font scale, up to its own limit', async ({ page }) => {
  // Runs before the page's own scripts, so that the app starts with a root size of 24px, 1.5 times
  // the usual 16px.
  await page.addInitScript(() => {
    document.addEventListener('readystatechange', () => {
      document.documentElement.style.fontSize = '24px';
    });
  });
  await page.goto('/text');
  await expect(page.getByText('Grows with the font scale')).toHaveCSS('font-size', '30px');
  await expect(page.getByText('Grows a little')).toHaveCSS('font-size', '24px');
});

test('text that has to fit comes to rest', async ({ page }) => {
  await page.goto('/text');
  const text = page.getByText('Fitted');
  const size = () => text.evaluate((element) => parseFloat(getComputedStyle(element).fontSize));
  await expect.poll(size).toBeLessThan(14);
  // Below 14 the text has shrunk, and above 10 it has stopped in time.
  expect(await size()).toBeGreaterThan(10);
  await expect(page.getByText('Dismissed')).toBeVisible();
});

test('a link without spaces breaks instead of running out of its row', async ({ page }) => {
  await page.goto('/text');
  const box = await page.getByText('https://meet').boundingBox();
  expect(box?.width).toBeLessThanOrEqual(120);
});
