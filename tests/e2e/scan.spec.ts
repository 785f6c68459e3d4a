/*
 * Photographs receipts in a browser and follows them from a draft to a saved receipt, whether they
 * are read at once, later or not at all. Each test stores records without drafts and calls
 * serveApp before it opens a page. A draft with pendingOcr set is a photo still to be read, and it
 * has to outlast a closed page or a lost connection. Once its receipt is saved, the draft is gone.
 */
import { expect } from '@playwright/test';
import { userFields } from '@/domain/receipts/reading/field-review';
import type { StoredDraft } from '@/domain/records/draft';
import type { Receipt } from '@/domain/records/receipt';
import { test } from '../browser-test';
import { physician } from '../physician';
import { serveApp } from './app-server';
import { photographWith } from './paper';
import { andSave } from './stored-files';
import { storedState, storeState } from './stored-state';

const TODAY = '2026-03-10';
/**
 * Each line has a left and a right part. 41.02 and 3.25 add up to 44.27, and it is this total that
 * the form has to show, not one of the other amounts.
 */
const RECEIPT = [
  ['SHELL OIL 57432', ''],
  ['8 Southwest Avenue, Duluth MN', ''],
  ['03-09-2026', '14:05'],
  ['Fuel total', '41.02'],
  ['Snacks', '3.25'],
  ['Total', '44.27'],
  ['VISA ****4242', '44.27'],
] as const;

/**
 * state comes last, so a test can override any field. As there are no drafts at first, the one
 * found later is the photo just taken.
 */
const start = (state: object = {}) => ({ ...physician(TODAY), drafts: [], ...state });

test.beforeEach(async ({ context }) => {
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
});

test('a photographed receipt is filed in three taps, and seen by no server', async ({
  context,
  page,
}) => {
  // Triples the time limit, since a single wait for a reading may take 40 seconds.
  test.slow();
  // Filled from the whole context before a page is opened, so the requests of the first load count
  // too.
  const hosts = new Set<string>();
  context.on('request', (request) => {
    const { hostname } = new URL(request.url());
    // Pictures that the app itself holds have none.
    if (hostname) hosts.add(hostname);
  });
  await storeState(context, start());
  const server = await serveApp(context);
  await page.goto('/');

  await photographWith(page, 'Scan', RECEIPT);
  await expect(page.getByLabel('Reading receipt')).toBeVisible();
  await expect(page.getByRole('textbox', { name: 'Merchant' })).toHaveValue('Shell', {
    timeout: 40_000,
  });
  await expect(page.getByRole('textbox', { name: 'Amount' })).toHaveValue('44.27');
  await expect(page.getByText('Confirm 1 highlighted field to save.')).toBeVisible();
  // The amount was read but is held back until the user confirms it.
  await page.getByRole('button', { name: 'Confirm Amount' }).click();
  await andSave(page, () => page.getByRole('button', { name: 'Save receipt' }).click());

  const { receipts, drafts } = await storedState(page);
  // The new receipt comes first in the list. Its $44.27 is stored as 4427 cents, and 03-09-2026 is
  // taken for March 9.
  expect((receipts as Receipt[])[0]).toMatchObject({
    merchant: 'Shell',
    amountCents: 4427,
    date: '2026-03-09',
    category: 'fuel',
    source: 'camera',
    imageUri: expect.stringMatching(/^file:.*\.jpg$/),
  });
  expect(drafts).toEqual([]);
  await expect(page.getByRole('heading', { name: '$44.27' })).toBeVisible();
  await expect(page.getByRole('img', { name: 'Receipt photo' })).toBeVisible();
  await page.getByRole('button', { name: 'Re-read receipt' }).click();
  await expect(page.getByText('The new read matches what’s saved.')).toBeVisible({
    timeout: 40_000,
  });
  // The recogniser comes with the app, and the app's own server saw no photo.
  expect(server.calls).not.toContain('POST /v1/ocr');
  // The list has to be equal, so one more host would fail the test. Sorting makes the order of the
  // requests irrelevant.
  expect([...hosts].sort()).toEqual(['api.velno.example', 'localhost']);
});

test('a photo that only the server can read waits for it, also over a restart', async ({
  context,
  page,
}) => {
  test.slow();
  await storeState(context, start({ aiConsent: true }));
  const server = await serveApp(context);
  server.breakRoute('POST /v1/ocr', 'drops');
  await page.goto('/drafts');
  // Without lines the photo has no text to find on the device, so the reading is left to the
  // server.
  await andSave(page, () => photographWith(page, 'Scan a receipt', []));
  await expect(page.getByText('Receipt photo')).toBeVisible({ timeout: 40_000 });
  await expect
    .poll(async () => (await storedState(page)).drafts as StoredDraft[])
    .toMatchObject([{ pendingOcr: true }]);
  // This ends the app, while the context keeps its store and its clock for the next page.
  await page.close();

  const later = await context.newPage();
  await later.goto('/drafts');
  await later.getByRole('button', { name: /^Receipt photo/ }).click();
  await expect(later.getByText(/^This photo is read automatically/)).toBeVisible();
  // One call came from the page that was closed, and one comes from this page.
  await expect.poll(() => server.calls.filter((call) => call === 'POST /v1/ocr').length).toBe(2);
  // The reading is set before the route works again, so the first call that gets through finds it.
  server.state.reading = { text: 'SHELL\nTOTAL 44.27', fields: userFields() };
  server.mendRoutes();
  // The form that waits for it fills in.
  await later.clock.fastForward('01:00');
  await expect(later.getByRole('textbox', { name: 'Merchant' })).toHaveValue('Shell', {
    timeout: 40_000,
  });
  await expect(later.getByRole('textbox', { name: 'Amount' })).toHaveValue('44.27');
});

test('a photo is read although the app ended meanwhile', async ({ context, page }) => {
  test.slow();
  await storeState(context, start());
  await serveApp(context);
  await page.goto('/drafts');
  await photographWith(page, 'Scan a receipt', RECEIPT);
  const { poll } = expect;
  // The page is left only once the draft is stored; before that, the photo might be lost with it.
  await poll(async () => (await storedState(page)).drafts).toMatchObject([{ pendingOcr: true }]);
  // Loading the page cuts the reading short. The app has to find the waiting draft and read it
  // without a tap.
  await page.goto('/drafts');
  await expect(page.getByRole('button', { name: /^Shell/ })).toBeVisible({ timeout: 40_000 });
});

test('a photo waits for the network where the browser has yet to load what reads it', async ({
  context,
  page,
}) => {
  test.slow();
  await storeState(context, start());
  await serveApp(context);
  await page.goto('/drafts');
  // The connection ends only now, when the page itself has loaded, but not yet what does the
  // reading.
  await photographWith(page, 'Scan a receipt', RECEIPT, () => context.setOffline(true));
  await expect(page.getByText('Waiting for connection · reads automatically')).toBeVisible();
  // No tap follows, so the return of the network has to start the reading.
  await context.setOffline(false);
  await expect(page.getByRole('button', { name: /^Shell/ })).toBeVisible({ timeout: 40_000 });
});

test('a photo waits as well where the network never answers', async ({ context, page }) => {
  await storeState(context, start());
  await serveApp(context);
  // A handler that does nothing leaves the request open: it is neither answered nor refused.
  await page.route('**/text-recognition/**', () => {});
  await page.goto('/drafts');
  const loading = page.waitForRequest('**/text-recognition/**');
  await photographWith(page, 'Scan a receipt', RECEIPT);
  // The clock moves on only once the request is out, so that the 25 seconds count as waiting for
  // it.
  await loading;
  await page.clock.fastForward(25_000);
  await expect(page.getByText('Waiting for connection · reads automatically')).toBeVisible({
    timeout: 15_000,
  });
});

test('a photo that nobody can read is kept until a receipt has it', async ({ context, page }) => {
  test.slow();
  await storeState(context, start());
  await serveApp(context);
  await page.goto('/drafts');
  // The app may end while it reads.
  await photographWith(page, 'Scan a receipt', []);
  await expect.poll(async () => (await storedState(page)).drafts).toHaveLength(1);
  // Starts the app anew, so the draft that is opened next comes from the store.
  await page.goto('/drafts');
  const kept = page.getByRole('button', { name: /^Unknown merchant/ });
  await kept.click();
  await expect(page.getByLabel('Receipt photo')).toBeVisible();
  await expect(page.getByText('Add merchant, amount and date to save.')).toBeVisible();
  const discard = page.getByRole('button', { name: 'Discard draft' });
  await discard.click();
  // Undo has to bring back the photo as well as the entry in the list.
  await page.getByRole('button', { name: 'Undo' }).click();
  await kept.click();
  await expect(page.getByLabel('Receipt photo')).toBeVisible();
  // Now the draft is gone for good. A second one with the same name would make the locator
  // ambiguous when it is used again below.
  await discard.click();

  await photographWith(page, 'Scan a receipt', []);
  await expect(page.getByText(/Your photo is saved/)).toBeVisible({ timeout: 40_000 });
  await page.getByRole('button', { name: 'Enter manually' }).click();
  await expect(page.getByLabel('Receipt photo')).toBeVisible();
  // While the form is left, its photo stands in the list as a draft; going forward opens the form
  // again.
  await page.goBack();
  await expect(kept).toBeVisible();
  await page.goForward();
  await page.getByRole('textbox', { name: 'Amount' }).fill('12.50');
  await page.getByRole('textbox', { name: 'Merchant' }).fill('Corner Deli');
  await andSave(page, () => page.getByRole('button', { name: 'Save receipt' }).click());
  const { receipts, drafts } = await storedState(page);
  // The fields were typed in, so the source is manual although there was a photo.
  expect((receipts as Receipt[])[0]).toMatchObject({ merchant: 'Corner Deli', source: 'manual' });
  expect(drafts).toEqual([]);
});
