/*
 * Drives the pickers page through its category, currency and checkbox groups. Each test works by
 * accessible names, then checks the JSON that the page prints for its values. Opening the page
 * afresh before each test brings back the starting values the expectations rely on.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../browser-test';

/**
 * Reads the text once, without the retrying of locator assertions. An empty element makes
 * `JSON.parse` throw, which fails the test.
 */
const values = async (page: Page) =>
  JSON.parse((await page.getByTestId('values').textContent()) ?? '');

test.beforeEach(async ({ page }) => {
  await page.goto('/pickers');
});

test('offers a few categories, with the chosen one, and the rest behind More', async ({ page }) => {
  const group = page.getByRole('radiogroup', { name: 'Category' });
  await expect(group.getByRole('radio')).toContainText(['Meals', 'Lodging', 'Airfare', 'Fuel']);
  await group.getByRole('button', { name: 'Show 6 more categories' }).click();
  await group.getByRole('radio', { name: 'Parking' }).click();
  await group.getByRole('button', { name: 'Show fewer categories' }).click();
  // Parking was behind More before, but as the chosen category it has to stay in view once the
  // list is folded.
  await expect(group.getByRole('radio')).toContainText([
    'Meals',
    'Lodging',
    'Airfare',
    'Fuel',
    'Parking',
  ]);
  expect((await values(page)).category).toBe('parking');
});

test('finds any currency, and says so only when there is none', async ({ page }) => {
  await expect(page.getByText('“EURO” is not a currency code. Pick one to save.')).toBeVisible();
  await page.getByRole('button', { name: 'Search other currencies' }).click();
  const search = page.getByRole('textbox', { name: 'Currency code' });
  await expect(search).toBeFocused();
  await search.fill('usd');
  await expect(page.getByText(/^No currency code matches/)).toHaveCount(0);
  // The trailing space is deliberate input: the message has to quote the trimmed "xqx".
  await search.fill('xqx ');
  await expect(page.getByText('No currency code matches “xqx”.')).toBeVisible();
  await search.fill('chf');
  await page.getByRole('radio', { name: 'CHF' }).click();
  // Picking a code has to close the search and clear the complaint about "EURO".
  await expect(search).toHaveCount(0);
  await expect(page.getByText(/is not a currency code/)).toHaveCount(0);
  expect((await values(page)).currency).toBe('CHF');
});

test('keeps lists in the order of the options, or of the picks', async ({ page }) => {
  // Clicked while 24h is already chosen, yet expected before it: this list follows the options.
  await page.getByRole('checkbox', { name: '8h' }).click();
  // Settings have several groups of the same categories, which only their names tell apart.
  const paidBack = page.getByRole('group', { name: 'Paid back to you' });
  await paidBack.getByRole('checkbox', { name: 'Parking' }).click();
  await paidBack.getByRole('checkbox', { name: 'Meals' }).click();
  // Lodging is missing from the expected list, so this click has to take off a starting pick.
  // Parking stays ahead of Meals because it was picked first.
  await paidBack.getByRole('checkbox', { name: 'Lodging' }).click();
  expect(await values(page)).toMatchObject({
    lengths: ['8h', '24h'],
    paidBack: ['parking', 'meals'],
  });
});
