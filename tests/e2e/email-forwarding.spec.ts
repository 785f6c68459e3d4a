/*
 * Adds a forwarding address in Settings and follows it from pending to confirmed. The served app's
 * state stands in for the owner's click on the emailed link, and the app has to pick the change up
 * by itself.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';
import { physician } from '../physician';
import { serveApp } from './app-server';
import { storeState } from './stored-state';

test('an address to forward from counts once its owner has confirmed it', async ({
  context,
  page,
}) => {
  const button = (name: string | RegExp) => page.getByRole('button', { name });
  const { session, onboarded } = physician('2026-03-10', 1);
  const email = 'aña@clinic.example';
  // Only the session and the onboarding are stored, so the receipts page starts without any
  // records. The ñ in the session's email is what keeps that address from being offered.
  await storeState(context, { session: { ...session, email }, onboarded });
  const server = await serveApp(context);
  await page.goto('/receipts');
  await button('Add receipt').last().click();
  await button(/Forward an email/).click();
  await expect(page.getByText(server.state.me.inboxAddress)).toBeVisible();

  await button('Set up in Settings').click();
  const from = page.getByRole('textbox', { name: /^Forward from/ });
  // The server's lists hold plain letters alone.
  await expect(button(`Add ${email}`)).toBeHidden();
  await from.fill('ana@clinic.example');
  await from.press('Enter');
  const pending = button(/ana@clinic.example.*Pending/i);
  await pending.click();
  await button('Resend confirmation').click();
  await expect(page.getByText('We emailed a new link to ana@clinic.example')).toBeVisible();
  await button('OK').click();

  // Emptying the pending list confirms the address on the server. Leaving Settings and coming
  // back, without a reload, has to be enough to show it.
  server.state.me = { ...server.state.me, pendingForwardingAddresses: [] };
  await page.getByRole('tab', { name: 'Today' }).click();
  await page.getByRole('tab', { name: 'Settings' }).click();
  await expect(button('Remove ana@clinic.example')).toBeVisible();
  await expect(pending).toHaveCount(0);
});
