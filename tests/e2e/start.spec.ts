/*
 * Loads the root path and requires that visible text appears and that no page error or console
 * error was collected.
 */
import { expect, test } from '@playwright/test';

test('the app opens without an error in its console', async ({ page }) => {
  const errors: string[] = [];
  // Both listeners have to be attached before the page loads, or errors during loading would go
  // unnoticed.
  page.on('pageerror', (error) => errors.push(error.message));
  page.on('console', (line) => {
    if (line.type() === 'error') errors.push(line.text());
  });
  await page.goto('/');
  await expect(page.getByText('Velno').first()).toBeVisible();
  expect(errors).toEqual([]);
});
