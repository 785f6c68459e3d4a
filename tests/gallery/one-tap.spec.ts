/*
 * Taps buttons faster than the app can follow and checks that each intent takes effect once. The
 * page shows a status and a count of hospitals, so a step taken twice can be read from the text,
 * and the address shows which screen is left at the end.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../browser-test';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const says = (page: Page, text: string) => expect(page.getByText(text)).toBeVisible();

test('a double tap takes one step', async ({ page }) => {
  await page.goto('/one-tap');
  await button(page, 'Mark Approved').dblclick();
  await expect(button(page, 'Mark Paid')).toBeVisible();
  await says(page, 'Approved, 0 hospitals');
  // Two taps, however quick, take two.
  await button(page, 'Mark Paid').click();
  await button(page, 'Mark Closed').click();
  await says(page, 'Closed, 0 hospitals');
});

test('what runs already is not started again', async ({ page }) => {
  await page.goto('/one-tap');
  await button(page, 'Sent 0 times').click();
  // The first send is still running, so this tap must be dropped. The pause below gives a second
  // send time to finish and show up as 2.
  await button(page, 'Sending').click();
  await expect(button(page, 'Sent 1 times')).toBeVisible();
  await page.waitForTimeout(400);
  await expect(button(page, 'Sent 1 times')).toBeVisible();
});

test('a screen that another one covers opens no second one', async ({ page }) => {
  await page.goto('/one-tap');
  // As on a phone, where the screen can be tapped until the next one has slid over it.
  await button(page, 'New hospital').evaluate((open: HTMLElement) => {
    // Called on the element itself, because a normal click would wait until nothing covers the
    // button.
    open.click();
    setTimeout(() => open.click(), 50);
  });
  await page.waitForTimeout(100);
  await button(page, 'Add hospital').dblclick();
  await says(page, 'Active, 1 hospitals');
  // Closing one editor has led back here, so no second one lay beneath it.
  await expect(page).toHaveURL(/\/one-tap$/);
});

test('an editor that a link has opened leads into the app', async ({ page }) => {
  await page.goto('/one-tap-editor');
  // Opened by its address, the editor has no screen of the app behind it to go back to.
  await button(page, 'Add hospital').click();
  await says(page, 'Active, 1 hospitals');
  await expect(page).toHaveURL(/\/one-tap$/);

  await button(page, 'New hospital').click();
  await button(page, 'Close this and the one before').click();
  await says(page, 'Active, 1 hospitals');
  await expect(page).toHaveURL(/\/one-tap$/);
});
