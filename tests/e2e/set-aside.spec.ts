/*
 * These tests cover data that is out of the app's normal reach: a state file that was put aside,
 * and a record that could not be read. The first moves the stored file to its put-aside name in
 * IndexedDB before the app starts, so the app begins empty. It then merges that file, undoes the
 * merge, restores the file, and finally merges a copy of the data into itself. Steps that change
 * data are checked against what is stored, not just against the screen.
 */
import { expect, type BrowserContext, type Page } from '@playwright/test';
import { test } from '../browser-test';
import { physician } from '../physician';
import { startInSettings } from './first-start';
import { andSave, storedFiles } from './stored-files';
import { storedState, storeState } from './stored-state';

const TODAY = '2026-03-10';
const year = physician(TODAY);

/**
 * The exact name matters for strings: "Merge" would otherwise also match "Merge into current
 * data", and "Restore" would match "Restore this data". Playwright ignores `exact` for a regular
 * expression.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true });

/** Puts the stored data where "Start fresh" puts it. */
async function putAside(context: BrowserContext): Promise<void> {
  const page = await context.newPage();
  // IndexedDB belongs to an origin, so the page must be on the app's own. The icon gives that
  // origin without starting the app, which could otherwise use the same file meanwhile.
  await page.goto('/favicon.ico');
  await page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        // The stamp in the name is the day that the list shows: 20260305T160700000Z becomes "Set
        // aside Mar 5, 2026".
        const aside = 'file:///document/velno-state.set-aside-20260305T160700000Z.enc';
        const opening = indexedDB.open('velno');
        opening.onsuccess = () => {
          const change = opening.result.transaction('files', 'readwrite');
          const files = change.objectStore('files');
          const stored = files.get('file:///document/velno-state.enc');
          stored.onsuccess = () => {
            // Both requests belong to one transaction, so the file is either moved or left where
            // it was, and never held under both names.
            files.put(stored.result, aside);
            files.delete('file:///document/velno-state.enc');
          };
          change.oncomplete = () => {
            // Only once it is read may the page close, as in `storeState`.
            const taken = opening.result.transaction('files').objectStore('files').get(aside);
            taken.onsuccess = () => {
              opening.result.close();
              resolve();
            };
          };
        };
      }),
  );
  await page.close();
}

async function told(page: Page, title: string): Promise<void> {
  await expect(page.getByText(title, { exact: true })).toBeVisible();
  await button(page, 'OK').click();
}

test('data that was put aside is merged, taken out again, and restored', async ({
  context,
  page,
}) => {
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(context, { ...year, quarantinedRecords: [] });
  await putAside(context);
  await startInSettings(page);
  // Counts the receipts in the stored data at each call, so it can be polled.
  const receipts = async () => ((await storedState(page)).receipts as unknown[]).length;

  await button(page, /^Set aside Mar 5, 2026/).click();
  await button(page, 'Merge into current data').click();
  // The current data is empty by now, so each receipt of the file counts as added.
  await expect(page.getByText(`Receipts: ${year.receipts.length} added`)).toBeVisible();
  await andSave(page, () => button(page, 'Merge').click());
  expect(await receipts()).toBe(year.receipts.length);
  await button(page, 'Done').click();
  await expect(button(page, /^Before merge Mar 10, 2026/)).toBeVisible();
  // The way back stays open wherever the user goes.
  await button(page, 'Undo: Data merged').click();
  await told(page, 'Merge undone');
  // The undo is not wrapped in `andSave`, so the stored count is polled until the change has been
  // written.
  await expect.poll(receipts).toBe(0);

  await page.reload();
  // The merge has left the put-aside file in the list, so it can be used a second time. Restoring
  // is what takes it out, as the count of 0 below shows.
  await button(page, /^Set aside Mar 5, 2026/).click();
  await button(page, 'Restore this data').click();
  await button(page, 'Restore').click();
  await told(page, 'Data restored');
  await expect.poll(receipts).toBe(year.receipts.length);
  await expect(button(page, /^Set aside Mar 5, 2026/)).toHaveCount(0);

  // Nothing is new in a file of the same data.
  const [file] = (await storedFiles(page)).filter(({ name }) => name === 'velno-state.enc');
  await button(page, /^Merge encrypted data file/).click();
  const pick = async (text: string) => {
    // The wait must begin before the click, or the event could pass unseen. "latin1" then writes
    // each character up to U+00FF as one byte.
    const choosing = page.waitForEvent('filechooser');
    await button(page, 'Choose file').click();
    const buffer = Buffer.from(text, 'latin1');
    await (await choosing).setFiles({ name: 'data.enc', mimeType: '', buffer });
  };
  await pick('{"formatVersion":2}');
  await told(page, "This data can't be opened");
  // The line break at the end is extra: a file that gained one on its way must still open.
  await pick(`${file!.text}\n`);
  await expect(page.getByText(/^Nothing new: this device already has everything/)).toBeVisible();
  await expect(button(page, 'Merge')).toBeDisabled();
});

test('what could not be read can be seen', async ({ context, page }) => {
  await storeState(context, { ...year, receipts: [...year.receipts, { id: 'odd' }] });
  await page.goto('/settings');
  await button(page, 'Advanced').click();
  await button(page, 'Recovered data').click();
  await expect(page.getByText('1 recovered value', { exact: true })).toBeVisible();
  // The odd receipt comes after all the others and positions count from 0, so its number equals
  // the count of the sound ones: after 30 receipts it would be #30.
  await expect(page.getByText(`receipts #${year.receipts.length}`)).toBeVisible();
});
