/*
 * Checks that the page first shows three deductions, unfolds the rest, and puts a dismissed one
 * back in its old place on Undo.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';

test('shows three possible deductions, then all, and takes a dismissed one back', async ({
  page,
}) => {
  await page.goto('/possible-deductions');
  const dismiss = page.getByRole('button', { name: /^Dismiss: / });
  await expect(dismiss).toHaveCount(3);
  await page.getByRole('button', { name: /^Show \d+ more$/ }).click();
  const count = await dismiss.count();
  expect(count).toBeGreaterThan(3);

  // Read before the click, because the locator is resolved anew each time and `first()` then means
  // the next deduction.
  const first = await dismiss.first().getAttribute('aria-label');
  await dismiss.first().click();
  await expect(dismiss).toHaveCount(count - 1);
  await page.getByRole('button', { name: 'Undo' }).click();
  await expect(dismiss.first()).toHaveAttribute('aria-label', first ?? '');
});
