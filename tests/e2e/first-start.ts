import type { Page } from '@playwright/test';

/** A new user goes past all first steps, to the settings. */
export async function startInSettings(page: Page): Promise<void> {
  await page.goto('/');
  await page.getByRole('button', { name: 'Continue without an account' }).click();
  await page.getByRole('button', { name: 'Skip setup' }).click();
  await page.getByRole('tab', { name: 'Settings', exact: true }).click();
}
