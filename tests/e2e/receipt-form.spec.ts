/*
 * Drives the receipt form through its ways in: by hand, from a draft, from a charge, and as an
 * edit of a saved receipt. A physician's data and two merchant rules are stored before each test,
 * and a test that needs other data stores its own before it opens a page. The chips and the
 * questions are checked on the screen, and what was saved is read from the stored state.
 */
import { expect, type Page } from '@playwright/test';
import type { Receipt } from '@/domain/records/receipt';
import { test } from '../browser-test';
import { physician } from '../physician';
import { andSave } from './stored-files';
import { storedState, storeState } from './stored-state';

const TODAY = '2026-03-10';
const SHIFT = 'shift_24314_0_0';
/**
 * "Personal" shows that the rule is at work: the same form turns to "Tax-deductible" as soon as
 * the merchant is one without a rule, as "Uber Eats" below.
 */
const UBER_RULE = {
  merchantKey: 'uber',
  category: 'ground',
  classification: 'personal',
  updatedAt: `${TODAY}T00:00:00Z`,
};

test.beforeEach(async ({ context }) => {
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  // Takes "personal" over from the Uber rule; merchant and category are its own.
  const fuelAtHertz = { ...UBER_RULE, merchantKey: 'hertz', category: 'fuel' };
  await storeState(context, { ...physician(TODAY), merchantRules: [UBER_RULE, fuelAtHertz] });
});

const receipts = async (page: Page) => (await storedState(page)).receipts as Receipt[];
const chip = (page: Page, name: string) => page.getByRole('radio', { name });
const field = (page: Page, name: string) => page.getByRole('textbox', { name });
const save = (page: Page) => page.getByRole('button', { name: 'Save receipt' });

test('a receipt is entered by hand, filed by the rules for its merchant, and saved once', async ({
  page,
}) => {
  await page.goto(`/receipt/new?mode=quick&shiftId=${SHIFT}`);
  await expect(field(page, 'Amount')).toBeFocused();
  await field(page, 'Amount').fill('23.17');

  // A locator is looked up anew at each use, so this one also serves the second form further down.
  const merchant = field(page, 'Merchant');
  await merchant.fill('Uber');
  await expect(chip(page, 'Rideshare / Taxi')).toBeChecked();
  await page.getByRole('button', { name: 'More details' }).click();
  await expect(chip(page, 'Personal')).toBeChecked();
  // The dinner is no ride, and the day's rules hold again.
  await merchant.fill('Uber Eats');
  await expect(chip(page, 'Meals')).toBeChecked();
  await expect(chip(page, 'Tax-deductible')).toBeChecked();
  await merchant.fill('Hertz');
  await expect(chip(page, 'Fuel')).toBeChecked();
  // The bare name is taken for the airline, but "United Cantina" is a meal. A match on the first
  // word alone would file both as airfare.
  await merchant.fill('United');
  await expect(chip(page, 'Airfare')).toBeChecked();
  await merchant.fill('United Cantina');
  await expect(chip(page, 'Meals')).toBeChecked();
  // What the user picks stays, whatever is typed.
  await chip(page, 'Airfare').click();
  // The Uber rule would choose "Rideshare / Taxi" here, as it did above, if the user's pick did
  // not come first.
  await merchant.fill('Uber');
  await expect(chip(page, 'Airfare')).toBeChecked();

  const before = (await receipts(page)).length;
  // The double click must give one receipt. A new one goes to the front of the list, so the first
  // is the one just saved, and the rest must number as many as before.
  await andSave(page, () => save(page).dblclick());
  const [saved, ...others] = await receipts(page);
  expect(others).toHaveLength(before);
  expect(saved).toMatchObject({
    merchant: 'Uber',
    amountCents: 2317,
    date: TODAY,
    source: 'manual',
  });
  expect((await storedState(page)).allocations).toContainEqual(
    expect.objectContaining({ receiptId: saved?.id, shiftId: SHIFT, amountCents: 2317 }),
  );
  await expect(save(page)).toBeHidden();

  // The same $23.17 on the same day, with the merchant in small letters: the search for duplicates
  // must not depend on the case.
  await page.goto('/receipt/new?mode=quick&amountCents=2317');
  await merchant.fill('uber');
  await expect(page.getByText('Possible duplicate')).toBeVisible();
  // With a possible duplicate, this click opens a question instead of saving. "Cancel" leaves the
  // count at one more than at the start, and the form stays open with what was typed.
  await save(page).click();
  await page.getByRole('button', { name: 'Cancel' }).click();
  expect(await receipts(page)).toHaveLength(before + 1);
  // Nothing is saved yet.
  await page.getByRole('button', { name: 'Today, back' }).click();
  await page.getByRole('button', { name: 'Keep editing' }).click();
  await save(page).click();
  await andSave(page, () => page.getByRole('button', { name: 'Save anyway' }).click());
  // One receipt from the first form and one from this one, saved after "Save anyway".
  expect(await receipts(page)).toHaveLength(before + 2);
});

test('only what was read with doubt keeps a draft from being saved', async ({ page }) => {
  await page.goto('/receipt/confirm?draftId=draft_read');
  await expect(page.getByText('Confirm 2 highlighted fields to save.')).toBeVisible();
  await expect(save(page)).toBeDisabled();
  // Amount and Type are the two highlighted fields. Save stays disabled until both are confirmed,
  // so it is checked again after the first.
  await page.getByRole('button', { name: 'Confirm Amount' }).click();
  await expect(chip(page, 'Personal')).toBeChecked();
  await expect(save(page)).toBeDisabled();
  // The rule's type is a guess too.
  await page.getByRole('button', { name: 'Confirm Type · from past receipts' }).click();
  await andSave(page, () => save(page).click());

  const state = await storedState(page);
  // What was first read stays with the receipt under "original", next to the values that were
  // saved.
  expect((state.receipts as Receipt[])[0]).toMatchObject({
    draftId: 'draft_read',
    merchant: 'Uber',
    classification: 'personal',
    original: { values: { amountCents: 2317 } },
  });
  expect(state.drafts).toHaveLength(1);
  // An old link to the draft must not offer the form again, or the receipt could be saved twice.
  await page.goto('/receipt/confirm?draftId=draft_read');
  await expect(page.getByText('This draft was already saved or dismissed.')).toBeVisible();
});

test('what was added for a cost that comes back asks whether it is deducted', async ({
  context,
  page,
}) => {
  const state = physician(TODAY);
  const [draft] = state.drafts;
  // A confidence of 0.9 is enough for the form not to ask: for Netflix, Save opens once Amount and
  // Type are confirmed, with no question about merchant or category.
  const read = <Value>(value: Value) => ({ value, confidence: 0.9 });
  const added = (merchant: string, category: string) => ({
    ...draft,
    id: merchant,
    fields: { ...draft?.fields, merchant: read(merchant), category: read(category) },
    autoAdded: { seriesId: merchant, dueDate: TODAY },
  });
  // Netflix has no rule, so its type is a guess that the user must confirm. Uber has one, which
  // gives the type.
  const drafts = [added('Netflix', 'other'), added('Uber', 'ground')];
  await storeState(context, { ...state, drafts, merchantRules: [UBER_RULE] });
  await page.goto('/receipt/confirm?draftId=Netflix');
  await expect(chip(page, 'Tax-deductible')).toBeChecked();
  await page.getByRole('button', { name: 'Confirm Amount' }).click();
  // "Tax-deductible" is already chosen, but as a suggestion; confirming the amount does not
  // confirm it.
  await expect(save(page)).toBeDisabled();
  await page.getByRole('button', { name: 'Confirm Type' }).click();
  await expect(save(page)).toBeEnabled();

  // The user has said before what this merchant is.
  await page.goto('/receipt/confirm?draftId=Uber');
  await expect(chip(page, 'Personal')).toBeChecked();
});

test('a charge opens as what it is paid for, and asks about receipts of a week and from abroad', async ({
  context,
  page,
}) => {
  const state = physician(TODAY);
  const charge = (id: string, description: string, amountCents: number) => ({
    id,
    description,
    amountCents,
    date: TODAY,
    importedAt: `${TODAY}T08:00:00Z`,
  });
  // Paid in Canadian dollars: 47.61 on the receipt and 34.80 on the charge, four days later. The
  // amounts can't be compared, so the merchant has to give the match, although the charge writes
  // it without accents.
  const dinner = {
    ...state.receipts[0],
    id: 'dinner',
    merchant: 'Café Lumière',
    amountCents: 4761,
    currency: 'CAD',
    date: '2026-03-06',
  };
  // The amount is that of the charge to the cent, but the charge comes nine days later and names
  // the hotel otherwise. The form must still point to this receipt.
  const week = {
    ...dinner,
    id: 'week',
    merchant: 'Hotel in Duluth',
    amountCents: 65_517,
    currency: 'USD',
    date: '2026-03-01',
    category: 'lodging',
  };
  await storeState(context, {
    ...state,
    receipts: [...state.receipts, dinner, week],
    transactions: [
      charge('week', 'RESIDENCE INN DULUTH', 65_517),
      charge('premium', 'MEDPRO GROUP 8004633776', 185_000),
      charge('health', 'KAISER DUES', 64_000),
      charge('dinner', 'CAFE LUMIERE TORONTO ON', 3480),
    ],
  });
  await page.goto('/receipt/new?transactionId=premium');
  await expect(chip(page, 'Tax-deductible')).toBeChecked();
  // The type is filled in from the charge's description, and still has to be confirmed.
  await expect(page.getByRole('button', { name: 'Confirm Type' })).toBeVisible();

  // The tax summary deducts what is entered there of these.
  await page.goto('/receipt/new?transactionId=health&deduct=confirm');
  // Shows that the form is drawn. Without this wait, the check that the chip is not chosen could
  // pass on a page that is still empty.
  await expect(page.getByRole('button', { name: 'Confirm Merchant' })).toBeVisible();
  await expect(chip(page, 'Tax-deductible')).not.toBeChecked();

  await page.goto('/receipt/new?transactionId=week');
  await expect(page.getByText('Hotel in Duluth · $655.17 on Mar 1.')).toBeVisible();

  await page.goto('/receipt/new?transactionId=dinner');
  // Merchant and category are taken from the charge, so both are confirmed before the form is
  // saved.
  await page.getByRole('button', { name: 'Confirm Merchant' }).click();
  await page.getByRole('button', { name: 'Confirm Category' }).click();
  await save(page).click();
  await expect(
    page.getByText(
      'A receipt with the same merchant and another currency exists around this date.',
    ),
  ).toBeVisible();
});

test('a date from abroad that fits both ways is confirmed once the currency is known', async ({
  context,
  page,
}) => {
  const { drafts } = physician(TODAY);
  const [draft] = drafts;
  // "03/04/2026" is March 4 with the month first, and April 3 with the day first.
  const date = { value: '2026-03-04', confidence: 0.9 };
  const foreign = {
    ...draft,
    fields: { ...draft?.fields, date },
    rawText: '03/04/2026 total 9.00',
  };
  await storeState(context, { ...physician(TODAY), drafts: [foreign] });
  await page.goto('/receipt/confirm?draftId=draft_read');
  const confirmDate = page.getByRole('button', { name: 'Confirm Date' });
  await expect(page.getByText('Confirm 1 highlighted field to save.')).toBeVisible();
  // With pounds the day may come first, so the date is in doubt in spite of its confidence: the
  // count goes from 1 to 2, and back to 1 once the date is confirmed.
  await chip(page, 'GBP').click();
  await expect(page.getByText('Confirm 2 highlighted fields to save.')).toBeVisible();
  await confirmDate.click();
  await expect(page.getByText('Confirm 1 highlighted field to save.')).toBeVisible();
});

test('pounds are not saved as dollars without a question', async ({ context, page }) => {
  const [draft] = physician(TODAY).drafts;
  // The pound sign stands in the raw text alone; the draft's fields are left as they were.
  const foreign = { ...draft, rawText: 'Total £9.00' };
  await storeState(context, { ...physician(TODAY), drafts: [foreign] });
  await page.goto('/receipt/confirm?draftId=draft_read');
  await expect(page.getByRole('button', { name: 'Confirm Currency' })).toBeVisible();
  await expect(page.getByText('Confirm 2 highlighted fields to save.')).toBeVisible();
  // Picking a currency counts as confirming it, so the count falls from 2 to 1 without a further
  // click.
  await chip(page, 'GBP').click();
  await expect(page.getByText('Confirm 1 highlighted field to save.')).toBeVisible();
});

test('an edit saves what the user changed, and nothing else', async ({ page }) => {
  // The stored state is read through the page, so a screen of the app has to be open first.
  await page.goto('/settings');
  const [before] = await receipts(page);
  await page.goto(`/receipt/new?id=${before?.id}`);
  await expect(page.getByText('Edit receipt')).toBeVisible();
  // Text that is no amount counts as a missing one, and is not cut down to 12.
  await field(page, 'Amount').fill('12x');
  await expect(page.getByText('Add amount to save.')).toBeVisible();
  await field(page, 'Amount').fill('99.50');
  await andSave(page, () => page.getByRole('button', { name: 'Save changes' }).click());

  const after = (await receipts(page)).find(({ id }) => id === before?.id);
  // Spreading the old receipt first makes this fail if the edit drops or changes a field other
  // than these three.
  expect(after).toMatchObject({
    ...before,
    amountCents: 9950,
    updatedAt: expect.any(String),
    userEditedAt: expect.any(String),
  });
  expect(after?.history).toHaveLength(1);
});
