/*
 * Works through the chips as a radio group, as checkboxes and as a button that unfolds, finding
 * them by role and by names that include their count.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';

test('is an option or a button, and says its count', async ({ page }) => {
  await page.goto('/chip');
  const filters = page.getByRole('radiogroup', { name: 'Filter' });
  await expect(filters.getByRole('radio', { name: 'All, 0' })).toBeChecked();
  await filters.getByRole('radio', { name: 'Unlinked, 8' }).click();
  await expect(filters.getByRole('radio', { name: 'All, 0' })).not.toBeChecked();

  await page.getByRole('checkbox', { name: 'Day' }).click();
  // Checkboxes can be on together, unlike the radios above, where one choice releases the other.
  await expect(page.getByRole('checkbox', { checked: true })).toHaveCount(2);

  const more = page.getByRole('button', { name: 'More' });
  await more.click();
  await expect(more).toHaveAttribute('aria-expanded', 'true');
});
