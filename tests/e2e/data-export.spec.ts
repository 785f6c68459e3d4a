/*
 * Sends a phone's data out through an export and back in through an import, with real downloads
 * and file choosers. The first phone gets its clock and stored state in beforeEach. exportData
 * returns the path of the downloaded file, and choose hands that path to an import page, on the
 * same phone or on one made by newPhone. The tests then compare what is stored, and not just what
 * the screen says. told closes the dialog it has checked, which the next press relies on.
 */
import { readFileSync } from 'node:fs';
import { expect, type Browser, type Page } from '@playwright/test';
import { unzipSync } from 'fflate';
import { test } from '../browser-test';
import { physician } from '../physician';
import { startInSettings } from './first-start';
import { photographWith } from './paper';
import { andSave, storedFiles } from './stored-files';
import { storedState, storeState } from './stored-state';

const TODAY = '2026-03-10';

/**
 * Playwright heeds exact for string names and ignores it for regular expressions. Hidden matches
 * are dropped, so a screen that stays in the document behind the current one can't make a name
 * ambiguous.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true });

async function told(page: Page, title: string, text: string | RegExp): Promise<void> {
  await expect(page.getByText(title, { exact: true })).toBeVisible({ timeout: 20_000 });
  await expect(page.getByText(text)).toBeVisible();
  await button(page, 'OK').click();
}

/** Opens a phone of its own, with nothing on it. */
async function newPhone(browser: Browser): Promise<Page> {
  const context = await browser.newContext();
  // This context is not the one that beforeEach prepares, so it needs a clock of its own, two
  // hours later on the same day. It is installed before the first page opens, so the app doesn't
  // start on the real time.
  await context.clock.install({ time: new Date(`${TODAY}T18:00:00Z`) });
  const page = await context.newPage();
  await startInSettings(page);
  return page;
}

async function exportData(page: Page, kind: string) {
  await page.goto('/settings');
  await button(page, /^Export all data/).click();
  // The wait starts before the press and is awaited after it. Awaited here, it would block the
  // press that causes the download; started later, it could miss the event.
  const download = page.waitForEvent('download');
  await button(page, kind).click();
  const file = await download;
  return { name: file.suggestedFilename(), path: await file.path() };
}

async function choose(page: Page, file: string): Promise<void> {
  const chooser = page.waitForEvent('filechooser');
  await button(page, 'Choose file').click();
  await (await chooser).setFiles(file);
}

test.beforeEach(async ({ context }) => {
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(context, { ...physician(TODAY), drafts: [] });
});

test('all records and photos leave the phone as a zip, and an empty app takes them in', async ({
  browser,
  page,
}) => {
  test.slow();
  await page.goto('/credential/new');
  await page.getByRole('radio', { name: 'BLS' }).click();
  await photographWith(page, 'From photos', [['BLS PROVIDER', '']]);
  await expect(page.getByLabel('Attached photo')).toBeVisible();
  await andSave(page, () => button(page, 'Add credential').click());
  const { name, path } = await exportData(page, 'With photos (zip)');
  expect(name).toBe('velno-export-2026-03-10.zip');
  const zip = unzipSync(readFileSync(path));
  const photos = Object.keys(zip).filter((entry) => entry.startsWith('photos/'));
  expect(photos.length).toBeGreaterThan(0);
  const before = await storedState(page);

  const phone = await newPhone(browser);
  await button(phone, /^Import from file/).click();
  await choose(phone, path);
  await expect(phone.getByText(/^Receipts: \d+ added$/)).toBeVisible({ timeout: 20_000 });
  await expect(phone.getByText(/The zip brings back \d+ photos?\./)).toBeVisible();
  await expect(phone.getByText(/^After the import, check your billing details/)).toBeVisible();
  await button(phone, 'Import').click();
  // The space before the single digit matters: " 3 photos restored." matches, while a count of 0
  // to 9 is also the most that fits, as " 12 photos" doesn't.
  await told(phone, 'Imported', / \d photos? restored\.$/);
  // Polled, because the dialog may be there before the stored state has caught up. The other
  // collections are read once after that, and the key is passed as the message so that a failure
  // names its collection.
  await expect.poll(async () => (await storedState(phone)).receipts).toEqual(before.receipts);
  const after = await storedState(phone);
  for (const key of ['hospitals', 'assignments', 'shifts', 'allocations', 'trips', 'timesheets']) {
    expect(after[key], key).toEqual(before[key]);
  }

  // It is taken back at once, and brought in again.
  await button(phone, 'Undo last import').click();
  await button(phone, 'Undo import').click();
  await told(phone, 'Import undone', 'This device is back to how it was before the import.');
  await expect(phone.getByText('Last import')).toBeHidden();
  // This phone held nothing before the import, so undoing it has to leave an empty list. The same
  // file is then imported a second time.
  await expect.poll(async () => (await storedState(phone)).receipts).toEqual([]);
  await choose(phone, path);
  await button(phone, 'Import').click();
  await told(phone, 'Imported', /^The file was merged into this device\./);
  await expect(phone.getByText(/^Imported Tue, Mar 10/)).toBeVisible();

  await phone.goto('/credentials');
  await button(phone, /^BLS/).click();
  await expect(phone.getByLabel('Attached photo')).toBeVisible();

  // After an edit, only the copy leads back.
  await phone.goto('/shift/new');
  await phone.getByRole('textbox', { name: 'Title' }).fill('Extra shift');
  await andSave(phone, () => button(phone, 'Add shift').click());
  await phone.goto('/import-data');
  await button(phone, 'Undo last import').click();
  await button(phone, 'Undo import').click();
  await told(
    phone,
    'Can’t undo this import',
    / Restore the copy from before the import instead\.$/,
  );
  await button(phone, /^Copy from before the import/).click();
  await button(phone, 'Restore this data').click();
  await button(phone, 'Restore').click();
  await told(phone, 'Data restored', /^Your previous data was set aside, not deleted/);
  await expect(phone.getByText('Last import')).toBeHidden();
  // An empty list shows that the copy is older than both the imported shifts and the extra one
  // added by hand.
  await expect.poll(async () => (await storedState(phone)).shifts).toEqual([]);
});

test('a file that is no export, or doesn’t fit, changes nothing', async ({ page }) => {
  const { name, path } = await exportData(page, 'Records only');
  expect(name).toBe('velno-export-2026-03-10.json');
  const { data, notes } = JSON.parse(readFileSync(path, 'utf8'));
  expect(notes).toMatch(/^Photos .* are not in this file\./);
  expect(data.receipts.length).toBeGreaterThan(0);

  await button(page, /^Import from file/).click();
  // Readable JSON that is no export, so the refusal has to come from its content and not from a
  // failed parse. The path is relative to the directory the tests run in.
  await choose(page, 'package.json');
  await told(
    page,
    'Couldn’t import that file',
    /^That file isn’t a Velno export, or it is incomplete\./,
  );
  await choose(page, path);
  await expect(page.getByText(/^Nothing new: this device already has everything/)).toBeVisible();
  const files = (await storedFiles(page)).length;

  // On a full disk it says so before it writes anything.
  await page.evaluate(() => {
    // 6 MB of quota less 1 MB in use leaves the 5 MB that the message names. The override lives in
    // the loaded page and would be lost on a reload, so the import has to follow without one.
    navigator.storage.estimate = async () => ({ quota: 6 * 1024 ** 2, usage: 1024 ** 2 });
  });
  await button(page, 'Import').click();
  await told(page, 'Couldn’t import that file', /^This import needs \d+ MB, .* has 5 MB free\./);
  await button(page, 'Cancel').click();
  await expect(button(page, 'Choose file')).toBeVisible();
  expect(await storedFiles(page)).toHaveLength(files);
});

test('whoever syncs is told that an undone import comes back from other devices', async ({
  context,
  page,
}) => {
  const { path } = await exportData(page, 'Records only');
  // Leaving the app first means that no running page can write its old state over the one stored
  // next.
  await page.goto('about:blank');
  const kept = { enabled: true, autoSync: true, lastBackupAt: null, lastBackupSizeBytes: null };
  const state = { ...physician(TODAY), drafts: [], offers: [], cloudBackup: kept };
  await storeState(context, state);
  await page.goto('/import-data');
  await choose(page, path);
  await button(page, 'Import').click();
  await told(page, 'Imported', /^The file was merged into this device\./);
  await button(page, 'Undo last import').click();
  // The test ends at the question and doesn't confirm it, since the warning has to come before the
  // user decides.
  await expect(
    page.getByText(/ Syncing brings back what your other devices have\.$/),
  ).toBeVisible();
});
