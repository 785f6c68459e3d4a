import { expect, test, type Page } from '@playwright/test';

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
  await page.getByRole('tab', { name: /^Shifts/ }).click();
  await button(page, /^Nights @ Brindle Point/).first().waitFor();

  // The one that waits for review.
  await page.goto('/review');
  await button(page, /^Accept/).first().click();
  await expect(page.getByText('Locum ED – Tallowmere')).toBeHidden();

  await page.goto('/settings');
  await button(page, 'Sign out').click();
  await button(page, 'Remove').click();
  await button(page, 'Continue without an account').click();
  for (const tab of ['Shifts', 'Receipts']) {
    await page.getByRole('tab', { name: tab, exact: true }).click();
    await expect(page.getByText(/Brindle|Tallowmere|Larkfield|Pinecrest/)).toHaveCount(0);
  }

  await page.getByRole('tab', { name: 'Settings', exact: true }).click();
  await button(page, 'Sign out').click();
  await context.clock.setSystemTime(new Date('2026-03-20T16:00:00Z'));
  await startDemo(page);
  await page.getByRole('tab', { name: /^Shifts/ }).click();
  await expect(button(page, /^Nights @ Brindle Point.*Mar 22/).first()).toBeVisible();
});
