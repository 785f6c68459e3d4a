/*
 * Follows money from a bank statement to the invoices that it pays, and on into reports. The open
 * helper prepares a test: it sets the clock, stores a physician's state without deposits, changed
 * first if the test asks for it, and loads a path. All tests but the last two then paste
 * STATEMENT, often with an amount or a payer replaced to make their case, and match the deposits
 * that come of it. Results are read from headings, toasts and accessible names, and in places from
 * the stored state.
 */
import { readFile } from 'node:fs/promises';
import { expect, type Page } from '@playwright/test';
import type { Assignment } from '@/domain/records/assignment';
import type { Deposit } from '@/domain/records/deposit';
import { test } from '../browser-test';
import { physician } from '../physician';
import { notePrintedPages, printedPage } from './printed-page';
import { andSave } from './stored-files';
import { storedState, storeState } from './stored-state';

/** January's nights are billed and late, those of February and its days are due. */
const TODAY = '2026-03-10';

type State = ReturnType<typeof physician>;

/**
 * The clock and the state have to be in place before the page loads, or the app would start with
 * the real date and no records. `change` gets the state with its deposits already emptied, and may
 * alter it in place, but must return it.
 */
async function open(page: Page, path: string, change = (state: State) => state): Promise<void> {
  const context = page.context();
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(context, change({ ...physician(TODAY, 3), deposits: [] }));
  await page.goto(path);
}

/**
 * A string has to be the whole name, so 'Undo match' can't hit a longer name that contains it. A
 * RegExp is used where the name also holds amounts or dates.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' });

const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });

/**
 * An earlier toast may still be in the page, so the last one counts.
 */
const toast = (page: Page) => page.getByRole('alert').last();

/**
 * The sign tells the three charges from the two deposits. 26100.00 is exactly what one invoice
 * asks for, and 420.00 fits none. Tests replace pieces such as '26100', 'ATLAS LOCUMS' or the line
 * of 03/09, so a change here reaches them as well.
 */
const STATEMENT = `Date,Description,Amount
03/02/2026,HARBOR CAFE DULUTH,-5.75
03/03/2026,QUILL BOOKS,-12.00
03/04/2026,RIVER GRILL,-33.00
03/06/2026,ATLAS LOCUMS DES:ACH PMT ID:4711,26100.00
03/09/2026,ZELLE FROM JAMIE ELLERY,420.00`;

test('a pasted statement pays an invoice, until that is undone', async ({ page }) => {
  await open(page, '/income');
  await expect(heading(page, 'Overdue · 1')).toBeVisible();
  await expect(button(page, 'Send invoice for Atlas Locums')).toBeVisible();
  await page.goto('/transactions');
  await page.getByLabel('Statement CSV').fill(STATEMENT);
  await button(page, 'Import 3 charges and 2 deposits').click();
  await expect(heading(page, '2 new deposits in Possible income')).toBeVisible();
  await button(page, 'Match deposits').click();
  // Nobody is to remind a payer whose money is there.
  await expect(button(page, 'Match deposit for Atlas Locums')).toBeVisible();

  // The bank's 'ATLAS LOCUMS DES:ACH PMT ID:4711' is shown as 'Atlas Locums', without the payment
  // details.
  const payment = button(page, /^Atlas Locums, Mar 6 · Likely Invoice .*2601 · Exact amount/);
  await payment.click();
  await expect(heading(page, '$26,100.00')).toBeVisible();
  // A double click must not match twice: the toast speaks of one invoice, and the other deposit is
  // still waiting.
  await button(page, 'Confirm match').dblclick();
  await expect(toast(page)).toContainText('Matched to 1 invoice');
  await expect(heading(page, 'Possible income · 1')).toBeVisible();
  await expect(heading(page, 'Overdue · 1')).toBeHidden();
  await expect(page.getByText('Paid Mar 6')).toBeVisible();

  // Undoing has to restore both sides, the invoice as overdue and the deposit as one to be
  // matched.
  await button(page, /^Undo: Matched/).click();
  await expect(heading(page, 'Overdue · 1')).toBeVisible();
  await expect(payment).toBeVisible();
});

test('what another hospital pays keeps nobody from being reminded', async ({ page }) => {
  await open(page, '/transactions');
  // Day and amount are those of the first test, only the payer differs. That is enough to suggest
  // an invoice ending in 2602 instead of 2601, and to leave the reminder for Atlas Locums
  // standing.
  await page.getByLabel('Statement CSV').fill(STATEMENT.replace('ATLAS LOCUMS', 'NORTHSTAR STAFF'));
  await button(page, 'Import 3 charges and 2 deposits').click();
  await button(page, 'Match deposits').click();
  await expect(button(page, 'Send invoice for Atlas Locums')).toBeVisible();
  await expect(button(page, /^Northstar Staff, Mar 6 · Likely Invoice .*2602/)).toBeVisible();
});

test('a deposit matched to the wrong invoice is taken back, from the invoice that it paid', async ({
  page,
}) => {
  await open(page, '/transactions');
  await page.getByLabel('Statement CSV').fill(STATEMENT);
  await button(page, 'Import 3 charges and 2 deposits').click();
  await button(page, 'Match deposits').click();
  await button(page, /^Atlas Locums, Mar 6/).click();
  await button(page, 'Confirm match').click();
  await expect(heading(page, 'Possible income · 1')).toBeVisible();

  await button(page, /INV-2601, Paid Mar 6/).click();
  await expect(page.getByLabel('Amount received')).toHaveValue('26100.00');
  // The pattern keeps the field 'Amount received' out, whose name starts alike. Raising the
  // invoice to 27,000.00 when 26,100.00 has come leaves 900.00 open, so the invoice no longer
  // counts as paid, though its deposit stays matched.
  await page.getByRole('textbox', { name: /^Amount(,|$)/ }).fill('27000');
  // It was paid as mistyped, and waits for the rest.
  await expect(page.getByRole('switch', { name: /^Payment received/ })).not.toBeChecked();
  await expect(page.getByText('$900.00 is still open')).toBeVisible();
  await button(page, 'Save').click();
  await expect(heading(page, 'Overdue · 1')).toBeVisible();
  await button(page, /INV-2601, Due Feb 26 · .* · \$26,100\.00 received, Overdue/).click();
  await button(page, /^Atlas Locums, Mar 6 · Matched deposit/).click();
  await button(page, 'Undo match').click();
  await expect(toast(page)).toContainText('Back in possible income');
  await expect(button(page, 'Confirm match')).toBeVisible();
  // This takes back the undoing, so the match stands again and 'Undo match' can be clicked a
  // second time. The second time it is left undone.
  await button(page, /^Undo: Back/).click();
  await button(page, 'Undo match').click();
  await page.goBack();
  await expect(page.getByRole('switch', { name: /^Payment received/ })).not.toBeChecked();
  await page.goBack();
  // Two again: the deposit that was set free, and the one that was never matched.
  await expect(heading(page, 'Possible income · 2')).toBeVisible();
  await expect(heading(page, 'Overdue · 1')).toBeVisible();
});

test('pay that came without an invoice gets one, which it pays', async ({ page }) => {
  await open(page, '/transactions');
  // In the statement '420' is followed by '.00', so the new line ends in 4200.00. The payer
  // becomes one that the physician has worked for.
  await page
    .getByLabel('Statement CSV')
    .fill(STATEMENT.replace('ZELLE FROM JAMIE ELLERY,420', 'ACH CREDIT NORTHSTAR STAFFING,4200'));
  await button(page, 'Import 3 charges and 2 deposits').click();
  await button(page, 'Match deposits').click();
  await button(page, /^Northstar Staffing, Mar 9/).click();
  await button(page, 'Add invoice').click();
  // Those of the payer whom the bank names come first, the one under way before the others.
  const choices = page
    .getByRole('dialog')
    .getByRole('button', { name: /(January|February|March)$/ });
  await expect(choices.first()).toHaveAccessibleName('Lakeshore General March');
  await choices.first().click();
  // The form is filled from the deposit: its whole amount, and its day, March 9, as the day of
  // sending.
  await expect(page.getByRole('textbox', { name: /^Amount(,|$)/ })).toHaveValue('4200.00');
  await expect(button(page, /^Sent, Mon, Mar 9/)).toBeVisible();
  await button(page, 'Add invoice').last().click();

  // Only the new invoice is checked, so the deposit pays that one and is not spread over others.
  await expect(page.getByRole('checkbox', { checked: true })).toHaveCount(1);
  await expect(page.getByRole('checkbox', { checked: true })).toHaveAccessibleName(/\$4,200\.00/);
  await button(page, 'Confirm match').click();
  await expect(toast(page)).toContainText('Matched to 1 invoice');
  await expect(page.getByText('Paid Mar 9')).toBeVisible();
});

test('a deposit for work at several hospitals also pays the invoices that are added for it', async ({
  page,
}) => {
  await open(page, '/transactions');
  // 30,300.00 is 26,100.00 for the invoice of January, 1,800.00 for March and 2,400.00 for
  // February. After the first, 4,200.00 are left, which the form offers for March. With 1,800.00
  // of them used, it offers 2,400.00 for February.
  await page.getByLabel('Statement CSV').fill(STATEMENT.replace('26100', '30300'));
  await button(page, 'Import 3 charges and 2 deposits').click();
  await button(page, 'Match deposits').click();
  await button(page, /^Atlas Locums, Mar 6/).click();
  // February's invoice isn't paid with it, as it seemed.
  await page.getByRole('checkbox', { name: /^Atlas Locums · Invoice INV-2602/ }).click();
  for (const [month, left, amount] of [
    ['March', '4200.00', '1800'],
    ['February', '2400.00', '2400'],
  ] as const) {
    await button(page, 'Add invoice').click();
    await page
      .getByRole('dialog')
      .getByRole('button', { name: new RegExp(month) })
      .first()
      .click();
    const field = page.getByRole('textbox', { name: /^Amount(,|$)/ });
    await expect(field).toHaveValue(left);
    await field.fill(amount);
    await button(page, 'Add invoice').last().click();
    await expect(page.getByRole('checkbox', { checked: true }).last()).toBeVisible();
  }
  await expect(page.getByRole('checkbox', { checked: true })).toHaveCount(3);
  await button(page, 'Confirm match').click();
  await expect(toast(page)).toContainText('Matched to 3 invoices');
});

test('a deposit for two stays gets an invoice for each, with the pay of its shifts', async ({
  page,
}) => {
  await open(page, '/transactions', (state) => {
    // Empties the invoices of these two stays in place, so that the deposit finds none of them and
    // they have to be added by hand.
    for (const { title, invoices } of state.assignments) {
      if (/^Mercy.*(January|February)$/.test(title)) invoices?.splice(0);
    }
    return state;
  });
  // 52,200.00 is twice 26,100.00. The form must offer the pay of the chosen stay, not all that the
  // deposit has left.
  await page.getByLabel('Statement CSV').fill(STATEMENT.replace('26100', '52200'));
  await button(page, 'Import 3 charges and 2 deposits').click();
  await button(page, 'Match deposits').click();
  await button(page, /^Atlas Locums, Mar 6/).click();
  // `at` is 0 for January and 1 for February. So one invoice is checked after the first round and
  // two after the second, while the hint about 26,100.00 more is there once and then gone.
  for (const [at, month] of ['January', 'February'].entries()) {
    await button(page, 'Add invoice').click();
    const stay = new RegExp(`^Mercy.* ${month}`);
    await page.getByRole('dialog').getByRole('button', { name: stay }).click();
    await expect(page.getByRole('textbox', { name: /^Amount(,|$)/ })).toHaveValue('26100.00');
    await button(page, 'Add invoice').last().click();
    await expect(page.getByRole('checkbox', { checked: true })).toHaveCount(at + 1);
    const more = page.getByText(
      /^\$26,100\.00 more .* If it is pay, add an invoice for it, too\.$/,
    );
    await expect(more).toHaveCount(1 - at);
  }
  const second = page.getByRole('checkbox', { name: /Mercy.* February/ }).first();
  await second.click();
  // Without its check mark the second invoice takes nothing, and its share of the deposit is shown
  // as not counted. It is checked again before the match, which has to cover both.
  await expect(page.getByText('$26,100.00 not counted')).toBeVisible();
  await second.click();
  await button(page, 'Confirm match').click();
  await expect(toast(page)).toContainText('Matched to 2 invoices');
});

test('a deposit that is too small leaves the rest open, or ends it', async ({ page }) => {
  await open(page, '/transactions');
  await page.getByLabel('Statement CSV').fill(STATEMENT.replace('26100', '30000'));
  await button(page, 'Import 3 charges and 2 deposits').click();
  await button(page, 'Match deposits').click();
  await button(page, /^Atlas Locums, Mar 6/).click();
  // The likeliest is a part of both invoices.
  await expect(page.getByRole('checkbox', { checked: true })).toHaveCount(2);
  // Both invoices ask for 26,100.00, together 52,200.00. With 30,000.00 paid, 22,200.00 are
  // missing.
  await expect(page.getByText('Short $22,200.00').last()).toBeVisible();
  await page.getByRole('switch', { name: /^Mark short invoice paid anyway/ }).click();
  await button(page, 'Confirm match').click();
  // The text has to end after 'invoices', apart from the label of the Undo button, so no further
  // sentence may follow.
  await expect(toast(page)).toContainText(/Matched to 2 invoices$|Matched to 2 invoicesUndo/);
});

test('what a bank has kept of a payment is not chased, unless the user says so', async ({
  page,
}) => {
  await open(page, '/transactions');
  // 26,085.00 is 15.00 less than the invoice, little enough to pass as a bank's fee. So the switch
  // is on from the start here, while the larger gap in the test before needed a click.
  await page.getByLabel('Statement CSV').fill(STATEMENT.replace('26100', '26085'));
  await button(page, 'Import 3 charges and 2 deposits').click();
  await button(page, 'Match deposits').click();
  await button(page, /^Atlas Locums, Mar 6 · .* · Within fees \(\$15\.00\)/).click();
  const acceptsShort = page.getByRole('switch', { name: /^Mark short invoice paid anyway/ });
  await expect(acceptsShort).toBeChecked();
  await acceptsShort.click();
  await expect(page.getByText('The balance stays open so you can chase it.')).toBeVisible();
  await acceptsShort.click();
  await button(page, 'Confirm match').click();
  await expect(toast(page)).toContainText(/Matched to 1 invoice(Undo)?$/);
  await expect(heading(page, 'Overdue · 1')).toBeHidden();
});

test('a deposit is no income, or the payment of an invoice marked paid before', async ({
  page,
}) => {
  await open(page, '/transactions', (state) => {
    const invoices = state.assignments.flatMap((assignment) => assignment.invoices ?? []);
    // Sets the day only where there is none, so invoices that were already paid keep theirs. With
    // that, no invoice is open when the deposits arrive.
    for (const invoice of invoices) invoice.paidOn ??= '2026-03-08';
    return state;
  });
  await page.getByLabel('Statement CSV').fill(STATEMENT);
  await button(page, 'Import 3 charges and 2 deposits').click();
  await button(page, 'Match deposits').click();
  const received = page.getByLabel(/^Received, /);
  // Kept to compare with after the match: the invoice already counts as received, and its deposit
  // must not add the same money again.
  const before = await received.getAttribute('aria-label');

  await button(page, /^Zelle From Jamie Ellery, Mar 9 · No matching invoice/).click();
  await expect(button(page, 'Confirm match')).toBeDisabled();
  await expect(
    page.getByText(
      /Expenses paid back and pay from a job with a W-\u20602 are “Not income” here\.$/,
    ),
  ).toBeVisible();
  await button(page, 'Not income').click();
  // A deposit marked as no income stays in the list and can be restored from there.
  await button(page, /^Zelle From Jamie Ellery, Mar 9 · Tap to restore or match/).click();
  await button(page, 'Restore').click();
  await expect(toast(page)).toContainText('Back in possible income');
  await button(page, 'Not income').click();

  await button(page, /^Atlas Locums, .* · Exact amount/).click();
  await button(page, 'Confirm match').click();
  await expect(toast(page)).toContainText('Matched to 1 invoice');
  await expect(page.getByText(/^Possible income/)).toBeHidden();
  await expect(received).toHaveAccessibleName(before ?? '');
  // The stored deposit is needed for its id, which goes into the address below, and for the
  // invoice that it was applied to.
  const matched = async () =>
    ((await storedState(page)).deposits as Deposit[]).find(({ matchedAt }) => matchedAt);
  await expect.poll(matched).toBeDefined();
  const { id = '', applications } = (await matched()) ?? {};
  const { assignments } = await storedState(page);
  const invoices = (assignments as Assignment[]).flatMap((each) => each.invoices ?? []);
  const paid = invoices.find((invoice) => invoice.id === applications?.[0]?.invoiceId);
  // The day entered by the user stays, although the deposit came on March 6.
  expect(paid?.paidOn).toBe('2026-03-08');

  await page.goto(`/deposit/${id}`);
  await expect(heading(page, 'Already matched')).toBeVisible();
  await page.goto('/deposit/gone');
  await expect(heading(page, 'Deposit not found')).toBeVisible();
});

test('expenses that a deposit pays back are no pay, and awaited no longer', async ({ page }) => {
  await open(page, '/');
  // Marks the expenses of one stay as submitted on March 10, the day of the clock. The save has to
  // be finished before the page is left, and going back leads to the start again for the next
  // stay.
  const submit = async (name: RegExp) => {
    await button(page, name).click();
    await andSave(page, () => button(page, 'Mark as submitted').click());
    await page.goBack();
  };
  await submit(/^Lakeshore General February, .*\$1,635\.84$/);
  await submit(/^Mercy Valley Hospital January, .*\$1,633\.44$/);
  await page.goto('/transactions');
  // One comes alone, and one together with the pay of an invoice.
  const lines = [
    '03/05/2026,RIVER GRILL,-21.00',
    '03/09/2026,ATLAS EXPENSES,1635.84',
    '03/10/2026,ATLAS EXPENSES,1635.84',
  ];
  // The first replacement puts three lines in place of the last one, which makes four charges and
  // three deposits. The others move the pay to March 10 and raise it to 27,733.44, which is
  // 26,100.00 for the invoice and 1,633.44 for the expenses of January.
  const statement = STATEMENT.replace(/03\/09.*/, lines.join('\n'))
    .replace('03/06', '03/10')
    .replace('26100.00', '27733.44');
  await page.getByLabel('Statement CSV').fill(statement);
  await button(page, 'Import 4 charges and 3 deposits').click();
  await button(page, 'Match deposits').click();

  // What came before they were asked for was for others.
  await button(page, /^Atlas Expenses, Mar 9/).click();
  await expect(page.getByText(/What is paid back is not income\.$/)).toBeVisible();
  await button(page, 'Not income').click();
  // The amount fits the expenses of February, but this deposit is from March 9, a day before they
  // were submitted. The toast must therefore end without saying that they are paid.
  await expect(toast(page)).toContainText(/Marked not income(Undo)?$/);
  await button(page, /^Atlas Expenses, Mar 10/).click();
  await expect(page.getByText(/“Not income” marks them paid, too\.$/)).toBeVisible();
  await button(page, 'Not income').click();
  await expect(toast(page)).toContainText(
    'Marked not income. The expenses of Lakeshore General February are paid.',
  );
  await button(page, /^Atlas Locums, Mar 10/).click();
  const paid = page.getByRole('checkbox', { name: /^Atlas Locums · Invoice INV-2601/ });
  // The invoice is suggested although the deposit is larger, as what is left over equals the
  // submitted expenses to the cent.
  await expect(paid).toBeChecked();
  await expect(page.getByText('$1,633.44 for expenses')).toBeVisible();
  await expect(
    page.getByText(
      /^The expenses of Mercy .* January came to just the other \$1,633\.44\. This match marks them paid, too\.$/,
    ),
  ).toBeVisible();
  await andSave(page, () => button(page, 'Confirm match').click());
  await expect(toast(page)).toContainText(
    'Matched to 1 invoice. The expenses of Mercy Valley Hospital January are paid.',
  );
  await page.goto('/');
  // Nothing is awaited any more: 1,635.84 was settled by 'Not income' and 1,633.44 by the match.
  await expect(page.getByLabel('Submitted, $0.00')).toBeVisible();
});

test('a refund is no income, and a receipt below zero takes it off the costs', async ({ page }) => {
  await open(page, '/transactions');
  const refund = 'DELTA AIR LINES 0062345678,90.00';
  // The dot stops at the end of the line, so only the deposit of March 6 becomes an airline's
  // credit of 90.00, and the line after it stays.
  await page.getByLabel('Statement CSV').fill(STATEMENT.replace(/ATLAS.*/, refund));
  await button(page, 'Import 3 charges and 2 deposits').click();
  await button(page, 'Match deposits').click();
  // One character may stand between the minus sign and the dollar sign. The hint has to be missing
  // for a transfer from a person and be there for the airline.
  const hint = page.getByText(/^If this is a refund, it is “Not income”\..* a receipt of -.?\$90/);
  await button(page, /^Zelle From Jamie Ellery/).click();
  await expect(button(page, 'Not income')).toBeVisible();
  await expect(hint).toBeHidden();
  await page.goBack();
  await button(page, /^Delta Air Lines/).click();
  await expect(hint).toBeVisible();
  await andSave(page, () => button(page, 'Not income').click());

  await page.goto('/receipt/new');
  // Typed key by key, so that the field meets the minus sign first and alone, as it does with a
  // user. The -90 is stored as -9000 cents.
  await page.getByRole('textbox', { name: 'Amount' }).pressSequentially('-90');
  await page.getByRole('textbox', { name: 'Merchant' }).fill('Delta Air Lines');
  await page.getByRole('radio', { name: 'Airfare' }).click();
  await andSave(page, () => button(page, 'Save receipt').click());
  expect((await storedState(page)).receipts).toContainEqual(
    expect.objectContaining({ merchant: 'Delta Air Lines', amountCents: -9000 }),
  );
});

test('the screen, the CSV and the PDF tell the same income', async ({ page }) => {
  await notePrintedPages(page);
  await open(page, '/reports');
  await button(page, /^Income and payments/).click();
  await page.getByRole('tab', { name: 'Custom dates' }).click();
  await expect(button(page, /^From, Thu, Jan 1, 2026/)).toBeVisible();
  // That of the assignment which still runs.
  await expect(page.getByText('Not invoiced yet')).toBeVisible();
  await expect(page.getByText('$17,640.00', { exact: true })).toBeVisible();
  const figures = await Promise.all(
    ['Earned', 'Received'].map(async (name) => {
      // A name such as 'Earned, $17,640.00' is split at a comma with a space, so the comma within
      // the number stays. The first part is dropped, which leaves '$17,640.00'.
      const label = await page.getByLabel(new RegExp(`^${name}, `)).getAttribute('aria-label');
      return label?.split(', ').slice(1).join(', ') ?? '';
    }),
  );

  // Waiting starts before the click, as a download that began earlier would be missed.
  const downloading = page.waitForEvent('download');
  await button(page, 'CSV').click();
  const download = await downloading;
  expect(download.suggestedFilename()).toBe('Jan 1 – Mar 10, 2026 income.csv');
  const csv = await readFile(await download.path(), 'utf8');
  await button(page, 'PDF').click();
  const html = await printedPage(page);
  for (const figure of figures) {
    expect(html).toContain(figure);
    // The CSV holds bare numbers, so '$17,640.00' is looked for as '17640.00'.
    expect(csv).toContain(figure.replaceAll(/[$,]/g, ''));
  }

  await page.getByRole('tab', { name: 'Tax year' }).click();
  await page.getByRole('tab', { name: '2025' }).click();
  await expect(page.getByLabel(/^Earned, /)).not.toHaveAccessibleName(`Earned, ${figures[0]}`);
});

test('each shift that the income leaves out is found from there', async ({ page }) => {
  // Leaves one assignment and no pay rates, and keeps shifts by their day: January 3 as it is,
  // January 4 with dates but no hours, February 17 without an assignment, and February 18 as
  // cancelled. The empty list at the end makes flatMap drop all others.
  await open(page, '/income', (state) => {
    const january = state.assignments.find(({ startDate }) => startDate === '2026-01-02')!;
    const hospitals = state.hospitals.map((hospital) => ({ ...hospital, pay: undefined }));
    const shifts = state.shifts.flatMap((shift) => {
      if (shift.start.startsWith('2026-01-03')) return shift;
      if (shift.start.startsWith('2026-01-04')) {
        const sourceDates = { startDate: '2026-01-04', endDateExclusive: '2026-01-05' };
        return { ...shift, sourceDates };
      }
      if (shift.start.startsWith('2026-02-18')) {
        return { ...shift, sourceState: 'cancelled' as const };
      }
      return shift.start.startsWith('2026-02-17') ? { ...shift, assignmentId: undefined } : [];
    });
    const assignments = [{ ...january, pay: undefined }];
    return { ...state, hospitals, assignments, shifts, timesheets: [] };
  });
  // The three are January 3 and 4 and February 17, as the cancelled one isn't counted. A rate for
  // the January assignment settles two of them. The third belongs to no assignment, so one is
  // created for it.
  await button(page, /^3 shifts in 2026 have no pay rate/).click();
  await page.getByRole('textbox', { name: 'Rate per hour' }).fill('200');
  await button(page, 'Save').click();
  await button(page, /^1 shift in 2026 has no pay rate/).click();
  await page.getByRole('textbox', { name: 'Rate per hour' }).fill('200');
  await button(page, 'Create assignment').click();
  await expect(heading(page, 'Income')).toBeVisible();
  await expect(button(page, /no pay rate/)).toHaveCount(0);
  await button(page, /^1 shift in 2026 has no hours/).click();
  await expect(button(page, 'Starts, Sun, Jan 4, 12:00 AM')).toBeVisible();
  await page.goBack();
  await button(page, /^1 shift in 2026 was cancelled in your calendar and isn’t counted/).click();
  await expect(page.getByText(/cancelled in your calendar\. Keep or remove\?$/)).toBeVisible();
  await button(page, 'Keep').click();
  await page.goBack();
  // The shift without hours was only looked at, so its row stays, while the cancelled one was
  // decided on and its row is gone.
  await expect(button(page, /no hours/)).toBeVisible();
  await expect(button(page, /cancelled in your calendar/)).toHaveCount(0);
});
