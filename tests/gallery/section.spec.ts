/*
 * Checks at `/section` that a tap on the row and one on its switch each count once, using the
 * page's own counter.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';

test('switches once per tap, on the row and on its switch', async ({ page }) => {
  await page.goto('/section');
  const row = page.getByRole('switch', { name: /^Require Fingerprint, Asks for/ });
  await row.getByText('Require Fingerprint').click();
  await expect(row).toBeChecked();
  await expect(page.getByText('1', { exact: true })).toBeVisible();

  const box = await row.boundingBox();
  if (!box) throw new Error('The row is not there.');
  // Aims 36 in from the right edge, at the switch itself. If row and switch both answered, the
  // count would run past 2.
  await page.mouse.click(box.x + box.width - 36, box.y + box.height / 2);
  await expect(row).not.toBeChecked();
  await expect(page.getByText('2', { exact: true })).toBeVisible();

  await page.getByRole('switch', { name: 'Hide amounts' }).click({ force: true });
  await expect(page.getByText('2', { exact: true })).toBeVisible();
});
