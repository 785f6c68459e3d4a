/*
 * Pastes card statements as CSV into the import screen and checks which charges, deposits and
 * missing receipts come of them. Before each test a stored state without deposits and an installed
 * clock are set up, and the page is taken to that screen; a test that needs other data stores its
 * own state and loads a page again. Where the stored records matter, the last change goes through
 * andSave, so that storedState reads them after the app has written them.
 */
import { expect, type Page } from '@playwright/test';
import type { Allocation } from '@/domain/records/allocation';
import type { CardTransaction } from '@/domain/records/card-transaction';
import type { Receipt } from '@/domain/records/receipt';
import { test } from '../browser-test';
import { physician } from '../physician';
import { andSave } from './stored-files';
import { storedState, storeState } from './stored-state';

/**
 * Sets both the installed clock and the sample state, so that the dates in the statements lie
 * shortly before the app's present.
 */
const TODAY = '2026-03-10';

/**
 * A stay and a dinner during the February assignment, a ride that has its receipt, and some pay.
 */
const STATEMENT = `Transaction Date,Post Date,Description,Type,Amount
02/03/2026,02/04/2026,HILTON DULUTH,Sale,-218.50
02/05/2026,02/06/2026,SQ *HARBOR CAFE DULUTH MN,Sale,-5.75
02/03/2026,02/04/2026,UBER TRIP HELP.UBER.COM,Sale,-27.90
02/28/2026,02/28/2026,QUILL BOOKS,Sale,-12.00
02/14/2026,02/14/2026,NORTHSTAR STAFFING PAYROLL,Payment,9500.00`;

// The clock and the state have to be in place before the page loads, because the app reads both
// from its start on. Emptying the deposits makes a count such as "1 new deposit" speak of the
// statement alone.
test.beforeEach(async ({ context, page }) => {
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(context, { ...physician(TODAY, 2), deposits: [] });
  await page.goto('/settings');
  await page.getByRole('button', { name: 'Import statement' }).click();
});

/**
 * A string matches any part of a name here, regardless of case. A click or a visibility check
 * fails if several buttons match, so names have to be long enough to fit just one.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

test('a pasted statement shows which receipts an assignment lacks', async ({ page }) => {
  await expect(button(page, 'Import')).toBeDisabled();
  await page.getByLabel('Statement CSV').fill(STATEMENT);
  // The four negative rows count as charges and the positive 9500.00 as a deposit.
  await button(page, 'Import 4 charges and 1 deposit').click();

  await expect(page.getByText('1 new deposit in Possible income')).toBeVisible();
  // With a list, the headings may include others, but the named ones have to appear in this order.
  await expect(page.getByRole('heading')).toContainText([
    'Import statement',
    '4 new charges imported',
    '1 new deposit',
    'Lakeshore General February',
  ]);
  // Of the four charges, the hotel and the café lack a receipt. The ride and the books are not
  // asked for.
  await expect(button(page, /^Add receipt for/)).toHaveCount(2);

  await button(page, 'Ignore Harbor Cafe Duluth').click();
  await button(page, 'Add receipt for Hilton').click();
  await button(page, 'Confirm Merchant').click();
  await button(page, 'Confirm Category').click();
  await andSave(page, () => button(page, 'Save receipt').click());
  const { receipts, transactions } = await storedState(page);
  // The new receipt has to come first in the stored list. Its amount is the charge without its
  // sign, -218.50 as 21,850 cents, and its date is the transaction date of February 3, not the
  // posting date of the 4th.
  const [saved] = receipts as Receipt[];
  expect(saved).toMatchObject({ merchant: 'Hilton', amountCents: 21_850, date: '2026-02-03' });
  // The hotel is the first row of the statement, and its transaction must now point to the saved
  // receipt.
  expect((transactions as CardTransaction[])[0]?.receiptId).toBe(saved?.id);

  await page.goBack();
  await expect(page.getByText('No missing receipts')).toBeVisible();
  await button(page, 'Import another statement').click();
  // Takes back the earlier "Ignore", which is why the next line expects none to be ignored.
  await button(page, 'Restore Harbor Cafe Duluth').click();
  await expect(page.getByText('4 charges imported, none ignored.')).toBeVisible();
  await page.getByLabel('Statement CSV').fill(STATEMENT);
  // The button counts the rows in the pasted text. That all of them are known already shows in the
  // result of the import, so the same four charges are offered again and then counted as "0 new".
  await button(page, 'Import 4 charges and 1 deposit').click();
  await expect(page.getByText('0 new charges imported · 4 already imported')).toBeVisible();
  // Importing the same rows again must not undo the restore: the café charge still asks for its
  // receipt.
  await expect(button(page, 'Add receipt for Harbor Cafe Duluth')).toBeVisible();
});

test('what was guessed wrong of a statement can be put right', async ({ page }) => {
  const paste = () =>
    page.getByLabel('Statement CSV').fill(
      // Two columns of amounts, each with its own way to write a charge.
      `Date,Description,Amount,USD
03/02/2026,HILTON,-100.00,110.00
03/03/2026,HARBOR CAFE,-5.00,5.50
03/04/2026,RIVER GRILL,-30.00,33.00`,
    );
  const sign = (name: string) => page.getByRole('tab', { name });
  const amount = page.getByRole('radiogroup', { name: 'Amount' });
  await paste();
  // In the "Amount" column the charges are below zero, so "Negative" is the guess. In "USD" the
  // same rows are above zero, and the guess has to turn to "Positive" with the column.
  await expect(sign('Negative')).toHaveAttribute('aria-selected', 'true');
  await button(page, 'Show more columns for Amount').click();
  await amount.getByRole('radio', { name: 'USD' }).click();
  await expect(sign('Positive')).toHaveAttribute('aria-selected', 'true');
  await expect(button(page, 'Import 3 charges')).toBeEnabled();
  // What the user says of the sign counts, also in another column.
  await sign('Negative').click();
  // Reading "USD" with charges as negative turns 110.00, 5.50 and 33.00 into money received, hence
  // three deposits and no charge.
  await button(page, 'Import 3 deposits').click();

  // Who sees only now that it was wrong imports the statement again.
  await button(page, 'Import another statement').click();
  await paste();
  await button(page, 'Show more columns for Amount').click();
  await amount.getByRole('radio', { name: 'USD' }).click();
  // The sign chosen for the first import is still applied to this column, so the same text is
  // offered as deposits until "Positive" is picked.
  await expect(button(page, 'Import 3 deposits')).toBeEnabled();
  await sign('Positive').click();
  await andSave(page, () => button(page, 'Import 3 charges').click());
  const { transactions, deposits } = await storedState(page);
  // The corrected import has to replace the wrong one: three charges are stored, and the three
  // deposits made of the same rows are gone.
  expect(transactions).toHaveLength(3);
  expect(deposits).toEqual([]);
});

test('money from the user’s own savings starts as no income, and says so', async ({ page }) => {
  await page.getByLabel('Statement CSV').fill(`Date,Description,Amount,Balance
02/14/2026,TRANSFER FROM SAVINGS,3000.00,12500.00
02/14/2026,ONLINE TRANSFER FROM SAVANNAH MEDICAL,9500.00,9500.00`);
  // The two descriptions differ in little more than "SAVINGS" and "SAVANNAH", and just the first
  // may be marked. Both rows are still imported, but one of them lands in "Possible income".
  await expect(page.getByText(/^1 deposit marked “Not income”/)).toBeVisible();
  await button(page, 'Import 2 deposits').click();
  await expect(page.getByText('1 new deposit in Possible income')).toBeVisible();
});

test('without assignments, no charge counts as checked', async ({ context, page }) => {
  // Replaces the state that was stored before the test. The load that follows is what makes the
  // app read it.
  await storeState(context, { ...physician(TODAY, 2), assignments: [], shifts: [], deposits: [] });
  await page.goto('/transactions');
  await page.getByLabel('Statement CSV').fill(STATEMENT);
  await button(page, 'Import 4 charges and 1 deposit').click();
  await expect(page.getByText('Receipts not checked yet')).toBeVisible();
});

test('a tip that was added on the card goes to the meal, or beside one that was claimed', async ({
  context,
  page,
}) => {
  const state = physician(TODAY, 2);
  // The dates compare as text, and a start with a time of day sorts after the bare date, so a
  // shift on February 3 itself fits too.
  const shift = state.shifts.find(({ start }) => start > '2026-02-03')!;
  const dinner = {
    ...state.receipts[0]!,
    merchant: 'Harbor Cafe',
    category: 'meals' as const,
    classification: 'reimbursable' as const,
    classificationSetByUser: true,
    reimbursement: 'none' as const,
  };
  // The first dinner is not claimed yet, so a tip may still raise it. The second is already
  // submitted, so its amount has to stay as it was sent.
  const dinners: Receipt[] = [
    { ...dinner, id: 'open', date: '2026-02-02', amountCents: 4210 },
    { ...dinner, id: 'sent', date: '2026-02-03', amountCents: 6000, reimbursement: 'submitted' },
  ];
  // Each dinner is allocated in full to the same shift, which lets the end of the test check where
  // the tips went.
  const allocations = dinners.map(({ id, amountCents, createdAt }) => ({
    id: `share_${id}`,
    receiptId: id,
    shiftId: shift.id,
    amountCents,
    createdAt,
  }));
  await storeState(context, { ...state, receipts: dinners, allocations, deposits: [] });
  await page.goto('/transactions');
  await page.getByLabel('Statement CSV').fill(`Posting Date,Description,Amount
02/04/2026,HARBOR CAFE DULUTH MN,-50.52
02/05/2026,HARBOR CAFE DULUTH MN,-72.00`);
  await button(page, 'Import 2 charges').click();

  // The locator is looked up anew at each use, so first() means the first charge that lacks a
  // receipt at that moment.
  const add = button(page, 'Add receipt for Harbor Cafe Duluth');
  await add.first().click();
  await expect(
    page.getByText('Your receipt from Harbor Cafe on Feb 2 says $42.10, and the card paid $50.52.'),
  ).toBeVisible();
  // 50.52 on the card less 42.10 on the receipt leaves 8.42. Once accepted, the charge no longer
  // asks for a receipt, and "Undo" brings the request back.
  await button(page, 'Add $8.42 tip').click();
  await expect(add).toHaveCount(1);
  await button(page, 'Undo').click();
  await expect(add).toHaveCount(2);
  await add.first().click();
  // Refusing the match opens a receipt for the full charge, not for the difference.
  await button(page, 'Another meal').click();
  await expect(page.getByRole('textbox', { name: 'Amount' })).toHaveValue('50.52');
  await page.goBack();
  await add.first().click();
  await andSave(page, () => button(page, 'Add $8.42 tip').click());

  // Who goes back has added nothing, and is asked again.
  await add.click();
  // 72.00 less the submitted 60.00 leaves 12.00. Unlike the first tip, this one opens a receipt of
  // its own that has to be saved.
  await button(page, 'Add $12.00 tip').click();
  await expect(page.getByLabel('Amount')).toHaveValue('12.00');
  await page.goBack();
  await add.click();
  await button(page, 'Add $12.00 tip').click();
  await andSave(page, () => button(page, 'Save receipt').click());
  await page.goBack();
  await expect(page.getByText('No missing receipts')).toBeVisible();

  const saved = await storedState(page);
  const byAmount = (a: { amountCents: number }, b: { amountCents: number }) =>
    a.amountCents - b.amountCents;
  // The id of the new receipt is unknown, so the records are sorted by amount to get a fixed
  // order. The tip takes the date of its meal, February 3, not that of the charge on the 5th.
  expect((saved.receipts as Receipt[]).toSorted(byAmount)).toMatchObject([
    {
      amountCents: 1200,
      date: '2026-02-03',
      classification: 'reimbursable',
      reimbursement: 'none',
    },
    { id: 'open', amountCents: 5052 },
    { id: 'sent', amountCents: 6000 },
  ]);
  // The allocation of the open dinner has to grow with it from 4,210 to 5,052 cents, and the
  // separate tip has to go to the shift of its meal.
  expect((saved.allocations as Allocation[]).toSorted(byAmount)).toMatchObject(
    [1200, 5052, 6000].map((amountCents) => ({ amountCents, shiftId: shift.id })),
  );
});
