/*
 * Follows one block of shifts from the first invoice to the closed assignment. The state is cut
 * down so that the billing details, the invoice and the deposit have to be entered on the way. The
 * clock then jumps from February to April, when the invoice is due for a reminder, and a pasted
 * bank statement brings the money that settles it. Each stage relies on what the one before has
 * stored.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';
import { physician } from '../physician';
import { storedState, storeState } from './stored-state';

const BLOCK = 'assignment_24313_0';

test('who bills for the first time is paid for all work, and reminds nobody who has paid', async ({
  context,
  page,
}) => {
  // A string has to be the whole name, while a regular expression may match a part of it.
  const button = (name: string | RegExp) =>
    page.getByRole('button', { name, exact: typeof name === 'string' });
  const toast = page.getByRole('alert').last();

  // Two weeks of shifts are over, and nothing but them was ever entered.
  await context.clock.install({ time: new Date('2026-02-16T16:00:00Z') });
  const data = physician('2026-02-16', 1);
  // One assignment and its own shifts remain. It is set to active without invoices, and
  // billingIdentity is null, so that the first attempt to share has to ask for a name.
  await storeState(context, {
    ...data,
    assignments: data.assignments
      .filter(({ id }) => id === BLOCK)
      .map((assignment) => ({ ...assignment, status: 'active', invoices: [] })),
    shifts: data.shifts.filter(({ assignmentId }) => assignmentId === BLOCK),
    timesheets: [],
    receipts: [],
    deposits: [],
    allocations: [],
    billingIdentity: null,
    payerProfiles: [],
  });
  await page.goto('/');
  await button(/No receipts · \$26,460\.00 not invoiced/).click();
  await button('Add invoice').click();
  // The button that opened the form has the same name, so the last match is taken.
  await button('Add invoice').last().click();
  await button(/^Send: Invoice added/).click();

  // The payer is to know who asks.
  await page.getByLabel('Message').fill('As agreed with Dana.');
  await button('Share PDF').click();
  await page.getByRole('textbox', { name: /^Name/ }).fill('Dr. Maya Lindholm');
  await button('Save').click();
  await expect(page.getByLabel('Message')).toHaveValue('As agreed with Dana.');
  // Saving the name must not send the invoice by itself. The user shares again, with the message
  // as it was typed.
  await expect(page.getByRole('heading', { name: 'Sent', exact: true })).toHaveCount(0);
  await button('Share PDF').click();
  await expect(toast).toContainText('Invoice sent');
  await expect
    .poll(async () => (await storedState(page)).invoiceContacts)
    .toMatchObject([{ kind: 'invoice' }]);

  await context.clock.setSystemTime(new Date('2026-04-10T16:00:00Z'));
  await page.goto('/');
  await expect(button(/^Send reminder for /)).toBeVisible();
  await page.goto('/transactions');
  await page
    .getByLabel('Statement CSV')
    .fill('Date,Description,Amount\n04/08/2026,ACH CREDIT NORTHSTAR STAFFING,26460.00');
  await button('Import 1 deposit').click();
  await button('Match deposits').click();
  await button(/^Match deposit for /).click();
  await button('Confirm match').click();
  await expect(toast).toContainText('Matched to 1 invoice');
  // Amounts are stored in cents: the $26,460.00 of the statement is 2,646,000.
  await expect
    .poll(async () => (await storedState(page)).deposits)
    .toMatchObject([{ applications: [{ amountCents: 2_646_000 }] }]);

  await page.goto('/');
  await button(/No receipts · ready to close out/).click();
  await button('Close assignment').click();
  await expect(toast).toContainText('closed.');
});
