/*
 * Puts the app on a network that answers requests with a page of its own under status 200, so that
 * the status alone can't tell success. While it lasts, one test revokes a link, withdraws the
 * shared profile and scans a receipt, and checks that the app claims none of it as done and that
 * the server still holds its data. Two things are taken over and later given back apart from each
 * other: the server's routes and the files for text recognition. After that, the profile and the
 * receipt are caught up on by the app, and the link by the user.
 */
import { expect, type BrowserContext, type Page } from '@playwright/test';
import { DEFAULT_AVAILABILITY_PROFILE } from '@/domain/records/availability-profile';
import type { StoredDraft } from '@/domain/records/draft';
import { SHARE_TOKEN_BYTES, shareTokenFrom } from '@/server-rules/share-viewer';
import { test } from '../browser-test';
import { physician } from '../physician';
import { ANY_ROUTE, pageWith } from '../stand-in-server';
import { serveApp } from './app-server';
import { comeBackAfter } from './come-back';
import { photographWith } from './paper';
import { storedState, storeState } from './stored-state';

const TODAY = '2026-03-10';
const RECEIPT = [
  ['SHELL OIL 57432', ''],
  ['03-09-2026', '14:05'],
  ['Total', '44.27'],
] as const;

const ENVELOPE = {
  version: 1,
  iv: '',
  ciphertext: 'AAAA',
  createdAt: `${TODAY}T15:00:00.000Z`,
  expiresAt: '2099-03-10T15:00:00.000Z',
} as const;

const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name }).filter({ visible: true });
const said = (page: Page) => page.getByText(/^This network answered in place of the server/);

/** Also the files that the app would load from its own site come as the page of the network. */
async function joinGuestWifi(context: BrowserContext) {
  const { page: body = '' } = pageWith(200);
  const files = '**/text-recognition/**';
  await context.route(files, (route) => route.fulfill({ contentType: 'text/html', body }));
  return () => context.unroute(files);
}

// The text recogniser starts as a program of its own, which gets the page of the network instead.
test.use({ expectedError: /^SyntaxError: Unexpected token '<'/ });

test('on a network that answers everything with its own page, nothing is reported as done', async ({
  context,
  page,
}) => {
  // Triples the time allowed, as two of the waits below may take 40 seconds each.
  test.slow();
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  const availabilityProfile = {
    ...DEFAULT_AVAILABILITY_PROFILE,
    visibility: 'anonymous',
    publishedAt: `${TODAY}T15:00:00.000Z`,
    editedAt: `${TODAY}T15:00:00.000Z`,
    unreviewed: [],
  };
  await storeState(context, { ...physician(TODAY, 3), availabilityProfile, drafts: [] });
  const server = await serveApp(context);
  const token = shareTokenFrom(new Uint8Array(SHARE_TOKEN_BYTES));
  server.state.shares.set(token, { envelope: ENVELOPE, accesses: [] });
  await page.goto('/share-links');
  // The server must hold the profile before the network turns false, or finding it there later
  // would prove nothing.
  await expect.poll(() => server.state.publicProfile).not.toBeNull();
  await button(page, /^Shared /).click();
  await expect(button(page, 'Revoke link')).toBeVisible();
  const signInToWifi = await joinGuestWifi(context);
  server.breakRoute(ANY_ROUTE, pageWith(200));
  await button(page, 'Revoke link').click();
  await button(page, 'Revoke').last().click();
  await expect(said(page)).toBeVisible();
  await button(page, /^OK$/).click();
  await expect(button(page, 'Revoke link')).toBeVisible();

  await page.goto('/get-offers');
  const sharing = page.getByRole('switch', { name: /Visible to recruiters/ });
  await sharing.click();
  await expect(said(page)).toBeVisible();
  await button(page, /^OK$/).click();
  await expect(page.getByText('Off · removing your summary from our server…')).toBeVisible();
  const profileSaved = async () => (await storedState(page)).availabilityProfile;
  // The wish is stored at once as 'off', and deletePending notes that the server has yet to hear
  // of it. That note has to outlast the page loads that follow.
  await expect.poll(profileSaved).toMatchObject({ visibility: 'off', deletePending: true });

  await page.goto('/drafts');
  await photographWith(page, 'Scan a receipt', RECEIPT);
  await expect(page.getByText('Waiting for connection · reads automatically')).toBeVisible({
    timeout: 40_000,
  });
  // Read straight from the server's state, past the network: neither the profile nor the link has
  // gone.
  expect(server.state).toMatchObject({ publicProfile: expect.anything() });
  expect(server.state.shares.size).toBe(1);

  await signInToWifi();
  server.mendRoutes();
  await comeBackAfter(page, 1);
  await expect.poll(() => server.state.publicProfile, { timeout: 20_000 }).toBeNull();
  // The waiting receipt is read without another click: its total of 44.27 becomes 4427 cents, and
  // pendingOcr is cleared.
  await expect
    .poll(async () => (await storedState(page)).drafts as StoredDraft[], { timeout: 40_000 })
    .toMatchObject([{ pendingOcr: false, fields: { amountCents: { value: 4427 } } }]);

  await page.goto('/share-links');
  await button(page, /^Shared /).click();
  // Unlike the removal of the profile, the failed revoking was not kept for later, so the user
  // asks for it again.
  await button(page, 'Revoke link').click();
  await button(page, 'Revoke').last().click();
  await expect(page.getByText('Link revoked').first()).toBeVisible();
  expect(server.state.shares.size).toBe(0);
});
