/*
 * Opens dialogs from buttons on one page and checks what they answer, which one shows when several
 * are asked for, and how they live through a lock, a theme change and a failed action. The page
 * writes each answer out as text, which is how the tests learn what a dialog has returned.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';

test.beforeEach(async ({ page }) => {
  await page.goto('/dialog');
});

test('tells something until OK is pressed', async ({ page }) => {
  await page.getByRole('button', { name: 'Plain dialog' }).click();
  await expect(page.getByText('Saved to your phone')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(page.getByText('Saved to your phone')).toBeHidden();
});

test('runs the answer, and back only ever cancels', async ({ page }) => {
  const open = page.getByRole('button', { name: 'Delete a shift' });
  await open.click();
  // Exact, because "Delete" is also part of the name of the button that opened the dialog.
  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  await expect(page.getByText('Answer: deleted')).toBeVisible();

  await open.click();
  // The browser hands the key to the dialog only once it has faded in.
  await expect(async () => {
    await page.keyboard.press('Escape');
    // The short wait lets the block fail fast and press Escape again, instead of spending a whole
    // default timeout on a key that came too early.
    await expect(page.getByText('Answer: cancelled')).toBeVisible({ timeout: 100 });
  }).toPass();
  await expect(page.getByText('Delete this shift?')).toBeHidden();
});

test('shows the last of two dialogs, and the one that an answer opens', async ({ page }) => {
  await page.getByRole('button', { name: 'Two dialogs in a row' }).click();
  // Exact and case-sensitive, so that "Locked for a second" does not match.
  await expect(page.getByText('Second', { exact: true })).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(page.getByText('First')).toBeHidden();

  await page.getByRole('button', { name: 'One after the other' }).click();
  await page.getByRole('button', { name: 'Export', exact: true }).click();
  await expect(page.getByText('Exported')).toBeVisible();
});

test('comes back after the app lock', async ({ page }) => {
  await page.clock.install({ time: 0 });
  // Time stands still from here, so the lock cannot end before the hidden dialog has been checked.
  // Only the run below lets its second pass.
  await page.clock.pauseAt(1_000);
  await page.getByRole('button', { name: 'Locked for a second' }).click();
  await expect(page.getByText('Delete this shift?')).toBeHidden();
  await page.clock.runFor(1_000);
  await expect(page.getByText('Delete this shift?')).toBeVisible();
});

test('stays open, in the new colours, when the theme changes', async ({ page }) => {
  const backgroundOf = (text: string) =>
    page
      .getByText(text)
      .locator('xpath=ancestor::*[@role="alert"]')
      .evaluate((card) => getComputedStyle(card).backgroundColor);

  await page.getByRole('button', { name: 'Plain dialog' }).click();
  // Polled, as the colour may still be changing when it is first read.
  await expect.poll(() => backgroundOf('Saved to your phone')).toBe('rgb(255, 255, 255)');
  await page.emulateMedia({ colorScheme: 'dark' });
  await expect.poll(() => backgroundOf('Saved to your phone')).toBe('rgb(21, 31, 30)');
});

test('tells why an action failed, and is free again', async ({ page }) => {
  await page.getByRole('button', { name: 'Back up' }).click();
  await expect(page.getByText('Something went wrong')).toBeVisible();
  await expect(page.getByText('The phone is full.')).toBeVisible();
  // Asks only that the text is in the page, not that it can be seen beside the dialog.
  await expect(page.getByText('Idle')).toBeAttached();
});
