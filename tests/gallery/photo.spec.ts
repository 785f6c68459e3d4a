/*
 * Feeds files to the photo page through the browser's file chooser: an image has to appear, and a
 * file that is no image has to bring up an explanation.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../browser-test';

async function choose(page: Page, button: string, file: string) {
  // Waits for the event before clicking; a chooser that opened first would be missed.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: button }).click();
  await (await chooser).setFiles(file);
}

test('a picked photo is shown, and one that is none is explained', async ({ page }) => {
  await page.goto('/photo');
  const photo = page.locator('img[src^="blob:"]');
  await expect(photo).toHaveCount(0);

  await choose(page, 'Choose photo', 'assets/icon.png');
  await expect(photo).toBeVisible();
  // A broken image can still count as visible, but its natural width is 0.
  const width = () => photo.evaluate((image: HTMLImageElement) => image.naturalWidth);
  await expect.poll(width).toBeGreaterThan(0);

  await choose(page, 'Take photo', 'package.json');
  await expect(page.getByText("Couldn't open the camera")).toBeVisible();
  await expect(page.getByRole('button', { name: 'Choose from library' })).toBeVisible();
});
