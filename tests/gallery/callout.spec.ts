/*
 * Opens a notice, then removes it with its own dismiss button, checking that the two controls act
 * apart from each other.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';

test('can be opened and dismissed apart', async ({ page }) => {
  await page.goto('/callout');
  const notice = page.getByRole('button', { name: /^Your Texas license/ });
  await notice.click();
  await expect(page.getByText('Answer: renew')).toBeVisible();
  await page.getByRole('button', { name: 'Dismiss the license notice' }).click();
  await expect(notice).toBeHidden();
});
