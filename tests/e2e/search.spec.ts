/*
 * These tests drive the record search of the app in a browser. Before each one, a fixed set of
 * records plus one known receipt is stored, the clock is set and the search opened, so the tests
 * start with an empty query. The first test follows that receipt from query to detail page and
 * back, then through the recent list, while the second checks how results are grouped and how
 * actions are offered.
 */
import { expect, type Page } from '@playwright/test';
import type { Receipt } from '@/domain/records/receipt';
import { test } from '../browser-test';
import { physician } from '../physician';
import { storeState } from './stored-state';

const TODAY = '2026-03-10';

const field = (page: Page) => page.getByRole('searchbox', { name: 'Search your records' });
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

test.beforeEach(async ({ context, page }) => {
  const state = physician(TODAY, 24);
  // Built from an existing receipt, so the fields not overridden here keep their stored shape.
  // 5_612 cents is what the row later shows as $56.12.
  const lunch: Receipt = {
    ...state.receipts[0]!,
    id: 'lunch',
    merchant: 'McDonald’s',
    amountCents: 5_612,
    date: '2024-09-27',
    category: 'meals',
  };
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  // The data has to be stored before the page is opened, as the app reads it when it starts.
  await storeState(context, { ...state, receipts: [lunch, ...state.receipts] });
  await page.goto('/');
  await button(page, 'Search').click();
});

test('a receipt is found by its merchant, its amount and its date', async ({ page }) => {
  await expect(field(page)).toBeFocused();
  await expect(page.getByText('Search everything')).toBeVisible();
  const lunch = button(page, 'McDonald’s, Sep 27, 2024 · Meals, $56.12');
  // The order counts: the last query, 9/27/24, is still in the field when the receipt is opened,
  // and it is the one that the recent list must offer again below.
  for (const query of ['mcdonalds', '$56', '9/27/24']) {
    await field(page).fill(query);
    await expect(lunch).toBeVisible();
  }
  await lunch.click();
  await expect(page.getByRole('heading', { name: 'McDonald’s' })).toBeVisible();
  await page.goBack();

  await button(page, 'Clear Search your records').click();
  // Given a list, `toHaveText` wants exactly as many buttons as patterns, in that order: the
  // opened receipt, then the last query. A row for "mcdonalds" or "$56" would fail it.
  await expect(button(page, /^(McDonald’s|Search again)/)).toHaveText([/McDonald’s/, /24/]);
  await button(page, 'Search again for 9/27/24').click();
  await expect(lunch).toBeVisible();

  await field(page).clear();
  await button(page, 'Clear: Recent').click();
  await expect(page.getByText('Search everything')).toBeVisible();
});

test('results stand by kind, and a query can name an action', async ({ page }) => {
  await field(page).fill('lakeshore');
  await expect(page.getByText(/^\d+ results$/)).toBeVisible();
  await expect(
    page.getByText(/^Top 5 of \d+\. Add a word to narrow them\.$/).first(),
  ).toBeVisible();
  // Many shifts have one title: the day tells them apart.
  await expect(button(page, /^ED day shift, Lakeshore General, \w+ \d+, 20\d\d$/)).toHaveCount(5);
  await button(page, /^Invoice INV-/)
    .first()
    .click();
  await expect(page.getByRole('heading', { name: 'Invoice', exact: true })).toBeVisible();
  await page.goBack();

  await field(page).fill('scan');
  // "scan" finds no record but does name an action, so the page says "No results" beside the
  // action. "No matches" is kept for a query such as "nowhere", which finds neither.
  await expect(page.getByText('No results')).toBeVisible();
  await expect(page.getByText('No matches')).toBeHidden();
  await expect(button(page, 'Scan receipt, action')).toBeVisible();
  await field(page).fill('nowhere');
  await expect(page.getByText('No matches')).toBeVisible();
  await field(page).fill('open reports');
  await button(page, 'Open reports, action').click();
  await expect(page.getByRole('tab', { name: 'Reports' })).toHaveAttribute('aria-selected', 'true');
});
