import { expect, test } from '@playwright/test';

test.beforeEach(async ({ page }) => {
  await page.goto('/segmented');
});

test('chooses an option once, the first one too when none is chosen', async ({ page }) => {
  const hospital = page.getByRole('tab', { name: 'Hospital' });
  await expect(hospital).toHaveAttribute('aria-selected', 'false');
  await hospital.click();
  await expect(hospital).toHaveAttribute('aria-selected', 'true');
  await hospital.click();
  await expect(page.getByText('Changed 1 times')).toBeVisible();
});

test('keeps the choice of the theme', async ({ page }) => {
  await page.getByRole('tab', { name: 'Dark' }).click();
  await expect(page.getByText('Changed 0 times')).toHaveCSS('color', 'rgb(233, 240, 239)');
  await expect(page.getByRole('tab', { name: 'Dark' })).toHaveAttribute('aria-selected', 'true');
});
