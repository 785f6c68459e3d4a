import { expect } from '@playwright/test';
import { test } from '../browser-test';
import { startInSettings } from './first-start';
import { andSave } from './stored-files';

const LIGHT_INK = 'rgb(233, 240, 239)';

test('a link opens nothing of a signed-out user', async ({ page }) => {
  await page.goto('/settings');
  const enter = page.getByRole('button', { name: 'Continue without an account' });
  await expect(enter).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Settings' })).toBeHidden();

  await andSave(page, () => enter.click());
  await page.goto('/settings');
  // Signed in, but still before the first steps.
  await expect(page.getByRole('button', { name: 'Get started' })).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Settings' })).toBeHidden();

  await page.goto('/sign-in');
  await expect(page.getByRole('button', { name: 'Get started' })).toBeVisible();
});

test('a path without a screen leads back to the app', async ({ page }) => {
  await page.goto('/receipts-of-old/abc123/xyz');
  await expect(page.getByRole('heading', { name: 'Nothing here' })).toBeVisible();
  await page.getByRole('button', { name: 'Open Velno' }).click();
  await expect(page.getByRole('button', { name: 'Continue without an account' })).toBeVisible();
});

test('a link that starts the app survives the change to the dark theme', async ({ page }) => {
  await startInSettings(page);
  await andSave(page, () => page.getByRole('tab', { name: 'Dark' }).click());

  await page.goto('/receipts-of-old/abc123/xyz');
  await expect(page.getByRole('heading', { name: 'Nothing here' })).toBeVisible();
  await page.getByRole('button', { name: 'Open Velno' }).click();
  await expect(page.getByRole('heading', { name: 'Today' })).toHaveCSS('color', LIGHT_INK);
});

test('of a parameter that a link names twice, the first counts', async ({ page }) => {
  await startInSettings(page);
  await andSave(page, () => page.getByRole('tab', { name: 'Dark' }).click());
  await page.goto('/billing/payer?payer=North%20Clinic&payer=South');
  await expect(page.getByText(/North Clinic/).first()).toBeVisible();
  await expect(page.getByText(/South/)).toBeHidden();
});

test('a screen that a link has opened leads on to the app', async ({ page }) => {
  await startInSettings(page);
  await andSave(page, () => page.getByRole('tab', { name: 'Dark' }).click());

  await page.goto('/set-aside-data');
  await page.getByRole('button', { name: 'Today, back' }).click();
  await expect(page.getByRole('heading', { name: 'Today' })).toBeVisible();
});

test('a sign-in that returns from the browser ends on the start screen', async ({ page }) => {
  await page.goto('/auth?code=abc');
  await expect(page.getByRole('button', { name: 'Continue without an account' })).toBeVisible();
});
