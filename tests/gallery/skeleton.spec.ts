/*
 * Checks that `/skeleton` offers screen readers a progress bar that is marked as busy.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';

test('tells that something loads', async ({ page }) => {
  await page.goto('/skeleton');
  await expect(page.getByRole('progressbar', { name: 'Loading', exact: true })).toHaveAttribute(
    'aria-busy',
    'true',
  );
});
