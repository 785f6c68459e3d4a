/*
 * Checks what the rows at `/record-rows` show and what they tell a screen reader, then links a
 * receipt to a shift. Rows are found by their accessible names, of which a part is enough, so that
 * finding a row already tests its wording.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';

test('shifts say when they end, on screen and by ear', async ({ page }) => {
  await page.goto('/record-rows');
  const row = (name: string) => page.getByRole('button', { name });
  await expect(row('ED night shift, Thu, Mar 5, 7:00 PM – 7:00 AM +1, Night 1 of 2')).toContainText(
    '7:00 PM – 7:00 AM +1 · Night 1 of 2',
  );
  await expect(row('Urgent care evening')).toContainText('4:00 PM – 12:00 AM');
  // An end at exactly midnight gets no day mark, while 7:00 AM on the next day gets +1.
  await expect(row('Urgent care evening')).not.toContainText('+');
  await expect(row('Backup call')).toContainText('7:00 AM – 7:00 PM +2');
  await expect(row('Hospitalist week, All day')).toContainText('All day · Mar 23 – Mar 25, 2026');
});

test('receipts say what they lack', async ({ page }) => {
  // Dates of another year name it.
  await page.clock.install({ time: new Date('2026-03-10T16:00:00Z') });
  // Loaded only after the clock is set, so that the page takes 2026 for the current year and
  // leaves it out of "Mar 5".
  await page.goto('/record-rows');
  const foreign = 'Hotel Adlon Kempinski, Mar 5 · Lodging · Rate needed, Unmatched, €10.00';
  await expect(page.getByRole('button', { name: foreign })).toBeVisible();
});

test('a receipt is linked with one tap where its shift is sure', async ({ page }) => {
  await page.goto('/record-rows');
  const link = (merchant: string) => page.getByRole('button', { name: `Link ${merchant} to` });
  await expect(page.getByText('Jan 5 · Choose a shift')).toBeVisible();
  await expect(link('Uber')).toHaveCount(0);

  await link('Chipotle').click();
  await expect(page.getByRole('alert')).toHaveText('Chipotle linked to ED night shift · Mar 5');

  await page.getByRole('button', { name: 'Show all 6' }).click();
  // The refund has to be on screen first: a count of 0 would also hold before the longer list is
  // drawn.
  await expect(page.getByText('A refund')).toBeVisible();
  await expect(link('A refund')).toHaveCount(0);
});
