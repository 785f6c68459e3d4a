/*
 * Checks when the form at `/self-saving-form` saves without a save button: on leaving a field,
 * before an action, when the form closes and when the app is hidden. The page lists its saves in
 * order, and `saves` compares that whole line, so a save too many fails as well. `stored` gives
 * the record that came of them.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../browser-test';

const field = (page: Page, name: string) => page.getByRole('textbox', { name });
/** As on a phone, where a tap on a button leaves the cursor in the field. */
const tap = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).dispatchEvent('click');
const saves = (page: Page, names: string) =>
  expect(page.getByText(`Saves: ${names}`, { exact: true })).toBeVisible();
const stored = async (page: Page) =>
  JSON.parse((await page.getByTestId('stored').textContent()) ?? '');

test.beforeEach(async ({ page }) => {
  await page.goto('/self-saving-form');
});

test('a field saves its own change when it is left, and nothing else', async ({ page }) => {
  await field(page, 'Notes').focus();
  // The cursor is in Notes but nothing has been typed, so the sync may still change the field.
  await tap(page, 'Sync');
  await expect(field(page, 'Notes')).toHaveValue('Gate 5');
  // Becomes MN, which the record already holds, so leaving the field saves nothing. Texas below is
  // a real change.
  await field(page, 'State').fill('minnesota');
  await field(page, 'Premiums').focus();
  await expect(field(page, 'State')).toHaveValue('MN');
  await saves(page, 'none');

  await field(page, 'State').fill('texas');
  await field(page, 'Notes').focus();
  await expect(field(page, 'State')).toHaveValue('TX');
  await saves(page, 'state');

  await field(page, 'State').fill('XX');
  await expect(page.getByText('Use a two-letter US state code, e.g. TX.')).toBeVisible();
  await field(page, 'Notes').fill('');
  // Leaving Notes saves that it was emptied, while the invalid XX is not saved and the record
  // keeps TX.
  await field(page, 'State').focus();
  await saves(page, 'state, notes');
  expect(await stored(page)).toEqual({ state: 'TX', premiumsCents: 96_000, words: [] });
});

test('what is still being typed is saved before an action reads it, wherever it is valid', async ({
  page,
}) => {
  await field(page, 'State').fill('XX');
  await field(page, 'Words').fill('ICU');
  await tap(page, 'Share');
  await saves(page, 'words, shared');
  // Half typed, yet readable as 960,000 cents. It is saved without being rewritten under the
  // cursor.
  await field(page, 'Premiums').fill('9600.');
  await tap(page, 'Share');
  await saves(page, 'words, shared, premiumsCents, shared');
  // The cursor is still there.
  await expect(field(page, 'Premiums')).toHaveValue('9600.');
  // Nothing is new since the last share, so only "shared" is added.
  await tap(page, 'Share');
  await saves(page, 'words, shared, premiumsCents, shared, shared');
  expect(await stored(page)).toMatchObject({ state: 'MN', premiumsCents: 960_000, words: ['ICU'] });
});

test('what is being typed is saved when the form goes, and when the app is put away', async ({
  page,
}) => {
  await field(page, 'Notes').fill('Gate 7');
  await page.evaluate(() => {
    // The browser's own property can't be assigned, so one on `document` itself covers it. The
    // page is not really hidden, so the event has to be sent by hand.
    Object.defineProperty(document, 'visibilityState', { value: 'hidden' });
    document.dispatchEvent(new Event('visibilitychange'));
  });
  await saves(page, 'notes');
  await field(page, 'Notes').fill('Gate 8');
  await field(page, 'Premiums').fill('250k');
  await tap(page, 'Close');
  await saves(page, 'notes, notes');
  // An amount that can't be read is not an empty one.
  expect(await stored(page)).toMatchObject({ notes: 'Gate 8', premiumsCents: 96_000 });
});

test('fields that belong together wait for each other, but not for ever', async ({ page }) => {
  await tap(page, 'Together');
  await field(page, 'Premiums').fill('-50');
  await field(page, 'Notes').fill('Gate 9');
  await expect(page.getByText('Enter an amount of 0 or more.')).toBeVisible();
  // Leaves Notes, which is valid but has to wait, as Premiums in the same group is not.
  await field(page, 'State').focus();
  await saves(page, 'none');
  // Closing ends the wait: Notes is saved alone, and the invalid amount is left out.
  await tap(page, 'Close');
  await saves(page, 'notes');
});
