/*
 * Tries the buttons of a gallery page: what a press does, what a busy or disabled one ignores, and
 * how pairs are laid out under large text.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';

test.beforeEach(async ({ page }) => {
  await page.goto('/button');
});

test('answers to a press, but not while busy or off', async ({ page }) => {
  await page.getByRole('button', { name: 'Send', exact: true }).first().click();
  await expect(page.getByText('Pressed 1 times')).toBeVisible();

  const busy = page.getByRole('button', { name: 'Busy' }).first();
  await expect(busy).toHaveAttribute('aria-busy', 'true');
  await expect(busy).toBeDisabled();
  await expect(busy).toHaveCSS('background-color', 'rgb(11, 110, 100)');
  // A plain click would wait for the button to be enabled. `force` skips this wait, and the count
  // has to stay at one.
  await busy.click({ force: true });
  await page.getByRole('button', { name: 'Off' }).first().click({ force: true });
  await expect(page.getByText('Pressed 1 times')).toBeVisible();
});

test('opens a screen from the header', async ({ page }) => {
  await page.getByRole('button', { name: 'Search' }).click();
  await expect(page).toHaveURL(/\/text$/);
});

test('stacks under large text with the primary button at the bottom', async ({ page }) => {
  // Gives the distance from the top, or NaN without a box, which is never greater than a number,
  // so the poll below tries again.
  const top = async (name: string) =>
    (await page.getByRole('button', { name }).boundingBox())?.y ?? NaN;

  expect(await top('Accept')).toBe(await top('Ignore'));
  await page.evaluate(() => {
    document.documentElement.style.fontSize = '24px';
    // Changing the font size fires no resize by itself, so the page is told.
    window.dispatchEvent(new Event('resize'));
  });
  // Larger means further down: Accept moves below Ignore, while Link stays level with its
  // neighbour.
  await expect.poll(async () => (await top('Accept')) > (await top('Ignore'))).toBe(true);
  expect(await top('Link')).toBe(await top('More actions'));
});
