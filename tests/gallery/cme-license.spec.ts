/*
 * Opens the rule details of two states and follows the one source link to a page that is answered
 * locally.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';

test('a rule leads to its source once somebody has opened that, and a state may have none', async ({
  context,
  page,
}) => {
  // The route is set on the context, because the link opens a new page that a route on this page
  // would not cover.
  await context.route('https://board.example/**', (route) => route.fulfill({ body: 'The rules' }));
  await page.goto('/cme-license');
  await expect(page.getByText('Unverified')).toHaveCount(0);
  await expect(page.getByText('No rule yet')).toBeVisible();

  const details = page.getByRole('button', { name: 'Rule details' });
  await details.last().click();
  await expect(page.getByText(/^Counting the last 2 years/)).toBeVisible();
  await expect(page.getByRole('link')).toHaveCount(0);
  await details.first().click();
  // Listening starts before the click, or the new page could open unnoticed.
  const opening = context.waitForEvent('page');
  await page.getByRole('link', { name: /^Source: Alaska .* opens the official source$/ }).click();
  await expect((await opening).getByText('The rules')).toBeVisible();
});
