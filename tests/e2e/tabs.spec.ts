/*
 * Opens the app in two windows that share one browser storage. A choice saved in one tab has to
 * show in the other once that one gets focus, and a sign-in window has to pass on its answer and
 * close without taking the app over. Choices go through andSave, so the other window finds a
 * finished save.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../browser-test';
import { startInSettings } from './first-start';
import { andSave } from './stored-files';

const choose = (page: Page, role: 'radio' | 'tab', name: string) =>
  andSave(page, () => page.getByRole(role, { name }).click());

test('two tabs lose nothing of each other', async ({ context, page }) => {
  await startInSettings(page);
  await choose(page, 'tab', 'Dark');
  // A tab that has only read so far must give way all the same.
  await page.reload();
  await expect(page.getByRole('tab', { name: 'Dark', selected: true })).toBeVisible();

  const second = await context.newPage();
  await second.goto('/settings');
  await expect(second.getByRole('tab', { name: 'Dark', selected: true })).toBeVisible();
  await choose(second, 'radio', 'CAD');

  // As when the user comes back to the first tab.
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(page.getByRole('radio', { name: 'CAD' })).toBeChecked();
  // This save comes from the tab that did not choose "CAD", so it would undo that choice if the
  // tab still wrote its older state.
  await choose(page, 'tab', 'Light');

  await second.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(second.getByRole('tab', { name: 'Light', selected: true })).toBeVisible();
  await expect(second.getByRole('radio', { name: 'CAD' })).toBeChecked();
});

test('the window in which a sign-in ends leaves the app to the tab that began it', async ({
  page,
}) => {
  await startInSettings(page);
  // Left without await, so that the popup can be waited for meanwhile. The channel listens before
  // the window opens, or the answer could be missed.
  const answer = page.evaluate(
    () =>
      new Promise((resolve) => {
        const channel = new BroadcastChannel('velno-sign-in');
        channel.addEventListener('message', ({ data }) => resolve(data));
        window.open('/auth?code=abc&state=xyz');
      }),
  );
  const end = await page.waitForEvent('popup');
  expect(await answer).toBe('code=abc&state=xyz');
  // Waiting for the close event of a window that has already closed would run into the timeout.
  if (!end.isClosed()) await end.waitForEvent('close');

  // A tab that was taken over starts anew once it is used.
  await page.evaluate(() => {
    // The id lives in this document alone, so finding it at the end proves that the page was not
    // reloaded.
    document.body.id = 'same-page';
    window.dispatchEvent(new Event('focus'));
  });
  await choose(page, 'tab', 'Dark');
  await expect(page.locator('#same-page')).toBeVisible();
});
