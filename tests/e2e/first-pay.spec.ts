/*
 * Takes a new user with no stored data through three rounds of pay in one assignment. The first
 * invoice is sent and matched with a deposit, the second is made from a deposit that came without
 * one, and the third is asked for when the assignment is closed out. Each shift is worth $1,800,
 * so the amounts show which shifts an invoice covers. The rounds build on each other: a shift that
 * was already invoiced must not be counted again.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../browser-test';
import { andSave } from './stored-files';

/**
 * The last match is pressed, because a form that opens over a page may repeat the name of the
 * button that opened it. Strings have to match in full, so "Add invoice" doesn't find "Send:
 * Invoice added".
 */
const press = (page: Page, name: string | RegExp) =>
  page
    .getByRole('button', { name, exact: typeof name === 'string' })
    .last()
    .click();

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

const heading = (page: Page, name: string | RegExp) => page.getByRole('heading', { name });

const toast = (page: Page) => page.getByRole('alert').last();

/** Twelve hours in the only assignment. */
async function addShift(page: Page, day: string): Promise<void> {
  // The day is given in the address, so the form needs only the assignment. The first shift can't
  // be added this way, because the assignment is created along with it.
  await page.goto(`/shift/new?startDate=${day}`);
  await press(page, 'Assignment, No assignment');
  await press(page, /^Lakeshore General/);
  await andSave(page, () => press(page, 'Add shift'));
}

/** Takes a bank's statement in, and goes on to the deposits that it holds. */
async function importDeposit(page: Page, line: string): Promise<void> {
  await page.goto('/transactions');
  await page.getByLabel('Statement CSV').fill(`Date,Description,Amount\n${line}`);
  // The s of a plural would fail the pattern, so it holds for a single deposit, with or without
  // other words before the count.
  await press(page, /^Import .*1 deposit$/);
  await press(page, 'Match deposits');
}

test('a new user is paid for all work, and asks nobody twice', async ({ page }) => {
  test.slow();
  await page.clock.install({ time: new Date('2026-03-10T16:00:00Z') });
  await page.goto('/');
  await press(page, 'Continue without an account');
  await andSave(page, () => press(page, 'Skip setup'));

  // Two shifts of $1,800.
  await page.goto('/shift/new?startDate=2026-03-02');
  await press(page, 'Assignment, No assignment');
  await press(page, 'New assignment');
  await page.getByRole('textbox', { name: 'Hospital name' }).fill('Lakeshore General');
  // Twelve hours at $150 make $1,800, and the two shifts together the $3,600.00 that the invoice
  // suggests.
  await page.getByLabel('Rate per hour').fill('150');
  await press(page, 'Create assignment');
  await andSave(page, () => press(page, 'Add shift'));
  await addShift(page, '2026-03-03');

  await page.goto('/shifts');
  await page.getByRole('tab', { name: 'Assignments' }).click();
  // The assignment spans the week from March 2 to 8, so the shifts added later on March 5 and 6
  // fall within it.
  await press(page, /^Lakeshore General · 03-02–03-08/);
  await press(page, 'Add invoice');
  // The name may be "Amount" alone or go on after a comma, but other names that begin with that
  // word don't match.
  await expect(page.getByRole('textbox', { name: /^Amount(,|$)/ })).toHaveValue('3600.00');
  await press(page, 'Add invoice');
  await expect(toast(page)).toContainText('Invoice added');
  await press(page, /^Send: Invoice added/);

  // The payer has to know who asks.
  await press(page, 'Share PDF');
  await page.getByRole('textbox', { name: /^Name/ }).fill('Dr. Maya Lindholm');
  await press(page, 'Save');
  await expect(toast(page)).toHaveText('Billing details saved');
  await andSave(page, () => press(page, 'Share PDF'));
  await expect(toast(page)).toContainText('Invoice sent');

  // Late, but there: nobody reminds a payer whose money has come.
  await page.clock.setSystemTime(new Date('2026-04-20T16:00:00Z'));
  await importDeposit(page, '04/17/2026,ACH CREDIT LAKESHORE GENERAL PPD 4711,3600.00');
  await expect(heading(page, 'Overdue · 1')).toBeVisible();
  // The deposit is imported but not matched yet, so the invoice is still overdue. The reminder has
  // to be gone already at this point.
  await expect(button(page, /^Send reminder/)).toHaveCount(0);
  await press(page, 'Match deposit for Lakeshore General');
  await andSave(page, () => press(page, 'Confirm match'));
  await expect(toast(page)).toContainText('Matched to 1 invoice');
  await expect(heading(page, /^Overdue/)).toHaveCount(0);

  // An agency may pay by timesheet, without any invoice.
  await addShift(page, '2026-03-05');
  await importDeposit(page, '04/18/2026,ACH CREDIT LAKESHORE GENERAL PPD 4712,1800.00');
  await press(page, /^Lakeshore General Ppd, Apr 18 · No matching invoice/);
  await press(page, 'Add invoice');
  await press(page, /^Lakeshore General/);
  // Only the shift of March 5 is left to bill, as the first two are on the first invoice.
  await expect(button(page, '1 shift · $1,800.00')).toBeVisible();
  await press(page, 'Add invoice');
  await andSave(page, () => press(page, 'Confirm match'));
  // $3,600 from the first deposit and $1,800 from the second.
  await expect(page.getByLabel(/^Received, /)).toHaveAccessibleName('Received, $5,400.00');

  // What was never invoiced isn't forgotten when the assignment is closed out.
  await addShift(page, '2026-03-06');
  await page.goto('/');
  await press(page, /\$1,800\.00 not invoiced/);
  await expect(page.getByText('$1,800.00 of expected pay isn’t invoiced yet.')).toBeVisible();
  await press(page, 'Add invoice');
  // Three shifts are invoiced by now, so the fourth alone makes up the amount.
  await expect(page.getByRole('textbox', { name: /^Amount(,|$)/ })).toHaveValue('1800.00');
});
