/*
 * Checks that a build without the optional features neither offers them nor opens their screens.
 * One test walks through the settings, the receipt menu and the accountant package, and then goes
 * straight to the paths of the screens themselves.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';
import { storeState } from '../e2e/stored-state';
import { physician } from '../physician';

// What users get: the app as it is built without VELNO_FEATURES.

const SCREENS = [
  ['/drives', 'Drives to review'],
  ['/share-links', 'Secure links'],
  ['/share-link/abc', 'Link activity'],
  ['/get-offers', 'Get offers'],
] as const;

/** Every build names "forwarded emails" among what may be deleted: an earlier one may have left some. */
const OFFERED = /forward(?!ed emails)|Add shifts automatically|Get offers/i;

test('shows nothing of what is switched off', async ({ context, page }) => {
  await storeState(context, physician('2026-03-10', 1));
  await page.goto('/settings');
  // Waited for first, because a page that hasn't drawn anything also has no offers to find.
  await expect(page.getByRole('switch', { name: /Pause calendar sync/ })).toBeVisible();
  await expect(page.getByRole('switch', { name: /Haptics/ })).toBeVisible();
  await expect(page.getByText(OFFERED)).toHaveCount(0);

  await page.getByRole('tab', { name: 'Receipts' }).click();
  await page.getByRole('button', { name: 'Add receipt' }).click();
  await expect(page.getByRole('button', { name: /Enter manually/ })).toBeVisible();
  await expect(page.getByText(OFFERED)).toHaveCount(0);

  await page.goto('/accountant-package');
  await expect(page.getByRole('button', { name: 'Zip' })).toBeVisible();
  await expect(page.getByText(/secure link/i)).toHaveCount(0);

  for (const [path, title] of SCREENS) {
    await page.goto(path);
    // Some heading has to show, which proves that the path led to a drawn page before the title is
    // found absent.
    await expect(page.getByRole('heading').first()).toBeVisible();
    await expect(page.getByRole('heading', { name: title })).toHaveCount(0);
  }
});
