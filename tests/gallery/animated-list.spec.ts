/*
 * Scrolls a list of trips and swaps its rows by tab, to see when the add button hides and which
 * rows remain. Each test starts once the first trip is on the page.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';

test.beforeEach(async ({ page }) => {
  await page.goto('/animated-list');
  await expect(page.getByText('Trip 1', { exact: true })).toBeVisible();
});

test('hides its button while scrolling down, until up, the top or another list', async ({
  page,
}) => {
  const button = page.getByLabel('Add trip 1');
  // The wheel acts on what lies under the mouse, so it has to be over the list first.
  await page.mouse.move(195, 400);
  await page.mouse.wheel(0, 50);
  // A short scroll must not hide the button. Without the pause, the check could pass before a
  // wrong hiding shows.
  await page.waitForTimeout(300);
  await expect(button).toBeInViewport({ ratio: 1 });
  await page.mouse.wheel(0, 600);
  await expect(button).not.toBeInViewport();
  await page.mouse.wheel(0, -100);
  await expect(button).toBeInViewport({ ratio: 1 });

  await page.mouse.wheel(0, 300);
  await expect(button).not.toBeInViewport();
  await page.getByRole('tab', { name: 'Tenths' }).click();
  await expect(button).toBeInViewport({ ratio: 1 });
  await button.click();
  await expect(page.getByRole('button', { name: 'Add trip 2' })).toBeVisible();
});

test('swaps its rows, to nothing and back too', async ({ page }) => {
  for (const name of ['Tenths', 'None', 'All', 'Tenths']) {
    await page.getByRole('tab', { name }).click();
    // Goes on after 80 ms without checking that the rows have settled. The last choice has to win:
    // Trip 20 is there, Trip 1 is not.
    await page.waitForTimeout(80);
  }
  await expect(page.getByText('Trip 20', { exact: true })).toBeVisible();
  await expect(page.getByText('Trip 1', { exact: true })).toBeHidden();
  await page.getByRole('tab', { name: 'None' }).click();
  await expect(page.getByText('Trip 20', { exact: true })).toBeHidden();
});
