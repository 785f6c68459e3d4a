import { expect, test } from '@playwright/test';

test('tells that something loads', async ({ page }) => {
  await page.goto('/skeleton');
  await expect(page.getByRole('progressbar', { name: 'Loading', exact: true })).toHaveAttribute(
    'aria-busy',
    'true',
  );
});
