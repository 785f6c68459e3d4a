/*
 * Drives the form at `/record-form` and checks how the user's edits and a sync from elsewhere come
 * together. Fields and buttons are found by their accessible names, and `stored` parses the record
 * that the page prints as JSON, so that a test can compare what the form shows with what was kept.
 * A fresh load before each test keeps edits from carrying over.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../browser-test';

const field = (page: Page, name: string) => page.getByRole('textbox', { name });
const press = (page: Page, name: string) => page.getByRole('button', { name }).click();
const stored = async (page: Page) =>
  JSON.parse((await page.getByTestId('stored').textContent()) ?? '');

test.beforeEach(async ({ page }) => {
  await page.goto('/record-form');
});

test('shows what a sync changed, and saves only what the user did', async ({ page }) => {
  await field(page, 'Notes').fill('Ask for Kim');
  await field(page, 'Rate').fill('170');
  // Both edits are still unsaved here. The sync may fill Title and Cap 2, which the user left
  // alone, but not Notes and Rate.
  await press(page, 'Sync');
  await expect(field(page, 'Title')).toHaveValue('Night shift');
  await expect(field(page, 'Cap 2')).toHaveValue('40.00');
  await expect(field(page, 'Notes')).toHaveValue('Ask for Kim');
  await expect(field(page, 'Rate')).toHaveValue('170');

  await press(page, 'Save');
  await expect(page.getByText('Saved: notes, rateCents')).toBeVisible();
  // `stored` reads the page once without retrying, so the wait for the "Saved" line has to come
  // first. Amounts are kept in cents: 170 becomes 17,000.
  expect(await stored(page)).toEqual({
    title: 'Night shift',
    notes: 'Ask for Kim',
    rateCents: 17_000,
    caps: [{ cents: 2_500 }, { cents: 4_000 }],
  });

  await press(page, 'Save');
  await expect(page.getByText('Saved: nothing')).toBeVisible();
});

test('knows whether there is anything to lose', async ({ page }) => {
  const says = (text: string) => expect(page.getByText(text, { exact: true })).toBeVisible();
  await press(page, 'Sync');
  await expect(field(page, 'Title')).toHaveValue('Night shift');
  await says('Has no changes');
  await field(page, 'Cap 2').fill('45');
  await says('Has changes');
  await press(page, 'Save');
  await says('Has no changes');
  // Once saved, 45 no longer counts as the user's change, so the sync may put 40.00 in its place.
  await press(page, 'Sync');
  await expect(field(page, 'Cap 2')).toHaveValue('40.00');
  await says('Has no changes');
});

test('keeps a list whose rows the user changed, and clears what was emptied', async ({ page }) => {
  await field(page, 'Cap 1').fill('22');
  await field(page, 'Notes').fill('');
  await press(page, 'Sync');
  await expect(field(page, 'Title')).toHaveValue('Night shift');
  await expect(field(page, 'Cap 1')).toHaveValue('22');
  await press(page, 'Save');
  await expect(page.getByText('Saved: notes, caps')).toBeVisible();
  // `toMatchObject` still compares the length of arrays, so the one cap shows that the sync's
  // second row was not mixed into the edited list.
  expect(await stored(page)).toMatchObject({ title: 'Night shift', caps: [{ cents: 2_200 }] });
  expect(await stored(page)).not.toHaveProperty('notes');
});
