import { expect, test, type Page } from '@playwright/test';
import { andSave } from './stored-files';

const choose = (page: Page, role: 'radio' | 'tab', name: string) =>
  andSave(page, () => page.getByRole(role, { name }).click());

test('two tabs lose nothing of each other', async ({ context, page }) => {
  await page.goto('/');
  await page.getByRole('button', { name: 'Continue without an account' }).click();
  await page.getByRole('button', { name: 'Skip setup' }).click();
  await choose(page, 'tab', 'Dark');
  // A tab that has only read so far must give way all the same.
  await page.reload();
  await expect(page.getByRole('tab', { name: 'Dark', selected: true })).toBeVisible();

  const second = await context.newPage();
  await second.goto('/');
  await expect(second.getByRole('tab', { name: 'Dark', selected: true })).toBeVisible();
  await choose(second, 'radio', 'CAD');

  // As when the user comes back to the first tab.
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(page.getByRole('radio', { name: 'CAD' })).toBeChecked();
  await choose(page, 'tab', 'Light');

  await second.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(second.getByRole('tab', { name: 'Light', selected: true })).toBeVisible();
  await expect(second.getByRole('radio', { name: 'CAD' })).toBeChecked();
});
