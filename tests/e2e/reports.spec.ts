/*
 * Checks what is claimed from payers and what is handed to an accountant, by way of the screens,
 * the downloaded files and the stored records. Each test begins with open, which fixes the clock,
 * stores the records, changed where a test needs it, and loads a path. Exports go through share,
 * and the file is then read from disk or judged by its name. Exporting a claim leads to the
 * question whether it was submitted, and the answer changes what is left to claim.
 */
import { readFile } from 'node:fs/promises';
import { expect, type Download, type Page } from '@playwright/test';
import { strFromU8, unzipSync } from 'fflate';
import type { Assignment } from '@/domain/records/assignment';
import { test } from '../browser-test';
import { physician } from '../physician';
import { storedState, storeState } from './stored-state';

const TODAY = '2026-03-10';
/** Over since February, and under way. */
const MERCY = { id: 'assignment_24313_1', title: 'Mercy Valley Hospital February' };
const LAKESHORE = { id: 'assignment_24314_0', title: 'Lakeshore General March' };

type State = ReturnType<typeof physician>;

/**
 * A change may edit the state that it is given, or ignore it and return another, as the tests that
 * need other years do.
 */
async function open(page: Page, path: string, change = (state: State) => state): Promise<void> {
  await page.context().clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(page.context(), change(physician(TODAY, 3)));
  await page.goto(path);
}

/**
 * Hidden matches are left out, so they can't make a click ambiguous, and a count of 0 means that
 * none is visible. exact holds for strings; a RegExp is matched as it stands.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true });
/**
 * Exact, since a title is also the beginning of the same title with a year behind it.
 */
const radio = (page: Page, name: string) => page.getByRole('radio', { name, exact: true });
/**
 * A figure is named by its label, a comma and its value. The label becomes part of a pattern, so
 * it mustn't hold characters that have a meaning there.
 */
const figure = (page: Page, label: string) => page.getByLabel(new RegExp(`^${label}, `));

async function share(page: Page, format: string): Promise<Download> {
  // The wait starts before the click, or a quick download could begin before anyone listens.
  const downloading = page.waitForEvent('download');
  await button(page, format).click();
  return downloading;
}

/** A flight from one hospital to the next, of which each pays a half. */
function withSharedFlight(state: State): State {
  // The state is edited in place. Its first receipt lends the fields that aren't set below.
  const [flight] = state.receipts;
  state.receipts.push({
    ...flight!,
    id: 'shared',
    merchant: 'Shared Airways',
    amountCents: 60_000,
    date: '2026-02-27',
    category: 'airfare',
    classification: 'reimbursable',
    reimbursement: 'none',
  });
  // $600.00 is split into two allocations of $300.00, which add up to the whole. Each belongs to a
  // shift, and through that shift to the assignment that pays.
  for (const { id } of [MERCY, LAKESHORE]) {
    const shiftId = state.shifts.find(({ assignmentId }) => assignmentId === id)!.id;
    const createdAt = flight!.createdAt;
    state.allocations.push({
      id: `half_${id}`,
      receiptId: 'shared',
      shiftId,
      amountCents: 30_000,
      createdAt,
    });
  }
  return state;
}

test('of a flight that two payers share, each gets its half claimed once', async ({ page }) => {
  await open(page, '/reports', withSharedFlight);
  // The assignment under way is chosen without a click, and a ratio of 1 wants its whole button in
  // view.
  await expect(radio(page, LAKESHORE.title)).toBeChecked();
  await expect(radio(page, LAKESHORE.title)).toBeInViewport({ ratio: 1 });
  // Three receipts make up this sum: $300.00 for half the flight, and $1,044.90 for the other two.
  await expect(figure(page, `Amount due · ${LAKESHORE.title}`)).toHaveAccessibleName(/\$1,344\.90/);

  await radio(page, MERCY.title).click();
  const claim = await readFile(await (await share(page, 'CSV')).path(), 'utf8');
  expect(claim).toContain('Shared Airways');
  await expect(page.getByText(`Mark ${MERCY.title} as submitted?`)).toBeVisible();
  await button(page, 'Mark submitted').click();
  // With submitted receipts filtered out the claim is empty, and an empty claim can't be exported.
  await page.getByRole('checkbox', { name: 'Not yet submitted' }).click();
  await expect(page.getByText('Nothing is left to send.')).toBeVisible();
  await expect(button(page, 'PDF')).toBeDisabled();

  // The other payer's claim still has its half, and doesn't end an assignment that goes on.
  await radio(page, LAKESHORE.title).click();
  await expect(button(page, /^Shared Airways, .*\$300\.00/)).toBeVisible();
  await share(page, 'CSV');
  await expect(page.getByText('Mark as submitted?', { exact: true })).toBeVisible();
  await expect(page.getByText(/^3 reimbursable receipts \(\$1,344\.90\) move /)).toBeVisible();
  await button(page, 'Mark submitted').click();
  await expect(button(page, /^Shared Airways/)).toHaveCount(0);
  // The store may be written after the screen has changed, hence the poll. The filter keeps the
  // stored order, so the first status is that of the assignment in February and the second that of
  // the one in March.
  await expect
    .poll(async () =>
      ((await storedState(page)).assignments as Assignment[])
        .filter(({ id }) => [MERCY.id, LAKESHORE.id].includes(id))
        .map(({ status }) => status),
    )
    .toEqual(['submitted', 'active']);

  // The flight is one record with two payers, so its screen has to say whom a choice concerns.
  await page.goto('/receipt/shared');
  await expect(
    page.getByText('What you choose here counts for Mercy Valley Hospital and Lakeshore General.'),
  ).toBeVisible();
});

test('“Report” chooses its assignment, also after another choice', async ({ page }) => {
  await open(page, `/assignment/${MERCY.id}`);
  // A locator looks anew at each use, so this one still works when the assignment is opened a
  // second time.
  const report = button(page, /^Report: /);
  await report.click();
  await expect(radio(page, MERCY.title)).toBeChecked();
  await radio(page, LAKESHORE.title).click();
  await page.getByRole('tab', { name: 'Dates' }).click();
  // Two dates share a line, which has no room for their weekdays.
  await expect(button(page, /^From, Mon, Mar 2, 2026/)).toHaveText(/^Mar\s2,\s2026/);

  // Leaves the report by way of the tabs, with the other assignment still chosen there. The second
  // “Report” has to override that choice.
  await page.getByRole('tab', { name: /^Shifts/ }).click();
  await page.getByRole('tab', { name: 'Assignments' }).click();
  await button(page, new RegExp(`^${MERCY.title}`)).click();
  await report.click();
  await expect(radio(page, MERCY.title)).toBeChecked();
});

test('an assignment of another year is found in a list, and told from that of this year', async ({
  page,
}) => {
  // These records reach back far enough to hold an assignment of 2025 with the same title as one
  // of 2026.
  await open(page, '/reports', () => physician(TODAY, 14));
  await button(page, /^All \d+ assignments$/).click();
  const older = `${MERCY.title}, 2025`;
  await button(page, older).click();
  await expect(radio(page, older)).toBeChecked();
  await expect(radio(page, older)).toBeInViewport({ ratio: 1 });
  await expect(figure(page, `Amount due · ${MERCY.title}`)).toBeVisible();
});

test('the only year there is stands as plain text', async ({ page }) => {
  // These records lie within one year, so there is no other to switch to.
  await open(page, '/tax-summary', () => physician(TODAY, 1));
  await expect(page.getByText('2026', { exact: true })).toBeVisible();
  await expect(page.getByRole('tab', { name: '2026' })).toHaveCount(0);
});

/**
 * The package is for the year before the one on the clock, and its name also gives the day on
 * which it was made.
 */
const PACKAGE = '2025 accountant package, made Mar 10, 2026';

test('the accountant’s archive has the figures of the screen', async ({ page }) => {
  await open(page, '/reports');
  await button(page, 'Accountant package').click();
  const name = await figure(page, 'Deductible business expenses').getAttribute('aria-label');
  // The match has to end in a digit, so punctuation behind the amount is left out: “$1,234.50,”
  // gives “$1,234.50”.
  const total = /\$[\d,.]+\d/.exec(name ?? '')?.[0] ?? '';
  const download = await share(page, 'Zip');
  expect(download.suggestedFilename()).toBe(`${PACKAGE}.zip`);
  const files = unzipSync(await readFile(await download.path()));
  // The first five entries, in the order in which the archive lists them; others may follow.
  expect(Object.keys(files).slice(0, 5)).toEqual([
    `${PACKAGE}.html`,
    'receipts.csv',
    'mileage.csv',
    'schedule-c.csv',
    'work-by-state.csv',
  ]);
  // The CSV has bare numbers, where $1,234.50 is 1234.50, while the page writes the amount as the
  // screen does.
  expect(strFromU8(files['schedule-c.csv']!)).toContain(total.replace(/[$,]/g, ''));
  expect(strFromU8(files[`${PACKAGE}.html`]!)).toContain(total);
});

test('an archive that finds no room says so, and leaves nothing behind', async ({ page }) => {
  await open(page, '/accountant-package');
  // Makes the browser look full once the app has loaded: 999 of 1,000 bytes are used, and storing
  // a key that ends in .zip fails. Other keys go on to the real put, so the rest can still be
  // saved.
  await page.evaluate(() => {
    navigator.storage.estimate = async () => ({ quota: 1_000, usage: 999 });
    const put = IDBObjectStore.prototype.put;
    IDBObjectStore.prototype.put = function (file, key) {
      if (String(key).endsWith('.zip')) {
        throw new DOMException('No space left', 'QuotaExceededError');
      }
      // The real put needs its object store as this, or the browser rejects the call.
      return put.call(this, file, key);
    };
  });
  await button(page, 'Zip').click();
  await expect(page.getByRole('dialog').getByText('Export failed')).toBeVisible();
  await expect(page.getByText(/^Your phone's storage is full\./)).toBeVisible();
  await button(page, 'OK').click();
  // The failure must not leave the button disabled, and another export has to work after it.
  await expect(button(page, 'Zip')).toBeEnabled();
  expect((await share(page, 'CSV')).suggestedFilename()).toBe(`${PACKAGE}.csv`);
});
