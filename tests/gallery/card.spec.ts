/*
 * Checks how rows on the card page are read, cut, framed and unfolded. Each test starts from a
 * fresh load and looks rows up by the name a screen reader would get, so a change in those names
 * breaks the lookups too.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';

test.beforeEach(async ({ page }) => {
  await page.goto('/card');
});

test('reads a row as one button, and a row without an action as texts', async ({ page }) => {
  await page.getByRole('button', { name: 'United Airlines, Mar 4 · Flight, $412.60' }).click();
  await expect(page.getByText('Opened the flight')).toBeVisible();
  await page.getByRole('button', { name: 'See all: Receipts' }).click();
  await expect(page.getByText('Opened all receipts')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Locked by a sent report' })).toHaveCount(0);
});

test('cuts the text of a row only where it can be opened', async ({ page }) => {
  // Text that is cut has more height to scroll than it shows. The one pixel allows for rounding:
  // 41 in a box of 40 is whole, 60 in 40 is not.
  const isWhole = (text: RegExp) =>
    page.getByText(text).evaluate((element) => element.scrollHeight <= element.clientHeight + 1);
  expect(await isWhole(/^Sent to Harbor Health/)).toBe(true);
  expect(await isWhole(/^Mar\s4\sto/)).toBe(false);
});

test('frames a row that stands alone, and not one in a list', async ({ page }) => {
  // The border belongs to the parent of the button, hence the step up.
  const frame = (name: string) => page.getByRole('button', { name }).locator('..');
  await expect(frame('United Airlines')).toHaveCSS('border-top-width', '0px');
  await expect(frame('Texas medical license')).not.toHaveCSS('border-top-width', '0px');
});

test('shows what a label hides only once it is opened', async ({ page }) => {
  const label = page.getByRole('button', { name: 'How this is worked out' });
  await expect(page.getByText(/Five 12-hour shifts/)).toBeHidden();
  await label.click();
  await expect(label).toHaveAttribute('aria-expanded', 'true');
  await expect(page.getByText(/Five 12-hour shifts/)).toBeVisible();
});
