import { expect, type Page } from '@playwright/test';
import { test } from '../browser-test';
import { physician } from '../physician';
import { serveApp } from './app-server';
import { storedState, storeState } from './stored-state';

/**
 * Leaves out buttons that are in the page but not shown, as a click needs exactly one match.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name }).filter({ visible: true });

test('a phone that the server has lost is put right by signing out and in', async ({
  context,
  page,
}) => {
  const account = { userId: 'user-0', token: 'lost', inboxAddress: 'old@in.velno.example' };
  const before = { ...physician('2026-03-10', 3), account };
  await storeState(context, before);
  const server = await serveApp(context);
  await page.goto('/share-links');
  const advice = page.getByText(/^Sign out in Settings, then continue without an account/);
  await expect(advice).toBeVisible();
  await page.goto('/settings');
  await expect(page.getByText(account.inboxAddress)).toBeVisible();
  // Nothing has been registered yet: the app advises the user but doesn't make a new account by
  // itself.
  expect(server.state.devices).toBe(0);

  await button(page, 'Sign out').click();
  await button(page, 'Continue without an account').click();
  const { inboxAddress } = server.state.me;
  await expect(page.getByRole('dialog').getByText(inboxAddress)).toBeVisible();
  await button(page, /^OK$/).click();
  await page.getByRole('tab', { name: 'Settings' }).click();
  await expect(page.getByText(inboxAddress)).toBeVisible();
  // Saving may lag behind the screen, so the stored state is read again until the new token is in
  // it.
  await expect
    .poll(async () => (await storedState(page)).account)
    .toMatchObject({ token: 'token-1' });
  const { receipts, shifts } = await storedState(page);
  expect(receipts).toHaveLength(before.receipts.length);
  expect(shifts).toHaveLength(before.shifts.length);
  await page.goto('/share-links');
  await expect(page.getByRole('heading', { name: 'No secure links' })).toBeVisible();
});
