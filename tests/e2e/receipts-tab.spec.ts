/*
 * Drives the receipts list in a browser: searching, filtering, selecting several, linking and
 * swiping. A hook before the tests fixes the clock, stores the records of one made-up user and
 * opens the list, so the counts expected below are those of that data: 24 receipts, of which 4 are
 * unmatched. The steps of a test build on one another, since a chosen chip or filter stays in
 * force until a later step changes it.
 */
import { expect, type Page } from '@playwright/test';
import type { Receipt } from '@/domain/records/receipt';
import { test } from '../browser-test';
import { dragFinger, tapPlaceOf } from '../gallery/finger';
import { physician } from '../physician';
import { andSave } from './stored-files';
import { storedState, storeState } from './stored-state';

const TODAY = '2026-03-10';

test.beforeEach(async ({ context, page }) => {
  // Date and records come before the page is opened, so the app starts with both in place.
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(context, physician(TODAY, 1));
  await page.goto('/receipts');
});

const chip = (page: Page, name: RegExp) => page.getByRole('radio', { name });
/**
 * A receipt's name ends in its amount, as in “…, $44.27”, which tells it from buttons such as
 * “Filters”. During a selection the receipts are checkboxes, so the test of that has a locator of
 * its own.
 */
const rows = (page: Page) => page.getByRole('button', { name: /, \$[\d,.]+$/ });

test('receipts are found by words, status, amount and category, one condition at a time', async ({
  page,
}) => {
  await expect(chip(page, /^All/)).toHaveAccessibleName('All, 24');
  const search = page.getByRole('searchbox', { name: 'Search receipts' });
  await search.fill('uber');
  await expect(rows(page)).toHaveCount(3);
  // The counts on the chips follow the search: of the three receipts found, one is unmatched.
  await expect(chip(page, /^Unmatched/)).toHaveAccessibleName('Unmatched, 1');
  await chip(page, /^Unmatched/).click();
  await expect(rows(page)).toHaveCount(1);
  // Clearing the words leaves the chip chosen, so the 4 unmatched receipts come back and not all
  // 24.
  await page.getByRole('button', { name: 'Clear Search receipts' }).click();
  await expect(rows(page)).toHaveCount(4);

  await page.getByRole('button', { name: 'Filters' }).click();
  await page.getByLabel('Min amount').fill('25');
  await page.getByRole('radio', { name: 'Rideshare / Taxi' }).click();
  await page.getByRole('button', { name: 'Done' }).last().click();
  // Amount and category make two; the Unmatched chip, still chosen, isn't counted.
  await expect(page.getByRole('button', { name: 'Filters, 2' })).toBeVisible();
  await page.getByRole('button', { name: 'Remove filter Rideshare / Taxi' }).click();
  await expect(rows(page).first()).toBeVisible();

  await search.fill('nowhere');
  await page.getByRole('button', { name: 'Clear filters' }).click();
  await expect(search).toHaveValue('');
  await expect(chip(page, /^All/)).toHaveAccessibleName('All, 24');
});

test('several receipts are matched or deleted at once', async ({ page }) => {
  await chip(page, /^Unmatched/).click();
  await page.getByRole('button', { name: 'Select' }).click();
  await expect(page.getByRole('button', { name: 'Auto-match' })).toBeDisabled();
  const options = page.getByRole('checkbox', { name: /, \$[\d,.]+$/ });
  await options.nth(0).click();
  await options.nth(1).click();
  await expect(options.nth(1)).toBeChecked();
  // What a search hides stays selected, and the user hears of it.
  const search = page.getByRole('searchbox', { name: 'Search receipts' });
  await search.fill('shell');
  await expect(page.getByText('2 selected, 1 hidden')).toBeVisible();
  await search.clear();
  // Without exact, the longer text that tells of hidden ones would match too.
  await expect(page.getByText('2 selected', { exact: true })).toBeVisible();
  await page.getByRole('button', { name: 'Auto-match' }).click();
  await expect(page.getByText('Linked 1 of 2')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  // One of the two found its shift, so 4 unmatched less 1 leaves 3. They are buttons again, which
  // shows that the selection has ended.
  await expect(rows(page)).toHaveCount(3);
  await expect(page.getByText('Tap receipts to select them')).toBeHidden();

  // A long press picks the first one; what the sheet offers is done once it has closed.
  await rows(page).nth(0).click({ delay: 700 });
  await page.getByRole('button', { name: 'More actions' }).click();
  await page.getByRole('button', { name: 'Delete' }).click();
  await expect(page.getByText('Delete 1 receipt?')).toBeVisible();
  await andSave(page, () => page.getByRole('button', { name: 'Delete' }).last().click());
  // 24 less the one deleted; linking took none away.
  expect((await storedState(page)).receipts as Receipt[]).toHaveLength(23);
});

test('who links a receipt can add the next one at once', async ({ page }) => {
  const undo = page.getByRole('button', { name: /^Undo: Shell linked/ });
  const add = page.getByRole('button', { name: 'Add receipt' });
  await page.getByRole('button', { name: /^Shell, Mar/ }).click();
  await page
    .getByRole('button', { name: /^Link to / })
    .first()
    .click();
  await page.goBack();
  await expect(add).toBeVisible();
  // A busy browser takes a moment longer than a finger to move the message.
  const gap = async () => {
    const [above, below] = [await undo.boundingBox(), await add.boundingBox()];
    return above && below ? below.y - above.y - above.height : NaN;
  };
  await expect.poll(gap).toBeGreaterThan(0);
  await tapPlaceOf(page, add);
  await expect(page.getByRole('heading', { name: 'Add receipt' })).toBeVisible();
  // The message still stands, so the tap went to the button and not to Undo.
  await expect(undo).toBeVisible();
});

test('a swipe links a receipt to its shift, or dismisses it until that is undone', async ({
  page,
}) => {
  const row = (merchant: string) => page.getByRole('button', { name: `${merchant}, Mar` });
  // A negative distance drags to the left. The trial click waits until the row is visible, still
  // and able to take a click, but doesn't click it.
  const swipe = async (merchant: string, right: number) => {
    // Once it has come to rest after the last change of the list.
    await row(merchant).click({ trial: true });
    await dragFinger(page, row(merchant), { right });
  };
  // Under this chip a receipt that is dealt with leaves the list, which shows that a swipe took
  // effect.
  await chip(page, /^Unmatched/).click();
  await swipe('Shell', -250);
  await expect(row('Shell')).toBeHidden();
  await page.getByRole('button', { name: 'Undo' }).click();
  await expect(row('Shell')).toBeVisible();

  await swipe('Shell', -250);
  await expect(row('Shell')).toBeHidden();
  await swipe('Airport Parking', 250);
  await expect(row('Airport Parking')).toBeHidden();
  // An Undo of the first swipe would seem to be one of the second.
  await expect(page.getByRole('button', { name: 'Undo' })).toBeHidden();
});
