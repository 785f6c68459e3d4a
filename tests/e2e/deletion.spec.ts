/*
 * Deletes an account, or one kind of data, against a served app whose routes can be made to fail
 * or wait. Each test brings the app to a point where deletion could go wrong, such as a dropped
 * request or an unfinished export, and checks what the user is told and what is left in storage.
 * deleteAccount types the confirming word once; later attempts press the button directly, because
 * the word still stands in the field. beforeEach fixes the clock, which the dates in the receipts
 * depend on.
 */
import { readFileSync } from 'node:fs';
import { expect, type Page } from '@playwright/test';
import { strFromU8, unzipSync } from 'fflate';
import { test } from '../browser-test';
import { physician } from '../physician';
import { serveApp } from './app-server';
import { show } from './come-back';
import { andSave, storedFiles } from './stored-files';
import { storedState, storeState } from './stored-state';

const TODAY = '2026-03-10';

const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true });

test.beforeEach(async ({ context }) => {
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(context, physician(TODAY));
});

/** Types the word, in the way it comes, and deletes everything. */
async function deleteAccount(page: Page): Promise<void> {
  const confirm = button(page, 'Delete account and all data');
  const field = page.getByRole('textbox', { name: 'Type DELETE to confirm' });
  await expect(confirm).toBeDisabled();
  // Other words next to the right one don't count, but case and a space at the end are forgiven:
  // "Delete it" keeps the button disabled, and "delete " enables it.
  await field.fill('Delete it');
  await expect(page.getByText('Type DELETE to confirm.')).toBeVisible();
  await expect(confirm).toBeDisabled();
  await field.fill('delete ');
  await confirm.click();
}

test('everything goes with the account, and what is entered next stays', async ({
  context,
  page,
}) => {
  const server = await serveApp(context);
  await page.goto('/settings');
  await button(page, /^Cloud backup/).click();
  await page.getByRole('switch', { name: /^Back up to Velno/ }).click();
  const spoken = await page.getByLabel(/^Recovery code [0-9A-Z] /).getAttribute('aria-label');
  // The label spells the code with spaces between its characters. Without spaces, "Recovery code A
  // B C" becomes "RecoverycodeABC", and since only the last three characters are used, the words
  // in front do no harm.
  const code = spoken!.replaceAll(' ', '');
  await page.getByRole('textbox', { name: 'Last group of the code' }).fill(code.slice(-3));
  await button(page, 'I saved it — turn on backup').click();
  await button(page, 'OK').click();
  await page.goBack();

  await button(page, 'Delete account').click();
  // Only the request for the account fails. The backups are already gone by then, so the message
  // has to tell the two apart.
  server.breakRoute('DELETE /v1/me', 'drops');
  await deleteAccount(page);
  await expect(page.getByText('Not everything was deleted')).toBeVisible();
  await expect(page.getByText(/^Your cloud backups are deleted\./m)).toBeVisible();
  await button(page, 'OK').click();
  server.mendRoutes();

  // The user may look at something else meanwhile.
  server.breakRoute('DELETE /v1/me', 'waits');
  // The request now hangs until mendRoutes, which leaves time to go to another page. There the
  // button for cloud backups has to be disabled, and the receipt has to appear although the user
  // has left the page that started it.
  await button(page, 'Delete account and all data').click();
  await page.goBack();
  await button(page, /^Delete my data/).click();
  await expect(button(page, /^Cloud backups/)).toBeDisabled();
  server.mendRoutes();
  await expect(
    page.getByText(/^Account and all data deleted on .* Receipt deletion-1/),
  ).toBeVisible();
  await button(page, 'OK').click();

  await button(page, 'Continue without an account').click();
  await button(page, 'Skip setup').click();
  await page.getByRole('tab', { name: 'Settings', exact: true }).click();
  const haptics = page.getByRole('switch', { name: /^Haptics/ });
  await andSave(page, () => haptics.click());
  // The new setting is stored before the files are listed, so the single file is the fresh state,
  // with nothing left beside it.
  expect((await storedFiles(page)).map(({ name }) => name)).toEqual(['velno-state.enc']);
  const state = await storedState(page);
  expect([state.shifts, state.receipts, state.hospitals]).toEqual([[], [], []]);
  await page.reload();
  // The locator is looked up anew after the reload, so this reads the setting from storage and not
  // from the old page.
  await expect(haptics).not.toBeChecked();
});

test('an export that is under way is whole before anything goes', async ({ context, page }) => {
  await serveApp(context);
  await page.goto('/settings');
  await button(page, /^Export all data/).click();
  // A file is handed over only while the user is there.
  await show(page, 'hidden');
  await button(page, 'With photos (zip)').click();
  await expect(page.getByText('Exporting your data…')).toBeVisible();
  await button(page, 'Delete account').click();
  await deleteAccount(page);
  await expect(page.getByText('Nothing was deleted')).toBeVisible();
  await expect(page.getByText(/^An export is still being made or shared/)).toBeVisible();
  await button(page, 'OK').click();

  // Listening starts before the page is shown again, because that is what lets the held download
  // go.
  const download = page.waitForEvent('download');
  await show(page, 'visible');
  const zip = unzipSync(readFileSync(await (await download).path()));
  const { data } = JSON.parse(strFromU8(zip['data.json']!));
  // Equal receipts show both that the zip is whole and that the refused deletion took nothing.
  expect(data.receipts).toEqual((await storedState(page)).receipts);
  await button(page, 'Delete account and all data').click();
  await expect(page.getByText(/^Account and all data deleted on /)).toBeVisible();
});

test('one kind of data goes by itself, with a receipt', async ({ context, page }) => {
  await serveApp(context);
  await page.goto('/delete-data');
  await button(page, /^Photos on this phone/).click();
  await expect(page.getByText('Delete photos on this phone?')).toBeVisible();
  await button(page, 'Delete').click();
  const receipt = page.getByText(
    /^Photos deleted from this phone on Tue, Mar\s10, .* Reference del_/,
  );
  // The dialog and the page behind it both show the receipt, so there are two until OK closes the
  // dialog.
  await expect(receipt).toHaveCount(2);
  await button(page, 'OK').click();
  await expect(receipt).toHaveCount(1);
  await button(page, 'Dismiss').click();
  await expect(receipt).toHaveCount(0);
  // Here receipts are the user's expense records. They outlive their photos.
  expect((await storedState(page)).receipts).not.toEqual([]);

  await button(page, /^Waitlist entry/).click();
  await expect(page.getByText(/The form at velno\.example\/delete-account finds/)).toBeVisible();
  const web = 'https://velno.example/delete-account';
  // The route is set on the context because the link opens a new page, which a route on this page
  // wouldn't cover.
  await context.route(web, (route) => route.fulfill({ body: 'Find my data' }));
  const opened = context.waitForEvent('page');
  await button(page, 'Open page').click();
  await expect(await opened).toHaveURL(web);
});
