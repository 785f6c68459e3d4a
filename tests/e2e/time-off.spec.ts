/*
 * Adds and deletes days off through the sheet, and follows them into the calendar. The sample
 * state is stored before the page loads, and dates go through pickDate, which opens the field's
 * picker and confirms it. The checks cover how the keyboard closes one layer at a time, which
 * ranges are refused, and that a blocked range is flagged until it is deleted.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../browser-test';
import { physician } from '../physician';
import { storeState } from './stored-state';

const TODAY = '2026-03-10';
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

/**
 * The field name is matched at its start, since the button's name may go on after it.
 */
async function pickDate(page: Page, field: string, date: string): Promise<void> {
  await button(page, new RegExp(`^${field}`)).click();
  await page.getByLabel('Date', { exact: true }).fill(date);
  await button(page, 'OK').click();
}

test('Escape closes the date first, and the sheet after it', async ({ context, page }) => {
  await storeState(context, physician(TODAY));
  await page.goto('/time-off');
  await button(page, 'Add time off').click();
  const note = page.getByLabel('Note (optional)');
  await note.fill('Boards');
  await button(page, /^First day/).press('Enter');
  await expect(page.getByLabel('Date', { exact: true })).toBeFocused();
  await page.keyboard.press('Escape');
  // The first Escape may close the date alone: focus returns to the button that opened it, and the
  // typed note survives.
  await expect(button(page, /^First day/)).toBeFocused();
  await expect(note).toHaveValue('Boards');
  await page.keyboard.press('Escape');
  await expect(note).toBeHidden();
});

test('blocked days are flagged in the calendar until they are free again', async ({
  context,
  page,
}) => {
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(context, physician(TODAY));
  await page.goto('/calendar');
  const flag = page.getByText('Unavailable: Boards · Mar 10 – Mar 11, 2026');

  await button(page, 'Time off').click();
  await button(page, 'Add time off').click();
  await page.getByRole('tab', { name: 'Unavailable' }).click();
  await pickDate(page, 'Last day', '2026-03-09');
  await expect(page.getByText('The last day must be on or after the first day.')).toBeVisible();
  // The sheet's button shares its name with the one that opened the sheet, so last() picks the one
  // in the sheet.
  await expect(button(page, 'Add time off').last()).toBeDisabled();
  await pickDate(page, 'First day', '2026-03-10');
  await pickDate(page, 'Last day', '2026-03-11');
  await page.getByLabel('Note (optional)').fill(' Boards ');
  // A slow phone hears the second tap while the sheet leaves.
  await button(page, 'Add time off')
    .last()
    .evaluate(async (add: HTMLElement) => {
      add.click();
      await new Promise((resolve) => setTimeout(resolve, 60));
      add.click();
    });
  // A count of one shows that the second tap added nothing. The spaces around the note are gone,
  // and both end days count, which makes two.
  await expect(button(page, 'Boards, Mar 10 – Mar 11, 2026 · 2 days')).toHaveCount(1);
  await page.goBack();
  await expect(flag).toBeVisible();

  await button(page, 'Time off').click();
  await button(page, /^Boards/).click();
  await button(page, 'Delete').click();
  // The first "Delete" asks for confirmation, and the last one on the page gives it.
  await button(page, 'Delete').last().click();
  await expect(button(page, /^Boards/)).toBeHidden();
  await page.goBack();
  await expect(flag).toBeHidden();
});
