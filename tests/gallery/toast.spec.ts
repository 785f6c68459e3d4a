/*
 * Checks the toasts at `/toast`: their actions, their place above the keyboard, and that only the
 * newest shows. The page prints the effect of each action, so a test can see both the message and
 * what it did.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';
import { setKeyboard } from './keyboard';

test.beforeEach(async ({ page }) => {
  await page.goto('/toast');
});

test('offers an action that runs once', async ({ page }) => {
  await page.getByRole('button', { name: 'With an action' }).click();
  const action = page.getByRole('button', { name: 'Show: Data merged' });
  // The second press comes right after the first, perhaps before the toast has left, and must not
  // run the action again.
  await action.dblclick();
  await expect(page.getByText('Pressed 1 times')).toBeVisible();
  await expect(action).toBeHidden();
});

test('undoes a change', async ({ page }) => {
  await page.getByRole('button', { name: 'Remove a receipt' }).click();
  await expect(page.getByText('receipt gone')).toBeVisible();
  await page.getByRole('button', { name: 'Undo: Receipt removed' }).click();
  await expect(page.getByText('receipt here')).toBeVisible();
});

test('stands above the keyboard', async ({ page }) => {
  const undo = page.getByRole('button', { name: 'Undo: Receipt removed' });
  const bottom = async () => {
    const box = await undo.boundingBox();
    return box && box.y + box.height;
  };
  await page.getByRole('button', { name: 'Remove a receipt' }).click();
  await expect.poll(bottom).toBeGreaterThan(700);
  await setKeyboard(page, 300);
  // A keyboard of 300 in a window of 844 leaves 544, so the button has to end above that line.
  await expect.poll(bottom).toBeLessThan(544);
  await setKeyboard(page, 0);
  await expect.poll(bottom).toBeGreaterThan(700);
});

test('shows the newest toast alone', async ({ page }) => {
  await page.getByRole('button', { name: 'Remove a receipt' }).click();
  await page.getByRole('button', { name: 'Plain toast' }).click();
  // The second toast takes the place of the first instead of waiting for it to end.
  await expect(page.getByText('Receipt removed')).toBeHidden();
  await expect(page.getByRole('alert')).toHaveText('Calendar synced');
});

test('comes back after the app lock', async ({ page }) => {
  await page.clock.install({ time: 0 });
  // With time standing still, the lock's second can't run out before the hidden toast has been
  // checked. `runFor` then lets exactly that second pass.
  await page.clock.pauseAt(1_000);
  await page.getByRole('button', { name: 'Locked for a second' }).click();
  await expect(page.getByRole('alert')).toBeHidden();
  await page.clock.runFor(1_000);
  await expect(page.getByRole('alert')).toBeVisible();
});
