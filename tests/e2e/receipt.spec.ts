/*
 * Follows receipts through what happens to them once they are stored: linked to shifts, split,
 * claimed, corrected and deleted, with the merchant rules and card charges that bear on them. The
 * clock and the window are set before each test, and each test stores its own state before it
 * opens a page. Amounts are typed in dollars and stored in cents, so $300 on the screen is 30,000
 * in a share. Screens that were left can stay in the page, hidden, which is why many checks ask
 * what is visible.
 */
import { expect, type Page } from '@playwright/test';
import type { Allocation } from '@/domain/records/allocation';
import type { MerchantRule } from '@/domain/records/merchant-rule';
import type { Receipt } from '@/domain/records/receipt';
import { test } from '../browser-test';
import { physician } from '../physician';
import { andSave } from './stored-files';
import { storedState, storeState } from './stored-state';

const TODAY = '2026-03-10';
/** A rental car of $417.55 that no shift holds yet, and a hotel that the user has corrected. */
const CAR = 'receipt_24314_0_1';
const HOTEL = 'receipt_24314_0_2';

/**
 * Exact, because the names contain one another: "Delete" would also find "Delete receipt", and
 * "Save" would find "Save changes".
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true });
/** A text on the uppermost screen; those beneath it are still there, and hidden. */
const shown = (page: Page, text: string) =>
  page.getByText(text, { exact: true }).filter({ visible: true });
const heading = (page: Page, name: string | RegExp) => page.getByRole('heading', { name });
/**
 * Found by its beginning, since the name goes on with what would be undone, as in "Undo: Shift
 * deleted".
 */
const undo = (page: Page) => page.getByRole('button', { name: /^Undo/ });
const radio = (page: Page, name: string) => page.getByRole('radio', { name, exact: true });
/**
 * Gives undefined once the receipt is deleted, which a test below relies on.
 */
const stored = async (page: Page, id: string) =>
  ((await storedState(page)).receipts as Receipt[]).find((receipt) => receipt.id === id);
/**
 * The receipt's shares as pairs of shift and cents, in the order in which they are stored.
 */
const shares = async (page: Page, id: string) =>
  ((await storedState(page)).allocations as Allocation[])
    .filter(({ receiptId }) => receiptId === id)
    .map(({ shiftId, amountCents }) => [shiftId, amountCents]);

test.beforeEach(async ({ context, page }) => {
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  // The list of shifts draws what fits on the screen, so the height decides how many can be ticked
  // without scrolling.
  await page.setViewportSize({ width: 390, height: 2_000 });
});

test('a receipt is a tap away from its shift, and back', async ({ context, page }) => {
  await storeState(context, physician(TODAY));
  await page.goto('/');
  await page.getByRole('button', { name: /^Hertz, Mar 2/ }).click();
  await expect(shown(page, 'Unmatched')).toBeVisible();
  await button(page, 'Link to ED day shift · Lakeshore General · Mar 2').click();
  // Undo must bring back "Unmatched" before the same link is made again, this time to stay.
  await undo(page).click();
  await expect(shown(page, 'Unmatched')).toBeVisible();

  await button(page, 'Link to ED day shift · Lakeshore General · Mar 2').click();
  await expect(shown(page, 'Matched')).toBeVisible();
  await page
    .getByRole('button', { name: /^ED day shift · Lakeshore General · Mar 2, \$417.55/ })
    .click();
  await page.getByRole('button', { name: /^Hertz, Mar 2, \$417.55/ }).click();
  await button(page, 'Unlink all').click();
  await expect(
    shown(page, 'Unlinked from ED day shift · Lakeshore General · Mar 2. Back in unmatched.'),
  ).toBeVisible();

  // The receipt must not go back to a shift that is gone.
  await page.goBack();
  // The shift's screen and the receipt's each have an "Edit", and one that is hidden must not be
  // taken.
  await button(page, 'Edit').filter({ visible: true }).click();
  await button(page, 'Delete shift').click();
  await button(page, 'Delete').click();
  // The Undo of the unlinking has to give way to that of the deletion at once. The short timeout
  // keeps the test from passing just because the first one ran out in the meantime.
  await expect(undo(page)).toHaveCount(1, { timeout: 1_000 });
  await expect(undo(page)).toHaveAccessibleName('Undo: Shift deleted');
});

test('a receipt is split over shifts', async ({ context, page }) => {
  // Two years of shifts, so that the list is far longer than the screen.
  await storeState(context, physician(TODAY, 24));
  await page.goto(`/match/${CAR}`);
  const ticks = page.getByRole('checkbox');
  const amounts = page.getByRole('textbox', { name: 'Allocated amount' });
  const save = button(page, 'Save');
  await ticks.nth(0).click();
  await ticks.nth(2).click();
  // Half of $417.55 is $208.775. The first share gets the odd cent, $208.78, and the other
  // $208.77.
  await expect(amounts.first()).toHaveValue('208.78');
  // $300.00 and the other share's $208.77 make $508.77, which is $91.22 more than the receipt.
  // Changing one share leaves the other as it is.
  await amounts.first().fill('300');
  await expect(page.getByText('Shares are $91.22 over the receipt total.')).toBeVisible();
  await expect(save).toBeDisabled();
  await amounts.last().fill('117.55');
  await expect(page.getByText('$417.55 of $417.55 allocated')).toBeVisible();

  // Of all shifts only those on the screen are drawn, and the ticked ones stay among those found.
  expect(await ticks.count()).toBeLessThan(80);
  await page.getByLabel('Search shifts').fill('mercy valley hospital · mar 16, 2025');
  // One shift is found by the search; the other two are the ticked ones, which must stay in reach.
  await expect(ticks).toHaveCount(3);
  await andSave(page, () => save.dblclick());
  await expect(shown(page, 'Hertz linked to 2 shifts')).toBeVisible();
  // The double click must leave one share for each ticked shift, not two.
  expect(await shares(page, CAR)).toEqual([
    ['shift_24314_0_0', 30_000],
    ['shift_24314_0_2', 11_755],
  ]);

  await button(page, 'Split / change: Shifts').click();
  // Nothing differs yet from what is stored, so there is nothing to save.
  await expect(save).toBeDisabled();
  // What was typed for the second stays with it.
  await page.getByRole('checkbox', { checked: true }).first().click();
  // One shift is left, and its share is now the whole receipt.
  await expect(amounts).toHaveValue('417.55');
  await page.getByRole('checkbox', { checked: true }).click();
  // No shift at all is a valid choice too: it can be saved, and removes the shares.
  await expect(page.getByText('Saving leaves this receipt unmatched.')).toBeVisible();
  await andSave(page, () => save.click());
  await expect(shown(page, 'Hertz unlinked')).toBeVisible();
  expect(await shares(page, CAR)).toEqual([]);
});

test('a refund lowers what its shifts hold', async ({ context, page }) => {
  const state = physician(TODAY);
  // The rental car's amount with its sign turned: a refund of $417.55.
  const receipts = state.receipts.map((one) =>
    one.id === CAR ? { ...one, amountCents: -41_755 } : one,
  );
  await storeState(context, { ...state, receipts });
  await page.goto(`/match/${CAR}`);
  const ticks = page.getByRole('checkbox');
  const amounts = page.getByRole('textbox', { name: 'Allocated amount' });
  await ticks.nth(0).click();
  await ticks.nth(1).click();
  // Shares of a refund are typed without a sign. Again $300.00 and $208.77 are $91.22 too much, so
  // the limit goes by size and not by sign.
  await amounts.first().fill('300');
  await expect(page.getByText('Shares are $91.22 over the receipt total.')).toBeVisible();
  // $300.00 and $17.55 make $317.55. Shares may stay below the total, so this can be saved.
  await amounts.last().fill('17.55');
  await expect(page.getByText('-$317.55 of -$417.55 allocated')).toBeVisible();
  await andSave(page, () => button(page, 'Save').click());
  // The shares take the sign of the receipt when they are stored.
  expect((await shares(page, CAR)).map(([, cents]) => cents)).toEqual([-30_000, -1_755]);
  await expect(shown(page, 'Matched')).toBeVisible();
  await expect(shown(page, '-$300.00')).toBeVisible();
});

test('a receipt is claimed, corrected and deleted, and no late Undo gets in the way', async ({
  context,
  page,
}) => {
  await storeState(context, physician(TODAY));
  await page.goto(`/receipt/${HOTEL}`);
  await button(page, 'Submitted').click();
  // The claim is not saved before the user has said how it was sent.
  await expect(page.getByText('Choose how you sent it to save.')).toBeVisible();
  await radio(page, 'Portal').click();
  await andSave(page, () => button(page, 'Save').dblclick());
  await expect(page.getByText('Sent via Portal on Mar 10')).toBeVisible();
  await expect(heading(page, 'Mark submitted')).toHaveCount(0);

  // Puts the amount that was first read, $603.70, back in place of the user's $653.70. The change
  // goes into the history like any other.
  await button(page, 'Revert Amount to original').click();
  await expect(heading(page, 'History · 6')).toBeVisible();
  await expect(
    page.getByLabel('Amount changed from $653.70 to $603.70 by You, just now'),
  ).toBeVisible();
  await button(page, 'Unlink all').click();
  // It was sent, so it is not back among those to match.
  await expect(
    shown(page, 'Unlinked from ED day shift · Lakeshore General · Mar 2.'),
  ).toBeVisible();
  await radio(page, 'Personal').click();
  // Long before its time is over.
  await expect(undo(page)).toHaveCount(0, { timeout: 2_000 });
  // A second click on the chosen type must not clear it: below, it is still personal, and set by
  // the user.
  await andSave(page, () => radio(page, 'Personal').click());
  await expect(page.getByText('Check · tap to confirm')).toHaveCount(0);
  const receipt = await stored(page, HOTEL);
  // Neither the new amount nor the unlinking may take back that the receipt was sent.
  expect(receipt).toMatchObject({
    amountCents: 60_370,
    classification: 'personal',
    classificationSetByUser: true,
    reimbursement: 'submitted',
    submittedOn: TODAY,
  });
  // The match above overlooks fields that it does not name, so a leftover "status" needs a check
  // of its own.
  expect(receipt).not.toHaveProperty('status');

  await button(page, 'Delete receipt').click();
  await andSave(page, () => button(page, 'Delete').click());
  expect(await stored(page, HOTEL)).toBeUndefined();
  await page.goto(`/receipt/${HOTEL}`);
  await expect(page.getByText('Receipt not found')).toBeVisible();
});

test('the private part of a bill is taken off it, and a bill that was paid back is not raised', async ({
  context,
  page,
}) => {
  await storeState(context, physician(TODAY));
  await page.goto(`/match/${HOTEL}`);
  const rest = page.getByText(/The rest counts as your own business cost/);
  await expect(page.getByText('$653.70 of $653.70 allocated', { exact: true })).toBeVisible();
  // Leaves $153.70 of the $653.70 on no shift, which the note explains.
  await page.getByRole('textbox', { name: 'Allocated amount' }).fill('500');
  await expect(rest).toHaveText(
    '$500.00 of $653.70 allocated. The rest counts as your own business cost. If it was private, take it off the amount.',
  );
  await button(page, 'Save').click();
  await expect(rest).toBeHidden();

  const amount = page.getByRole('textbox', { name: 'Amount' });
  await button(page, 'Edit').click();
  await amount.fill('500');
  await andSave(page, () => button(page, 'Save changes').click());
  // The lower total of $500.00 is just what the share already holds, so the share must not shrink
  // with it.
  expect((await shares(page, HOTEL)).map(([, cents]) => cents)).toEqual([50_000]);

  await button(page, 'Reimbursed').click();
  // The note belongs to a receipt that was paid back and is deducted all the same. It goes when
  // the type does.
  const deducted = page.getByText(/^Still deducted, /);
  await radio(page, 'Tax-deductible').click();
  await expect(deducted).toBeVisible();
  await radio(page, 'Reimbursable').click();
  await expect(deducted).toBeHidden();
  await button(page, 'Edit').click();
  const raised = page.getByText(/^This receipt was paid back/);
  // Waits until the form holds the stored amount; before that, the absence of the warning would
  // prove nothing.
  await expect(amount).toHaveValue('500.00');
  await expect(raised).toBeHidden();
  // $520.00 less the $500.00 paid back leaves the $20.00 that the message names.
  await amount.fill('520');
  await expect(raised).toHaveText(
    'This receipt was paid back with $500.00. To claim the other $20.00, enter it as a receipt of its own.',
  );
});

test('what one payer refused is deducted, and the other may still pay', async ({
  context,
  page,
}) => {
  const state = physician(TODAY);
  const [first, second] = state.shifts;
  // Two shares of $200.00 each, one refused and one still with its payer.
  const half = { receiptId: CAR, amountCents: 20_000, createdAt: `${TODAY}T08:00:00Z` };
  const halves = [
    { ...half, id: 'refused', shiftId: first!.id, reimbursement: 'none' as const },
    { ...half, id: 'open', shiftId: second!.id, reimbursement: 'submitted' as const },
  ];
  await storeState(context, { ...state, allocations: [...state.allocations, ...halves] });
  await page.goto(`/receipt/${CAR}`);
  const note = page.getByText(/^What no payer has paid back is deducted\. If one still pays/);
  await expect(radio(page, 'Reimbursable')).toBeChecked();
  await expect(note).toBeHidden();
  // The note needs both: a type that is deducted, and a share that may still be paid. "Reimbursed"
  // settles the second, so the note goes.
  await radio(page, 'Tax-deductible').click();
  await expect(note).toBeVisible();
  await button(page, 'Reimbursed').click();
  await expect(note).toBeHidden();
});

test('a photo that is on another phone is no empty frame', async ({ context, page }) => {
  const state = physician(TODAY);
  // A path on a phone, at which the browser finds no file.
  const imageUri = 'file:///document/receipts/elsewhere.jpg';
  const receipts = state.receipts.map((receipt) => ({ ...receipt, imageUri }));
  await storeState(context, { ...state, receipts });
  await page.goto(`/receipt/${CAR}`);
  await expect(page.getByText('This photo isn’t on this phone.')).toBeVisible();
  // Reading again needs the photo. Without it the receipt must stay as it is, and the user is told
  // so.
  await button(page, 'Re-read receipt').click();
  await expect(page.getByText('Photo not found. Your receipt is unchanged.')).toBeVisible();
});

test('saving a receipt goes on to it', async ({ context, page }) => {
  await storeState(context, physician(TODAY));
  await page.goto(`/receipt/${HOTEL}`);
  await button(page, 'Edit').click();
  await page.getByRole('textbox', { name: 'Merchant' }).fill('Holiday Inn');
  await button(page, 'Save changes').click();
  await expect(heading(page, 'Holiday Inn')).toBeVisible();
  // The new heading alone would not show that the form has closed.
  await expect(button(page, 'Save changes')).toBeHidden();

  await page.goto('/receipt/new?mode=quick');
  await page.getByRole('textbox', { name: 'Amount' }).fill('12.50');
  await page.getByRole('textbox', { name: 'Merchant' }).fill('Panera');
  await button(page, 'Save receipt').click();
  await expect(heading(page, 'Panera')).toBeVisible();
  await expect(heading(page, '$12.50')).toBeVisible();
});

test('a merchant rule moves to another place, and replaces the one there', async ({
  context,
  page,
}) => {
  await storeState(context, physician(TODAY));
  await page.goto('/settings');
  await page.getByRole('button', { name: /Merchant rules/ }).click();
  // The Uber rules as pairs of hospital and type. Without a hospital, a rule holds for all of
  // them.
  const rules = async () =>
    ((await storedState(page)).merchantRules as MerchantRule[])
      .filter(({ merchantKey }) => merchantKey === 'uber')
      .map((rule) => [rule.hospitalId, rule.classification]);

  const atHospital = page.getByRole('button', { name: /^Uber, .* St. Brendan/ });
  await expect(atHospital).toHaveAttribute('aria-expanded', 'false');
  await atHospital.click();
  await expect(atHospital).toHaveAttribute('aria-expanded', 'true');
  // Takes the type off the rule, so that no chip may stay chosen, and "Personal" least of all.
  await button(page, 'Let reimbursement rules decide the type').click();
  await expect(page.getByText('Not set: your reimbursement rules decide.')).toBeVisible();
  await expect(radio(page, 'Personal')).not.toBeChecked();
  await radio(page, 'Reimbursable').click();
  // An Uber rule for all hospitals exists already. There can be one for each place, so the move
  // asks before it replaces that one.
  await radio(page, 'All hospitals').click();
  await expect(page.getByText('Replace the Uber rule for All hospitals?')).toBeVisible();
  await andSave(page, () => button(page, 'Replace').click());
  await expect(radio(page, 'All hospitals')).toBeChecked();
  // One rule is left: the moved one, with its own type and no hospital.
  expect(await rules()).toEqual([[undefined, 'reimbursable']]);

  await button(page, 'Delete rule').click();
  await andSave(page, () => button(page, 'Delete').click());
  expect(await rules()).toEqual([]);
});

test('an assignment asks for the receipts that its charges lack', async ({ context, page }) => {
  // The Shell charge is seven months older than the others. The heading goes at the end though
  // nothing was done about that charge, so the assignment must not ask for it.
  const transactions = [
    { date: '2026-03-05', description: 'SQ *HARBOR CAFE DULUTH MN', amountCents: 1_840 },
    { date: '2026-03-06', description: 'NETFLIX.COM', amountCents: 1_549 },
    { date: '2025-08-06', description: 'SHELL OIL 5744', amountCents: 4_402 },
  ].map((charge) => ({ ...charge, id: `txn_${charge.date}`, importedAt: `${TODAY}T08:00:00Z` }));
  await storeState(context, { ...physician(TODAY), transactions });
  await page.goto('/assignment/assignment_24314_0');
  await expect(heading(page, 'Missing receipt?')).toBeVisible();
  // Whoever is about to send the report hears of them too.
  await button(page, 'Close out, Active').click();
  await expect(heading(page, 'Missing receipt?')).toBeVisible();
  await page.getByRole('button', { name: 'Ignore Netflix' }).click();
  // Counts hidden texts too, so the charge must also be gone from the screen beneath.
  await expect(page.getByText(/NETFLIX/)).toHaveCount(0);
  await page.getByRole('button', { name: 'Add receipt for Harbor Cafe' }).click();
  // Both were worked out from the charge's description, so the form wants them confirmed.
  for (const name of ['Merchant', 'Category']) await button(page, `Confirm ${name}`).click();
  await button(page, 'Save receipt').click();
  await expect(heading(page, '$18.40')).toBeVisible();
  // Back on the close-out, one charge is ignored and the other has its receipt, so nothing is left
  // to ask for.
  await page.goBack();
  await expect(heading(page, 'Missing receipt?')).toHaveCount(0);
});
