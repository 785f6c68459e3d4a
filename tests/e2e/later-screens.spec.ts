/*
 * Checks how the app copes when the scripts of its later screens fail or are slow to come. Both
 * tests intercept the requests for those scripts: one aborts them and then lifts the block, the
 * other holds them back until told to go on.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';
import { physician } from '../physician';
import { storeState } from './stored-state';

test('the code of other screens comes after the first one, and is asked for again when it fails', async ({
  context,
  page,
}) => {
  await storeState(context, physician('2026-03-10'));
  const others = '**/later-routes-*.js';
  await context.route(others, (route) => route.abort());
  await page.goto('/');
  await expect(page.getByRole('heading', { name: 'Needs you' })).toBeVisible();
  await page.getByRole('tab', { name: /Shifts/ }).click();
  await expect(page.getByRole('heading', { name: 'Something went wrong' })).toBeVisible();

  // From here on requests succeed, but the screen that failed keeps its error until “Try again” is
  // pressed, even after a visit to another tab.
  await context.unroute(others);
  await page.getByRole('tab', { name: /Receipts/ }).click();
  await expect(page.getByRole('button', { name: 'Add receipt' })).toBeVisible();
  await page.getByRole('tab', { name: /Shifts/ }).click();
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByRole('tab', { name: 'Assignments' })).toBeVisible();
});

test('a screen whose code is still on its way says that it loads', async ({ context, page }) => {
  await storeState(context, physician('2026-03-10'));
  let letThrough = () => {};
  // A promise runs its function at once, so letThrough is the real resolver before the route below
  // can use it. Requests wait on the promise until the loading sign has been seen.
  const held = new Promise<void>((resolve) => (letThrough = resolve));
  await context.route('**/later-routes-*.js', async (route) => {
    await held;
    await route.continue();
  });
  await page.goto('/shifts');
  await expect(page.getByRole('progressbar', { name: 'Loading' })).toBeVisible();
  letThrough();
  await expect(page.getByRole('tab', { name: 'Assignments' })).toBeVisible();
});
