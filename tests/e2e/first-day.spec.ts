/*
 * Walks a new user through setup, changes a few settings, closes the page and opens another in the
 * same context, which shares its storage. The second page has to show each of those choices again.
 * In between, the stored file is read to see that nothing in it can be read as plain words.
 * Sign-out comes last, and must not bring the setup steps back.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';
import { serveApp } from './app-server';
import { andSave, storedFiles } from './stored-files';

const DARK_INK = 'rgb(16, 24, 40)';
const LIGHT_INK = 'rgb(233, 240, 239)';

test('a new user settles in, and finds everything as it was left', async ({ context, page }) => {
  const errors: string[] = [];
  // Listening on the context rather than on the page covers the second page as well. The list is
  // checked before the sign-out, so errors after that point aren't counted.
  context.on('console', (line) => line.type() === 'error' && errors.push(line.text()));

  await serveApp(context);
  await page.goto('/');
  await page.getByRole('button', { name: 'Continue without an account' }).click();
  await page.getByRole('button', { name: 'Get started' }).click();
  // The comma ends the entry and doesn't become part of it: later the word is listed as
  // "nocturnist".
  await page.getByLabel('Words in your shift titles').fill('nocturnist,');
  // What is still being typed counts as well.
  await page.getByLabel('Hospitals you work at').fill('Lakeshore General');
  await page.getByRole('button', { name: 'Continue' }).click();
  await page.getByRole('button', { name: 'Add shifts myself' }).click();
  await expect(page.getByRole('heading', { name: 'New shift' })).toBeVisible();
  // That opens once, and not each time the user comes back.
  await page.goBack();
  await expect(page.getByRole('heading', { name: 'Today' })).toBeVisible();
  await page.getByRole('tab', { name: 'Settings' }).click();

  await expect(page.getByRole('heading', { name: 'Settings' })).toHaveCSS('color', DARK_INK);
  // By ear, two lists of the same categories are told apart, and icons are no letters.
  await page.getByRole('button', { name: /^Tax-deductible categories/ }).click();
  await expect(page.getByRole('group', { name: 'Tax-deductible categories' })).toBeVisible();
  await expect(page.getByRole('tab', { name: 'Settings', exact: true })).toBeVisible();

  await page.getByRole('tab', { name: 'Dark' }).click();
  await page.getByRole('switch', { name: /^Haptics/ }).press('Space');
  // A light heading is the sign of the dark theme. The same heading was checked in dark ink before
  // the switch.
  await expect(page.getByRole('heading', { name: 'Settings' })).toHaveCSS('color', LIGHT_INK);
  await andSave(page, () => page.getByRole('radio', { name: 'CAD' }).click());

  const stored = await storedFiles(page);
  expect(stored.map((file) => file.name)).toEqual(['velno-state.enc']);
  const text = stored[0]?.text ?? '';
  // The file's text is searched as it is and again as the bytes its hex digits stand for. Latin-1
  // gives one character for each byte, so a plain word hidden behind the hex would show up.
  for (const readable of [text, Buffer.from(text, 'hex').toString('latin1')]) {
    expect(readable).not.toMatch(/lakeshore|nocturnist|session|theme/i);
  }
  await page.close();

  const later = await context.newPage();
  await later.goto('/settings');
  await expect(later.getByRole('heading', { name: 'Settings' })).toHaveCSS('color', LIGHT_INK);
  await expect(later.getByRole('tab', { name: 'Dark', selected: true })).toBeVisible();
  await expect(later.getByRole('radio', { name: 'CAD' })).toBeChecked();
  await expect(later.getByRole('switch', { name: /^Haptics/ })).not.toBeChecked();
  await later.getByRole('button', { name: 'Advanced' }).click();
  await expect(later.getByRole('button', { name: 'Remove nocturnist' })).toBeVisible();
  expect(errors).toEqual([]);

  await later.getByRole('button', { name: 'Sign out' }).click();
  await later.getByRole('button', { name: 'Continue without an account' }).click();
  // The first steps are behind them for good.
  await expect(later.getByRole('heading', { name: 'Today' })).toBeVisible();
});
