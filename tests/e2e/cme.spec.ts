/*
 * Checks how logged courses count towards each licence's required hours, and that a course fee
 * ends up in the receipts at most once. `open` seeds the state and loads a path. The tests then
 * work the forms and compare both the screen and the stored records, which `receipts` and
 * `activities` read back. A stored list is read only after `andSave` has wrapped the click that
 * changes it.
 */
import { expect, type Page } from '@playwright/test';
import type { CmeActivity } from '@/domain/records/cme-activity';
import type { Credential } from '@/domain/records/credential';
import type { Receipt } from '@/domain/records/receipt';
import { test } from '../browser-test';
import { physician } from '../physician';
import { andSave } from './stored-files';
import { storedState, storeState } from './stored-state';

const TODAY = '2026-03-10';
const stamps = { createdAt: `${TODAY}T12:00:00.000Z`, updatedAt: `${TODAY}T12:00:00.000Z` };

/**
 * The id is built from the state, so two licences of the same state would collide.
 */
const license = (state: Credential['state'], expiresOn?: string): Credential => ({
  id: `license_${state}`,
  type: 'state_license',
  state,
  expiresOn,
  ...stamps,
});

/**
 * It has a fee of $895.00 but no `receiptId`, so nothing in the receipts stands for that fee.
 */
const boardReview: CmeActivity = {
  id: 'cme_review',
  title: 'Board review',
  provider: 'ACEP',
  completedOn: '2026-02-20',
  credits: 24.5,
  category: 'ama_pra_1',
  topics: [],
  feeCents: 89_500,
  ...stamps,
};

/**
 * `state` is spread last and replaces whole lists. The receipts of the physician are emptied by
 * default, so any receipt found later was made by the test itself.
 */
async function open(page: Page, path: string, state: object = {}) {
  await page.context().clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(page.context(), {
    ...physician(TODAY, 1),
    receipts: [],
    allocations: [],
    credentials: [license('AK', '2026-08-31'), license('CO', '2027-04-30')],
    cmeActivities: [],
    ...state,
  });
  await page.goto(path);
}

/**
 * Exact, unlike `field`, which also finds a text box by part of its name.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const field = (page: Page, name: string) => page.getByRole('textbox', { name });
const ring = (page: Page, name: string | RegExp) => page.getByRole('progressbar', { name });
const receipts = async (page: Page) => (await storedState(page)).receipts as Receipt[];
const activities = async (page: Page) => (await storedState(page)).cmeActivities as CmeActivity[];

test('a course that is logged once counts for two licences, and its fee stands once in the receipts', async ({
  page,
}) => {
  await open(page, '/cme');
  await expect(ring(page, 'Alaska · MD CME, 0 of 50 h, Behind')).toBeVisible();
  await button(page, 'Log CME').click();
  await expect(page.getByText('Add the course or activity title to save.')).toBeVisible();
  await field(page, 'Course or activity').fill('Safe prescribing');
  await field(page, 'Provider').fill('ACEP');
  // Chosen for the rounding: 49.9 of 50 is 99.8 percent, which must show as 99% and not as a
  // finished 100%.
  await field(page, 'Credits').fill('49.9');
  await page.getByRole('checkbox', { name: 'Opioids & controlled substances' }).click();
  await field(page, 'Fee').fill('895');
  await expect(page.getByRole('switch', { name: 'Add fee to tax expenses' })).toBeChecked();

  // The wait starts before the click, or the event could fire with nobody listening.
  const choosing = page.waitForEvent('filechooser');
  await button(page, 'From photos').click();
  const photo = await page.screenshot({ type: 'jpeg' });
  await (await choosing).setFiles({ name: 'card.jpg', mimeType: 'image/jpeg', buffer: photo });
  await expect(button(page, 'Retake certificate')).toBeVisible();
  // The list below has a button of the same name, so the last one is meant. The double click
  // checks that a second tap stores no second course or receipt.
  await andSave(page, () => button(page, 'Log CME').last().dblclick());

  await expect(ring(page, 'Alaska · MD CME, 49.9 of 50 h, On track')).toContainText('99%');
  // Colorado has no target to measure against, so its ring gives only the hours and sends the
  // reader to the board.
  await expect(ring(page, 'Colorado · MD CME, 49.9 h logged, Check with board')).toBeVisible();
  const [fee, ...others] = await receipts(page);
  expect(others).toEqual([]);
  const notes = 'CME: Safe prescribing';
  expect(fee).toMatchObject({ merchant: 'ACEP', amountCents: 89_500, notes });
  const [logged] = await activities(page);
  expect(logged).toMatchObject({ receiptId: fee?.id, certificate: { mimeType: 'image/jpeg' } });

  await page.getByRole('button', { name: /^Safe prescribing/ }).click();
  await expect(page.getByText(/^The fee was added to Receipts/)).toBeVisible();
  // The receipt that the course itself made must not be taken for a duplicate of its fee.
  await expect(page.getByText('Possible duplicate')).toHaveCount(0);
  await field(page, 'Credits').fill('50');
  await andSave(page, () => button(page, 'Save').click());
  await expect(ring(page, 'Alaska · MD CME, 50 of 50 h, Done')).toContainText('100%');
  // The whole record is compared, so an edit that leaves the fee alone may not touch the receipt
  // either.
  expect(await receipts(page)).toEqual([fee]);
  const { certificate, receiptId, topics } = logged ?? {};
  // An array given to `toMatchObject` must also have the same length, so this proves that the edit
  // made no second activity.
  expect(await activities(page)).toMatchObject([{ certificate, receiptId, topics, credits: 50 }]);
});

test('a fee that somebody else paid is no deduction, also after the course was edited', async ({
  page,
}) => {
  await open(page, '/cme/cme_review', { cmeActivities: [boardReview] });
  // A stored course with a fee and no receipt opens with the switch off. Were it on, saving a note
  // would add the fee as an expense.
  await expect(page.getByRole('switch', { name: 'Add fee to tax expenses' })).not.toBeChecked();
  await field(page, 'Notes').fill('Certificate is in the mail');
  await andSave(page, () => button(page, 'Save').click());
  expect(await receipts(page)).toEqual([]);
  expect(await activities(page)).toMatchObject([{ notes: 'Certificate is in the mail' }]);

  await page.getByRole('button', { name: /^Board review/ }).click();
  await button(page, 'Delete activity').click();
  await andSave(page, () => button(page, 'Delete').click());
  await expect(page.getByText('No CME logged yet')).toBeVisible();
  await page.goto('/cme/cme_review');
  await expect(page.getByText('Activity not found')).toBeVisible();
});

test('a fee whose receipt came long before the course is not deducted a second time', async ({
  page,
}) => {
  // Same amount as the fee, but seven months before today. The merchant has words in common with
  // the course title and none with the provider typed below.
  const paid = {
    ...physician(TODAY, 1).receipts[0],
    merchant: 'ACEP Scientific Assembly',
    amountCents: 89_500,
    date: '2025-08-02',
  };
  await open(page, '/cme/new', { receipts: [paid] });
  await field(page, 'Course or activity').fill('Scientific Assembly');
  await field(page, 'Provider').fill('American College of Emergency Physicians');
  await field(page, 'Credits').fill('18');
  await field(page, 'Fee').fill('895');
  await expect(page.getByText('ACEP Scientific Assembly · $895.00 on Aug 2, 2025.')).toBeVisible();
  // Saving with the switch on brings up a question first. Cancelling it returns to the form, where
  // the switch can be turned off.
  await button(page, 'Log CME').click();
  await button(page, 'Cancel').click();
  await page.getByRole('switch', { name: 'Add fee to tax expenses' }).click();
  await expect(page.getByText('Possible duplicate')).toHaveCount(0);
  await andSave(page, () => button(page, 'Log CME').click());
  expect(await receipts(page)).toEqual([paid]);
});

test('nor is one whose paper turns up long after the course was logged', async ({ page }) => {
  const fee = {
    ...physician(TODAY, 1).receipts[0],
    merchant: 'ACEP',
    amountCents: 89_500,
    date: '2025-08-02',
  };
  // The receipt already belongs to a course, and the paper opened next is for the same payment.
  const cmeActivities = [{ ...boardReview, receiptId: fee.id }];
  const paper = '/receipt/new?merchant=ACEP&amountCents=89500&date=';
  // April 11 is 113 days before the receipt of August 2, and the warning must still come.
  await open(page, `${paper}2025-04-11`, { receipts: [fee], cmeActivities });
  await expect(page.getByText('ACEP · $895.00 on Aug 2.')).toBeVisible();
  // A subscription costs the same each month.
  await page.goto(`${paper}2025-09-02`);
  // Waits for the form to be filled. On a page still loading, the check for no warning would pass
  // without proving anything.
  await expect(field(page, 'Merchant')).toHaveValue('ACEP');
  await expect(page.getByText('Possible duplicate')).toHaveCount(0);
});

test('the card of a state whose rule nobody has checked says so, and links nowhere', async ({
  page,
}) => {
  await open(page, '/cme', { credentials: [license('CO', '2027-04-30')] });
  await expect(page.getByText('Unverified')).toBeVisible();
  await expect(page.getByText('Not yet checked against the source')).toBeVisible();
  await button(page, 'Rule details').click();
  await expect(page.getByText(/^VERIFY: Colorado Medical Board rules as bundled/)).toBeVisible();
  await expect(page.getByRole('link')).toHaveCount(0);
});

test('the rules of the boards are fetched after the first screen', async ({ page }) => {
  const withRules: string[] = [];
  // Set before the page opens, so that the scripts of the first load are seen too.
  page.on('response', async (response) => {
    if (!response.url().endsWith('.js')) return;
    const text = await response.text();
    // The name of one board marks a script that contains the rules. No licence here is from
    // Kentucky, so the name can't come from the seeded state.
    if (text.includes('Kentucky Board of Medical Licensure')) withRules.push(response.url());
  });
  await open(page, '/cme');
  await expect(ring(page, /^Alaska/)).toBeVisible();
  // Polled, since script bodies are read asynchronously. The list must hold exactly one file, the
  // one for later routes.
  await expect.poll(() => withRules).toEqual([expect.stringContaining('/later-routes-')]);
});
