/*
 * Follows a credential card from its photo to a stored, encrypted record, and on to reminders, the
 * exported packet and the gaps of an assignment. `photographWith` supplies a photo with given
 * lines of text, which the app reads to fill in fields that the user must confirm. The later tests
 * hold back the reading or the storing of the photo, to see when saving is blocked, and release it
 * by hand. Each hold must be set before the page is opened.
 */
import { readFile } from 'node:fs/promises';
import { expect, type Page } from '@playwright/test';
import { unzipSync } from 'fflate';
import type { Credential } from '@/domain/records/credential';
import { test } from '../browser-test';
import { physician } from '../physician';
import { serveApp } from './app-server';
import { photographWith } from './paper';
import { andSave } from './stored-files';
import { storedState, storeState } from './stored-state';

const TODAY = '2026-03-10';
const LICENSE = [
  ['MINNESOTA BOARD OF MEDICAL PRACTICE', ''],
  ['Physician and Surgeon', ''],
  ['License No. 58211', ''],
  ['Issued:', '04/10/2025'],
  ['Expires:', '04/09/2026'],
] as const;

/**
 * A covered screen stays in the document, so only visible buttons count. `exact` has no effect on
 * a pattern.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true });
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true });

/**
 * `credentials` comes after the physician's own data and replaces any found there. Consent to AI
 * is given, so the test that expects no call to the server can't pass merely for lack of it.
 */
async function open(page: Page, path: string, credentials: object[]): Promise<void> {
  await page.context().clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  const state = { ...physician(TODAY), drafts: [], credentials, aiConsent: true };
  await storeState(page.context(), state);
  await page.goto(path);
}

test('a photographed license is confirmed, watched over and packed', async ({ page }) => {
  // Triples the time limit, because reading text from a photo is slow. The waits of 40 seconds
  // below need that room.
  test.slow();
  await open(page, '/credentials', []);
  await expect(page.getByText('No credentials yet')).toBeVisible();
  await button(page, 'Add credential').click();
  await expect(page.getByText('Choose the state this credential covers.')).toBeVisible();

  await photographWith(page, 'Scan card', LICENSE);
  await expect(page.getByText('Filled from the photo. Check each highlighted field.')).toBeVisible({
    timeout: 40_000,
  });
  await expect(field(page, 'Number')).toHaveValue('58211');
  await expect(field(page, 'State')).toHaveValue('MN');
  await expect(
    page.getByText(
      'Confirm 4 highlighted fields (number, state, issue date and expiry date) to save.',
    ),
  ).toBeVisible();
  // Each field that was read from the photo must be confirmed before the card can be saved.
  for (const name of ['Number', 'State', 'Issued (optional)', 'Expires']) {
    await button(page, `Confirm ${name}`).click();
  }
  await andSave(page, () => button(page, 'Add credential').click());
  const [license] = (await storedState(page)).credentials as Credential[];
  expect(license).toMatchObject({
    type: 'state_license',
    number: '58211',
    state: 'MN',
    issuedOn: '2025-04-10',
    expiresOn: '2026-04-09',
    attachment: { uri: expect.stringMatching(/^file:.*\.jpg$/), mimeType: 'image/jpeg' },
  });

  // From March 10 to April 9 is 30 days.
  await expect(button(page, 'State license · MN, 58211 · Expires in 30 days')).toBeVisible();
  // Listens before the click, so that a quick download isn't missed.
  const downloading = page.waitForEvent('download');
  await button(page, 'Export packet').click();
  const packet = unzipSync(await readFile(await (await downloading).path()));
  expect(Object.keys(packet)).toEqual([
    `Credential packet ${TODAY}.html`,
    'credentials.csv',
    'state-license-mn.jpg',
  ]);
  // A JPEG begins with these two bytes, so the packet holds the readable photo and not its
  // encrypted form.
  expect([...packet['state-license-mn.jpg']!.subarray(0, 2)]).toEqual([0xff, 0xd8]);

  await page.goto('/');
  await button(page, /^State license · MN · Expires in 30 days/).click();
  await expect(page.getByLabel('Attached photo')).toBeVisible();
  await expect(button(page, /^CME for this license, .* of 75 h/)).toBeVisible();

  // An assignment in Minnesota until March 13, and what it still lacks.
  await page.goto('/assignment/assignment_24314_0');
  const gaps = button(page, /^Credentials to check/);
  // The new Minnesota license covers one need of this assignment, so the DEA registration is named
  // and the medical license is not.
  await expect(gaps).toContainText('MN DEA registration: none on file.');
  await expect(gaps).not.toContainText('medical license');

  // Where no state is known, its way leads to that.
  await button(page, /^Edit /).click();
  await page.getByLabel('City (optional)').fill('');
  await page.getByLabel('State (optional)').fill('');
  await andSave(page, () => button(page, 'Save').click());
  await page.goto('/assignment/assignment_24314_0');
  await gaps.click();
  await expect(page.getByLabel('State (optional)')).toBeVisible();
});

const WAITS = 'Reading when this card expires. You can also enter the date.';

/** Keeps the text of photos from being read until the returned function is called. */
async function holdReading(page: Page): Promise<() => void> {
  let read = () => {};
  // The promise runs its callback at once, so `read` is the real release before the function
  // returns.
  const held = new Promise<void>((resolve) => (read = resolve));
  await page.route('**/text-recognition/**', async (route) => {
    // Every matching request waits for the same promise. Once it is released, later requests pass
    // straight through.
    await held;
    await route.continue();
  });
  return () => read();
}

test('a card isn’t saved without its expiry date while that is being read', async ({ page }) => {
  test.slow();
  const read = await holdReading(page);
  await open(page, '/credential/new', []);
  await page.getByRole('radio', { name: 'BLS' }).click();
  const save = button(page, 'Add credential');
  const note = page.getByText(WAITS);
  const card = [
    ['BLS Provider', ''],
    ['Issue Date', 'Renew By'],
    ['04/14/2024', '04/2026'],
  ] as const;

  await photographWith(page, 'Scan card', card);
  await expect(note).toBeVisible();
  await expect(save).toBeDisabled();
  // A press of 800 ms is a long press, which offers to remove the photo.
  await page.getByLabel('Attached photo').click({ delay: 800 });
  await button(page, 'Remove').click();
  await expect(note).toBeHidden();
  // Without a photo nothing is being read, so the card may be saved without an expiry date.
  await expect(save).toBeEnabled();

  await photographWith(page, 'Scan card', card);
  await expect(save).toBeDisabled();
  read();
  await expect(button(page, 'Confirm Expires')).toBeVisible({ timeout: 40_000 });
  for (const name of ['Issued (optional)', 'Expires']) {
    await button(page, `Confirm ${name}`).click();
  }
  await andSave(page, () => save.click());
  await page.goto('/credentials');
  // The card gives only 04/2026, which is taken as the last day of that month: 21 days left in
  // March and 30 in April make 51.
  await expect(button(page, 'BLS, Expires in 51 days')).toBeVisible();
});

test('a renewed card isn’t saved with its old date while the new one is being read', async ({
  page,
}) => {
  test.slow();
  const read = await holdReading(page);
  const created = { createdAt: `${TODAY}T12:00:00Z`, updatedAt: `${TODAY}T12:00:00Z` };
  await open(page, '/credential/bls', [
    { id: 'bls', type: 'bls', expiresOn: '2026-04-30', ...created },
  ]);
  const save = button(page, 'Save');
  await expect(save).toBeEnabled();
  await photographWith(page, 'Scan card', [
    ['BLS Provider', ''],
    ['Issue Date', 'Renew By'],
    ['04/14/2026', '04/2028'],
  ]);
  await expect(page.getByText(WAITS)).toBeVisible();
  await expect(save).toBeDisabled();

  const enter = async (date: string) => {
    await button(page, /^Expires/).click();
    await page.getByLabel('Date', { exact: true }).fill(date);
    await button(page, 'OK').click();
  };
  // A date that differs from the stored one counts as the user's own answer, so saving no longer
  // waits for the reading.
  await enter('2028-04-01');
  await expect(save).toBeEnabled();
  // Entering the old date again brings back the doubt, and saving is blocked once more.
  await enter('2026-04-30');
  await expect(save).toBeDisabled();
  read();
  await expect(button(page, 'Confirm Expires')).toBeVisible({ timeout: 40_000 });
  // The date that was read, 04/2028, takes the place of the old one and again means the end of the
  // month.
  await expect(button(page, /^Expires/)).toContainText('Apr 30, 2028');
});

test('a photo that is still being stored holds saving back, and no server sees it', async ({
  context,
  page,
}) => {
  // An init script runs before the scripts of the page, so the app finds the replaced `encrypt`
  // from the start.
  await page.addInitScript(() => {
    const { subtle } = crypto;
    // Bound, because the browser's method fails when it is called without its `subtle` object.
    const encrypt = subtle.encrypt.bind(subtle);
    const held = new Promise<void>((release) => Object.assign(window, { release }));
    subtle.encrypt = async (algorithm, key, data) => {
      // A photo begins with these bytes.
      const [first, second] = new Uint8Array('buffer' in data ? data.buffer : data);
      // Only photos wait here. Other data is encrypted as usual, so the rest of the app can go on
      // storing.
      if (first === 0xff && second === 0xd8) await held;
      return encrypt(algorithm, key, data);
    };
  });
  await open(page, '/credential/new', []);
  const server = await serveApp(context);
  await page.getByRole('radio', { name: 'BLS' }).click();
  const save = button(page, 'Add credential');
  await expect(save).toBeEnabled();

  // The photo has no text, so the reading ends without a result and leaves the form to the user.
  await photographWith(page, 'From photos', []);
  await expect(save).toBeDisabled();
  await expect(button(page, 'Scan card')).toBeDisabled();
  await page.evaluate(() => (window as unknown as { release(): void }).release());
  await expect(page.getByLabel('Attached photo')).toBeVisible();
  const note = page.getByText('Couldn’t read details from the photo. Enter them below.');
  await expect(note).toBeVisible({ timeout: 40_000 });
  await andSave(page, () => save.click());
  const [card] = (await storedState(page)).credentials as Credential[];
  expect(card?.attachment?.uri).toMatch(/^file:/);
  // The photo could not be read on the device, and even then it isn't sent to the server for
  // reading.
  expect(server.calls).not.toContain('POST /v1/ocr');
});
