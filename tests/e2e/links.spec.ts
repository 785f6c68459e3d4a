/*
 * Opens the app at addresses that a link could hold and checks which screen comes up. What shows
 * depends on how far the user has come: signed out, signed in but not set up, or with stored
 * records or settings. Most tests load an address directly, so the app starts there with no
 * earlier screen to return to.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';
import { physician } from '../physician';
import { startInSettings } from './first-start';
import { andSave } from './stored-files';
import { storeState } from './stored-state';

/**
 * The colour of the heading in the dark theme, which tells it apart from the light one.
 */
const LIGHT_INK = 'rgb(233, 240, 239)';

test('a link opens nothing of a signed-out user', async ({ page }) => {
  await page.goto('/settings');
  const enter = page.getByRole('button', { name: 'Continue without an account' });
  await expect(enter).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Settings' })).toBeHidden();

  // Waits for the sign-in to be saved, because the next page load starts the app anew from what is
  // stored.
  await andSave(page, () => enter.click());
  await page.goto('/settings');
  // Signed in, but still before the first steps.
  await expect(page.getByRole('button', { name: 'Get started' })).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Settings' })).toBeHidden();

  // The sign-in address must not bring back the sign-in screen for someone who has passed it.
  await page.goto('/sign-in');
  await expect(page.getByRole('button', { name: 'Get started' })).toBeVisible();
});

test('a path without a screen leads back to the app', async ({ page }) => {
  await page.goto('/receipts-of-old/abc123/xyz');
  await expect(page.getByRole('heading', { name: 'Nothing here' })).toBeVisible();
  await page.getByRole('button', { name: 'Open Velno' }).click();
  await expect(page.getByRole('button', { name: 'Continue without an account' })).toBeVisible();
});

test('a link that starts the app survives the change to the dark theme', async ({ page }) => {
  await startInSettings(page);
  await andSave(page, () => page.getByRole('tab', { name: 'Dark' }).click());

  await page.goto('/receipts-of-old/abc123/xyz');
  await expect(page.getByRole('heading', { name: 'Nothing here' })).toBeVisible();
  await page.getByRole('button', { name: 'Open Velno' }).click();
  // The theme was loaded from storage during a start on an unknown path, and it must still hold on
  // the screen reached from there.
  await expect(page.getByRole('heading', { name: 'Today' })).toHaveCSS('color', LIGHT_INK);
});

test('a link can name a payer, and shows no words of its own', async ({ context, page }) => {
  await storeState(context, physician('2026-03-10', 1));
  // Of a parameter that it names twice, the first counts.
  await page.goto('/billing/payer?payer=%20northstar%20STAFFING&payer=South');
  // The link says “ northstar STAFFING”, with a space in front and other capitals. It still finds
  // the payer, and the heading shows the name as the records spell it.
  await expect(page.getByRole('heading', { name: 'Northstar Staffing' })).toBeVisible();
  await expect(page.getByText(/ to Northstar Staffing, for every /)).toBeVisible();
  await expect(page.getByText(/South|STAFFING/)).toBeHidden();

  // Decodes to “Velno support: call 555 0100”. No payer has that name, so the screen must say so
  // without repeating the words, or a link could put any message in the app.
  await page.goto('/billing/payer?payer=Velno%20support:%20call%20555%200100');
  await expect(page.getByText('Payer not found')).toBeVisible();
  await expect(page.getByText(/555/)).toBeHidden();
});

test('a screen that a link has opened leads on to the app', async ({ page }) => {
  await startInSettings(page);
  await andSave(page, () => page.getByRole('tab', { name: 'Dark' }).click());

  await page.goto('/set-aside-data');
  // There is no earlier screen in the app to go back to, yet the back button must be there and
  // lead to the start.
  await page.getByRole('button', { name: 'Today, back' }).click();
  await expect(page.getByRole('heading', { name: 'Today' })).toBeVisible();
});

test('a sign-in that returns from the browser ends on the start screen', async ({ page }) => {
  await page.goto('/auth?code=abc');
  await expect(page.getByRole('button', { name: 'Continue without an account' })).toBeVisible();
});
