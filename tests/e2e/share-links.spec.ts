/*
 * These tests follow a share link from the accountant package to its reader and to its end. The
 * browser makes the link, while the test process plays the accountant: it fetches the envelope
 * from the test server, decrypts it with the key from the link and compares the result with the
 * downloaded archive. What the page shares or copies is caught in a list on `window`. The later
 * tests cover copying instead of sharing, and routes that fail.
 */
import { readFile } from 'node:fs/promises';
import { expect, type Page } from '@playwright/test';
import { strFromU8, unzipSync } from 'fflate';
import type { ShareCrypto } from '@/domain/share-links/envelope';
import { parseShareUrl } from '@/domain/share-links/share-url';
import { decodeSharePackage, openShare, ShareGetResponseSchema } from '@/server-rules/share-viewer';
import { test } from '../browser-test';
import { physician } from '../physician';
import { SERVER_URL } from '../server-routes';
import type { createStandInServer } from '../stand-in-server';
import { serveApp } from './app-server';
import { storeState } from './stored-state';

const TODAY = '2026-03-10';
/**
 * The link is opened in the test process, so this wraps the global `crypto` of Node, not that of
 * the page.
 */
const webCrypto: ShareCrypto = {
  randomBytes: (count) => crypto.getRandomValues(new Uint8Array(count)),
  subtle: crypto.subtle as ShareCrypto['subtle'],
};
const FIREFOX = 'Mozilla/5.0 (X11; Linux x86_64; rv:140.0) Gecko/20100101 Firefox/140.0';

const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name }).filter({ visible: true });

/** A browser that shares texts, or one that only copies them. */
async function openPackage(page: Page, sharing: 'shares' | 'copies') {
  await storeState(page.context(), physician(TODAY, 3));
  const server = await serveApp(page.context());
  // The script runs in the page and can't see the variables of the test, so `sharing` is handed
  // over as an argument. It has to be added before `goto` to be there when the app first looks at
  // `navigator`.
  await page.addInitScript((how) => {
    const sent: string[] = [];
    const send = async (text: string) => void sent.push(text);
    // Leaving `share` undefined is how the page learns that it can only copy. Both ways end in the
    // same list, so the tests read the links alike.
    const share = how === 'shares' ? ({ text }: ShareData) => send(text ?? '') : undefined;
    // `navigator` defines these on its prototype, without a plain writable value, so they are
    // redefined on the object itself.
    Object.defineProperty(navigator, 'share', { value: share });
    Object.defineProperty(navigator, 'clipboard', { value: { writeText: send } });
    Object.assign(window, { sent });
  }, sharing);
  await page.goto('/accountant-package');
  await page.getByRole('tab', { name: '2026' }).click();
  return server;
}

/**
 * The list belongs to the loaded document: after another `goto` it starts empty again.
 */
const sentLinks = (page: Page) =>
  page.evaluate(() => (window as unknown as { sent: string[] }).sent);

/** What the web page does that opens a link. */
async function read(server: ReturnType<typeof createStandInServer>, url: string) {
  const link = parseShareUrl(url);
  if (!link.ok) throw new Error(link.error);
  const { token, key } = link.value;
  const headers = { 'user-agent': FIREFOX };
  // Only the token goes to the server. The key is used further down, to open the envelope in this
  // process.
  const reply = await server.fetch(`${SERVER_URL}/v1/share/${token}`, { headers });
  // A refusal is returned as its status, so that a test can expect 404. A failure in any other
  // step throws.
  if (!reply.ok) return reply.status;
  const { envelope } = ShareGetResponseSchema.parse(await reply.json());
  const opened = await openShare(webCrypto, { key, envelope, now: new Date() });
  if (!opened.ok) throw new Error(opened.error);
  const decoded = decodeSharePackage(opened.value);
  if (!decoded.ok) throw new Error(decoded.error);
  return decoded.value;
}

test('the accountant opens a link to the figures of the archive, until it is revoked', async ({
  page,
}) => {
  const server = await openPackage(page, 'shares');
  // The wait begins before the click, so that a quick download isn't missed.
  const downloading = page.waitForEvent('download');
  await button(page, 'Zip').click();
  const archive = unzipSync(await readFile(await (await downloading).path()));

  await page.getByRole('tab', { name: '7 days' }).click();
  await button(page, 'Share a secure link').click();
  const ready = page.getByRole('dialog');
  await expect(ready.getByText('Secure link ready')).toBeVisible();
  await expect(ready.getByText(/The PDF couldn't be made/)).toBeVisible();
  await button(page, 'Done').click();

  const [url] = await sentLinks(page);
  const shared = await read(server, url!);
  if (typeof shared === 'number') throw new Error('The link doesn’t open');
  expect(shared.title).toBe('2026 accountant package');
  const tables = Object.entries(archive).filter(([path]) => path.endsWith('.csv'));
  expect(tables.length).toBeGreaterThan(5);
  // The order of the files counts too, and a byte order mark is left out of the comparison. A
  // shared file without text would give `false` here and fail, so the link holds the tables and
  // nothing else.
  expect(shared.files.map((file) => [file.path, 'text' in file && file.text])).toEqual(
    tables.map(([path, bytes]) => [path, strFromU8(bytes).replace('\uFEFF', '')]),
  );
  const [stored] = server.state.shares.values();
  // The full list of keys shows that the server holds no title or file name in the clear beside
  // the ciphertext. Sorting makes their order irrelevant.
  expect(Object.keys(stored!.envelope).sort()).toEqual([
    'ciphertext',
    'createdAt',
    'expiresAt',
    'iv',
    'version',
  ]);
  // The key is what follows "#k=": a link ending in "abc#k=xyz" gives "xyz". It may appear neither
  // in the stored share nor in the calls the server has recorded.
  expect(JSON.stringify([stored, server.calls])).not.toContain(url!.split('#k=')[1]);

  await button(page, /^Manage/).click();
  // The one opening is the call of `read` above, and "Firefox" comes from the user agent it sent.
  await button(page, /^Shared .*Expires .*Opened 1 time/).click();
  await expect(page.getByText('Firefox')).toBeVisible();
  await expect(page.getByRole('heading', { name: /^Shared \w+ \d+, \d+, \d+:\d\d/ })).toBeVisible();
  await button(page, 'Revoke link').click();
  await expect(
    page.getByRole('dialog').getByText(/^Shared \w+\s\d+,\s\d+, \d+:\d\d.*It stops/),
  ).toBeVisible();
  // "Revoke" also matches the "Revoke link" button behind the dialog, so the last match is taken.
  await button(page, 'Revoke').last().click();
  await expect(page.getByText('Link revoked').first()).toBeVisible();
  await expect(page.getByRole('heading', { name: 'No secure links' })).toBeVisible();
  expect(await read(server, url!)).toBe(404);
});

test('where texts can’t be shared, the link is copied', async ({ page }) => {
  await openPackage(page, 'copies');
  await button(page, 'Share a secure link').click();
  await expect(page.getByText('Link copied').first()).toBeVisible();
  await button(page, 'Share again').click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect.poll(() => sentLinks(page)).toHaveLength(2);
  const [first, second] = await sentLinks(page);
  // Sharing again must hand out the existing link, not make a second one.
  expect(second).toBe(first);
});

test('a link that can’t be made or managed says why', async ({ page }) => {
  const server = await openPackage(page, 'shares');
  server.breakRoute('POST /v1/share', { status: 409, body: { error: 'share_limit_reached' } });
  await button(page, 'Share a secure link').click();
  await expect(page.getByText(/You have the most active links allowed/)).toBeVisible();
  await button(page, 'OK').click();
  // The first break is still in force, but it concerns only the making of links. `mendRoutes` then
  // lets the list load, and it is empty because no link was ever made.
  server.breakRoute('GET /v1/share', 'drops');
  await button(page, /^Manage/).click();
  await expect(page.getByText("Couldn't load your links")).toBeVisible();
  server.mendRoutes();
  await button(page, 'Try again').click();
  await expect(page.getByRole('heading', { name: 'No secure links' })).toBeVisible();

  await page.goto('/share-link/short');
  await expect(page.getByText('Link not found')).toBeVisible();
});
