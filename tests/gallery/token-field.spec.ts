/*
 * Types into the token field of the /token-field page as a user would and checks which words
 * become entries, by their remove buttons and by the text shown after saving. The page is loaded
 * anew before each test, so what one test adds is not there in the next.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';

const words = /^Words in your shift titles/;

test.beforeEach(async ({ page }) => {
  await page.goto('/token-field');
});

test('adds entries at commas, at the return key, and at the end of typing', async ({ page }) => {
  const input = page.getByRole('textbox', { name: words });
  await input.pressSequentially('ICU, er, nocturnist');
  // The return key comes later, so the comma alone must have made this entry.
  await expect(page.getByRole('button', { name: 'Remove ICU' })).toBeVisible();
  await input.press('Enter');
  await expect(page.getByRole('button', { name: 'Remove nocturnist' })).toBeVisible();
  await expect(input).toBeFocused();

  await input.pressSequentially('trauma');
  // No comma or return key follows trauma: leaving the field for this button has to add it.
  await page.getByRole('button', { name: 'Save words' }).click();
  await expect(page.getByText('Saved: ER + Hospitalist + ICU + nocturnist + trauma')).toBeVisible();

  // The next one comes under the finger, and stays.
  await page.getByRole('button', { name: 'Remove ER' }).dblclick({ delay: 60 });
  await page.getByRole('button', { name: 'Save words' }).click();
  await expect(page.getByText('Saved: Hospitalist + ICU + nocturnist + trauma')).toBeVisible();
});

test('leaves an entry that is refused for correcting', async ({ page }) => {
  const input = page.getByRole('textbox', { name: words });
  await input.fill('ICU, 3 West');
  // Leaving the field takes ICU and keeps back the refused part alone.
  await input.press('Tab');
  await expect(page.getByRole('alert')).toHaveText('“3 West” holds a digit. Use words only.');
  await expect(input).toHaveValue('3 West');
  await input.fill('West');
  await expect(page.getByRole('alert')).toHaveCount(0);
});
