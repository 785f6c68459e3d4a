/*
 * Drives the cloud backup screens in a browser, from turning backup on to restoring it on a second
 * phone and changing the recovery code. A phone here is a browser context with its own storage,
 * and both phones talk to one server object, so what the first uploads the second can find. The
 * code that setUpBackup returns is what links them. Tests break a server route just before the
 * click that needs it, check what the user is told, and mend the routes before going on.
 */
import { expect, type Browser, type Page } from '@playwright/test';
import { test } from '../browser-test';
import { physician } from '../physician';
import type { createStandInServer } from '../stand-in-server';
import { serveApp } from './app-server';
import { startInSettings } from './first-start';
import { photographWith } from './paper';
import { andSave } from './stored-files';
import { storedState, storeState } from './stored-state';

/**
 * The stored records and both phones' clocks are derived from this day, so that they agree
 * whenever the tests run.
 */
const TODAY = '2026-03-10';

/**
 * Buttons that match but aren't visible are dropped, because a click fails when its locator finds
 * more than one element. With a pattern as the name, exact has no effect.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true });
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true });
const toggle = (page: Page, name: RegExp) => page.getByRole('switch', { name });

/** Reads a dialog, and closes it. */
async function told(page: Page, title: string, text: string | RegExp): Promise<void> {
  // The dialog may come only after work with the server, so its title gets 20 seconds. The text
  // comes with it and needs just the default wait.
  await expect(page.getByText(title, { exact: true })).toBeVisible({ timeout: 20_000 });
  await expect(page.getByText(text)).toBeVisible();
  await button(page, 'OK').click();
}

/** Writes the code down that the screen shows. */
async function writtenDown(page: Page): Promise<string> {
  // The label spells the code out character by character, which is why the pattern wants a space
  // after the first one.
  const spoken = await page.getByLabel(/^Recovery code [0-9A-Z] /).getAttribute('aria-label');
  // A label "Recovery code 7 K - 2 M" would give "7K-2M": the spaces go, but the dashes stay, and
  // tests later split the code at them.
  const code = spoken!.replace('Recovery code ', '').replaceAll(' ', '');
  // Typed the careless way, in lower case with spaces around it: a code ending in "4QX" is entered
  // as " 4qx ", and has to be accepted.
  await field(page, 'Last group of the code').fill(` ${code.slice(-3).toLowerCase()} `);
  return code;
}

/**
 * Expects the backup screen to be open with backup still off, and leaves it on with a first backup
 * saved. The caller needs the returned code to reach that backup from another phone.
 */
async function setUpBackup(page: Page): Promise<string> {
  await toggle(page, /^Back up to Velno/).click();
  const confirm = button(page, 'I saved it — turn on backup');
  // Has to be checked before writtenDown, which types the last group and so enables the button.
  await expect(confirm).toBeDisabled();
  const code = await writtenDown(page);
  await confirm.click();
  await told(page, 'Cloud backup is on', /^Your first encrypted backup is saved/);
  return code;
}

/** Opens a phone of its own at the backup screen, with nothing on it. */
async function newPhone(
  browser: Browser,
  server: ReturnType<typeof createStandInServer>,
): Promise<Page> {
  // A context of its own shares no storage with the first phone, and beforeEach has put nothing
  // into it.
  const context = await browser.newContext();
  // Two hours later than the first phone's clock, so that the second phone never looks at a backup
  // from its own future.
  await context.clock.install({ time: new Date(`${TODAY}T18:00:00Z`) });
  // Handing over the existing server lets this phone see the vaults that the first one filled.
  await serveApp(context, server);
  const page = await context.newPage();
  await startInSettings(page);
  await button(page, /^Cloud backup/).click();
  return page;
}

test.beforeEach(async ({ context }) => {
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  // The empty drafts come after the spread, so they win over any that the physician brings.
  await storeState(context, { ...physician(TODAY), drafts: [] });
});

test('a lost phone comes back with its photos, by nothing but the code', async ({
  browser,
  context,
  page,
}) => {
  test.slow();
  const server = await serveApp(context);
  await page.goto('/credential/new');
  await page.getByRole('radio', { name: 'BLS' }).click();
  await photographWith(page, 'From photos', [['BLS PROVIDER', '']]);
  await expect(page.getByLabel('Attached photo')).toBeVisible();
  // The next goto loads the app anew, so the credential and its photo must be in storage by then.
  await andSave(page, () => button(page, 'Add credential').click());

  await page.goto('/cloud-backup');
  const code = await setUpBackup(page);
  // The first backup was made before this switch was touched. It is the next one that reports the
  // photo.
  await toggle(page, /^Include photos/).click();
  await button(page, 'Back up now').click();
  await told(page, 'Backed up', /^Encrypted backup saved \(\d+ KB\)\. 1 photo included\.$/);
  // Read now, since a closed context has no page left to ask. It is compared with the new phone at
  // the end.
  const lost = await storedState(page);
  await context.close();

  const phone = await newPhone(browser, server);
  const typed = field(phone, 'Recovery code from another device');
  // Without its first character the code has 26 letters and digits, one short of the 27 that the
  // message asks for.
  await typed.fill(code.slice(1));
  await button(phone, 'Find backups').click();
  await told(phone, 'Couldn’t find backups', /^A recovery code has 27 letters and digits/);
  // The same code in lower case, with spaces for its dashes, must find the backups.
  await typed.fill(code.toLowerCase().replaceAll('-', ' '));
  await button(phone, 'Find backups').click();
  await expect(phone.getByText(/^Newest\s·\s\d+\sKB$/)).toBeVisible();
  await button(phone, /^Preview: /)
    .first()
    .click();
  await expect(phone.getByText(/^Receipts: \d+ added$/)).toBeVisible();
  await expect(phone.getByText(/This backup includes 1 photo\./)).toBeVisible();
  // On a line that stalls, the photos wait until later.
  const photo = `GET /v1/backup-blobs/${[...server.state.vaults.values()][0]!.blobs.keys().next().value}`;
  // The route is built from the first blob in the first vault, so a backup with the photo must
  // have been stored before this point.
  server.breakRoute(photo, 'waits');
  await button(phone, 'Restore').click();
  // The clock may jump only once the request is under way. Earlier, the app's time limit for it
  // might not be running yet.
  await expect.poll(() => server.calls).toContain(photo);
  // Two minutes pass at once on the page's clock, so the app gives up on the photo without the
  // test waiting that long.
  await phone.clock.fastForward(120_000);
  await told(
    phone,
    'Restored',
    / with the next syncs on Wi-Fi\. Calendars and alerts don’t come .* in Settings\.$/,
  );
  server.mendRoutes();

  // The code is this phone's own now, so that it goes on backing up under it, with photos.
  await expect(toggle(phone, /^Back up to Velno/)).toBeChecked();
  await expect(toggle(phone, /^Sync automatically/)).toBeChecked();
  await expect(toggle(phone, /^Include photos/)).toBeChecked();
  // No code is typed this time: the phone kept it from the first restore.
  await button(phone, 'Restore from my backups').click();
  await button(phone, /^Preview: /)
    .first()
    .click();
  // The records came with the first restore, so the photo is what this one still has to add.
  await expect(phone.getByText('Photos: 1 added')).toBeVisible();
  await button(phone, 'Restore').click();
  await told(phone, 'Restored', / 1 photo restored\.$/);
  await button(phone, 'Restore from my backups').click();
  await button(phone, /^Preview: /)
    .first()
    .click();
  // A third look at the same backup finds nothing to add, so restoring again doesn't make
  // duplicates.
  await expect(phone.getByText(/^Nothing new: this device already has everything/)).toBeVisible();
  await button(phone, 'Cancel').click();
  // Storage may lag behind the screen, hence the poll. Once the receipts match, a single read
  // serves for the other lists.
  await expect.poll(async () => (await storedState(phone)).receipts).toEqual(lost.receipts);
  const found = await storedState(phone);
  for (const key of ['hospitals', 'assignments', 'shifts', 'allocations', 'trips', 'timesheets']) {
    // The key as message tells which list differs when this fails.
    expect(found[key], key).toEqual(lost[key]);
  }
  await phone.goto('/credentials');
  await button(phone, /^BLS/).click();
  await expect(phone.getByLabel('Attached photo')).toBeVisible();
});

test('the screen that the alert about failed backups opens says so, and what is missing here', async ({
  context,
  page,
}) => {
  // The amount is an object where other receipts have a plain number, so this phone can't show the
  // record and counts it as the one below.
  const newer = { id: 'newer', merchant: 'Taxi', amountCents: { value: 8_000 } };
  const passthrough = { keys: {}, stamps: {}, records: { receipts: [newer] } };
  const cloudBackup = {
    enabled: false,
    lastBackupAt: null,
    lastBackupSizeBytes: null,
    passthrough,
  };
  await storeState(context, { ...physician(TODAY), cloudBackup });
  const server = await serveApp(context);
  await page.goto('/cloud-backup');
  await setUpBackup(page);
  await andSave(page, () => toggle(page, /^Include photos/).click());
  await expect(page.getByText('1 record can’t be shown on this phone')).toBeVisible();
  const failing = page.getByText('Backups are failing');
  // Checked before anything is broken, so that the notice seen later is known to come from the
  // failure.
  await expect(failing).toBeHidden();

  // A broken listing is enough: the reload brings up the notice, and the backup started by hand
  // fails as well.
  server.breakRoute('GET /v1/backups', { status: 503 });
  await page.reload();
  await expect(failing).toBeVisible();
  await button(page, 'Back up now').click();
  await told(page, 'Backup failed', /The server is not available/);
  server.mendRoutes();
  await button(page, 'Back up now').click();
  await told(page, 'Backed up', /^Encrypted backup saved/);
  // A backup that succeeds clears the notice without another reload.
  await expect(failing).toBeHidden();

  await button(page, 'Recovered data').click();
  await expect(page.getByRole('heading', { name: 'Recovered data' })).toBeVisible();
});

test('a new code is asked for on the other phone, once the user has it', async ({
  browser,
  context,
  page,
}) => {
  test.slow();
  const server = await serveApp(context);
  // Settings is opened first so that goBack has it to return to while the code is being changed.
  await page.goto('/settings');
  await button(page, /^Cloud backup/).click();
  const oldCode = await setUpBackup(page);
  const other = await newPhone(browser, server);
  await field(other, 'Recovery code from another device').fill(oldCode);
  await button(other, 'Find backups').click();
  // There is no first() here, so the click also fails if more than one backup is listed.
  await button(other, /^Preview: /).click();
  await button(other, 'Restore').click();
  await told(other, 'Restored', /^The backup was merged into this device/);

  // It takes minutes with many photos, and goes on when the user has left.
  server.breakRoute('PUT /v1/backups', 'waits');
  await button(page, /^Change recovery code/).click();
  await button(page, 'Change code').click();
  // Shows only while the upload hangs, so the route stays broken until the user has left the
  // screen.
  await expect(page.getByText('Changing your recovery code…')).toBeVisible();
  await page.goBack();
  await expect(button(page, /^Send feedback/)).toBeVisible();
  // Mended while settings is open, so the change has to finish without its own screen.
  server.mendRoutes();
  await expect(page.getByText(/^Your old code works until you confirm/)).toBeVisible({
    timeout: 20_000,
  });
  await expect(button(page, /^Cloud backup/)).toContainText('Save your new recovery code');
  // Nothing was confirmed, so cancelling leaves the old code in force, and the second change below
  // starts from there.
  await button(page, 'Cancel the change').click();
  await told(page, 'Change cancelled', 'Your recovery code is unchanged.');

  await button(page, /^Cloud backup/).click();
  await button(page, /^Change recovery code/).click();
  await button(page, 'Change code').click();
  await expect(page.getByLabel(/^Recovery code [0-9A-Z] /)).toBeVisible({ timeout: 20_000 });
  // The unconfirmed code has to outlast a reload, after which it is shown again on request.
  await page.reload();
  await button(page, 'Show new code').click();
  const code = await writtenDown(page);
  expect(code).not.toBe(oldCode);
  // Until the new code is confirmed, the other phone can go on saving under the old one.
  await button(other, 'Back up now').click();
  await told(other, 'Backed up', /^Encrypted backup saved/);
  // Confirming uploads under the new code first and deletes the old backups after that. Losing the
  // upload leaves the old code valid.
  server.breakRoute('PUT /v1/backups', 'drops');
  await button(page, 'I saved the new code').click();
  await told(
    page,
    'Recovery code not changed yet',
    /Your old code still works; try again to finish\.$/,
  );
  server.mendRoutes();
  await button(page, 'Show new code').click();
  // The last group is asked for again. The result isn't needed, as the code read before is still
  // the one that the other phone takes at the end.
  await writtenDown(page);
  // Now the upload gets through and only the deletion is lost, so the message speaks of old
  // backups and no longer of the code.
  server.breakRoute('DELETE /v1/backups?retire=true', 'drops');
  await button(page, 'I saved the new code').click();
  await told(page, 'Old backups not deleted yet', /Your backups are safe; try again to finish\.$/);
  server.mendRoutes();
  await button(page, 'Finish changing code').click();
  await told(page, 'Recovery code changed', /^Backups under your old code are deleted/);

  // The other phone still holds the old code, which worked before the change was finished and is
  // refused now.
  await button(other, 'Back up now').click();
  await told(other, 'Backup failed', /^This recovery code was replaced by a new one/);
  // Where the code of somebody else could be typed as well, the user is warned before anything else.
  await field(other, 'Recovery code from another device').fill(code);
  await button(other, 'Find backups').click();
  await button(other, /^Preview: /)
    .first()
    .click();
  // Stricter than being visible: the warning must be seen without scrolling.
  await expect(other.getByText('Restore only with your own code')).toBeInViewport();
  await button(other, 'Cancel').click();

  await button(other, 'Enter new code').click();
  // The check letter doesn't notice that two of its groups have changed places.
  const groups = code.split('-');
  // Groups A-B-C-D-E become E-B-C-D-A. The code keeps its form, so the mistake comes out only when
  // no backups are found under it.
  [groups[0], groups[4]] = [groups[4]!, groups[0]!];
  await field(other, 'New recovery code').fill(groups.join('-'));
  await button(other, 'Use this code').click();
  await told(other, 'No backups yet', / Check the code against your copy\.$/);
  await field(other, 'New recovery code').fill(code);
  await button(other, 'Use this code').click();
  await told(other, 'New code saved', /^Merged \d+ backups? from your other devices\.$/);
  await button(other, 'Back up now').click();
  await told(other, 'Backed up', /^Encrypted backup saved/);
});
