import { expect, test, type Page } from '@playwright/test';

const DARK = 'rgb(233, 240, 239)';
const LIGHT = 'rgb(16, 24, 40)';

const inkOf = (page: Page) =>
  page.getByText('body $1,234.56').evaluate((text) => getComputedStyle(text).color);

test.beforeEach(async ({ page }) => {
  await page.goto('/theme');
});

test('follows the phone until the user chooses', async ({ page }) => {
  expect(await inkOf(page)).toBe(LIGHT);
  await page.emulateMedia({ colorScheme: 'dark' });
  await expect.poll(() => inkOf(page)).toBe(DARK);

  await page.getByRole('button', { name: 'light' }).click();
  await expect.poll(() => inkOf(page)).toBe(LIGHT);
  await page.emulateMedia({ colorScheme: 'light' });
  await page.getByRole('button', { name: 'dark' }).click();
  await expect.poll(() => inkOf(page)).toBe(DARK);
});

test('builds the screens anew and keeps the user where they are', async ({ page }) => {
  await page.getByLabel('Note').fill('not saved');
  await page.getByRole('button', { name: 'next page' }).click();
  await expect(page.getByText('Grows a little')).toBeVisible();

  await page.emulateMedia({ colorScheme: 'dark' });
  await expect(page.getByLabel('Note')).toHaveValue('');
  await expect(page.getByText('Grows a little')).toBeVisible();
  await expect(page).toHaveURL(/\/text$/);

  await page.goBack();
  await expect(page.getByText('Grows a little')).toBeHidden();
  expect(await inkOf(page)).toBe(DARK);
});
