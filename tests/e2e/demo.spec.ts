/*
 * Signs in with the demo's email and password, works with the sample data, signs out and checks
 * that no sample hospital is left on the tabs for shifts and receipts. A second start ten days
 * later shows that the sample's dates move with the clock.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../browser-test';
import { andSave } from './stored-files';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

async function startDemo(page: Page): Promise<void> {
  await page.getByLabel('Email').fill('review@velno.example');
  await page.getByLabel('Password').fill('Open up');
  await button(page, 'Sign in').click();
}

test('who reviews the app finds it filled, and leaves it without a trace', async ({
  context,
  page,
}) => {
  await context.clock.install({ time: new Date('2026-03-10T16:00:00Z') });
  await page.goto('/');
  await startDemo(page);
  await expect(page.getByText('Brindle Point Hospital · 3 nights')).toBeVisible();
  await button(page, '1 possible shift').click();
  await andSave(page, () => button(page, 'Accept (1)').click());

  await page.goto('/offers');
  await button(page, 'Accept offer, Marshgate Community Hospital').click();
  // The helper matches parts of names, so "Accept" would also find "Accept offer, Marshgate
  // Community Hospital". This press needs the exact name.
  await andSave(page, () => page.getByRole('button', { name: 'Accept', exact: true }).click());
  await expect(page).toHaveURL(/\/assignment\//);
  await page.goto('/settings');
  await button(page, 'Sign out').click();
  await page.getByRole('button', { name: 'Remove', exact: true }).click();
  await button(page, 'Continue without an account').click();
  for (const tab of ['Shifts', 'Receipts']) {
    await page.getByRole('tab', { name: tab, exact: true }).click();
    await expect(page.getByText(/Brindle|Tallowmere|Larkfield|Pinecrest|Marshgate/)).toHaveCount(0);
  }

  await page.getByRole('tab', { name: 'Settings', exact: true }).click();
  await button(page, 'Sign out').click();
  // From March 10 the clock jumps to March 20, and the refilled app shows a date two days ahead of
  // that, Sunday, March 22.
  await context.clock.setSystemTime(new Date('2026-03-20T16:00:00Z'));
  await startDemo(page);
  await expect(page.getByText('Sun, Mar 22')).toBeVisible();
});
