/*
 * Sets a date and a time with the keyboard alone, following the focus from the field to the date,
 * on to the time and back to the field. Then it opens the field again and leaves with Escape.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';

test('a keyboard picks a date and a time, and is back at their field', async ({ page }) => {
  await page.goto('/date-field');
  const start = page.getByRole('button', { name: /^Start, / });
  const date = page.getByLabel('Date', { exact: true });
  const time = page.getByLabel('Time', { exact: true });
  await start.focus();
  await page.keyboard.press('Enter');
  await expect(date).toBeFocused();
  await expect(date).toHaveCSS('border', '2px solid rgb(11, 110, 100)');
  await date.fill('2025-04-09');
  await page.keyboard.press('Enter');
  await expect(time).toBeFocused();
  await time.fill('19:30');
  await page.keyboard.press('Enter');
  await expect(time).toHaveCount(0);
  // Without this return the next Enter would have no field to open again.
  await expect(start).toBeFocused();
  await expect(start).toHaveAccessibleName('Start, Wed, Apr 9, 7:30 PM');

  await page.keyboard.press('Enter');
  await expect(date).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(start).toBeFocused();
});
