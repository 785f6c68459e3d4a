/*
 * Works the calendar page by button, finger and mouse, and checks which month and day it ends up
 * on and what the days show. Before each test the clock is fixed and the physician's records are
 * stored, then the page is opened. Tests that need other records store them afterwards and open
 * the page again. Days are found by their spoken label, which starts with the date and goes on
 * with the shifts.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { DEFAULT_TAX_OPTIONS } from '@/domain/records/tax-settings';
import { test } from '../browser-test';
import { dragFinger } from '../gallery/finger';
import { physician } from '../physician';
import { storeState } from './stored-state';

const TODAY = '2026-03-10';
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });
const title = (page: Page, name: string | RegExp) => page.getByRole('heading', { name });
/**
 * The label must end after the name or go on with a full stop. Otherwise "Wednesday, April 1"
 * would find April 15 too, which is also a Wednesday.
 */
const day = (page: Page, name: string) => button(page, new RegExp(`^${name}(\\.|$)`));
const isSelected = (cell: Locator) => expect(cell).toHaveAttribute('aria-current', 'true');

test.beforeEach(async ({ context, page }) => {
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(context, physician(TODAY));
  await page.goto('/calendar');
});

async function show(page: Page, view: 'Day' | 'Week' | 'Month'): Promise<void> {
  await button(page, 'View options').click();
  await page.getByRole('tab', { name: view, exact: true }).click();
  // A click goes to the middle of its target by default. Near the corner, nothing that lies over
  // the middle can catch it.
  await button(page, 'Close View options').click({ position: { x: 9, y: 9 } });
}

test('pages by month and week, and finds back to today', async ({ page }) => {
  await isSelected(day(page, 'Tuesday, March 10'));
  await expect(button(page, 'Go to today')).toBeHidden();
  await expect(
    day(page, 'Tuesday, March 10. Lakeshore General, Day shift, Verified'),
  ).toBeVisible();

  await button(page, 'Next month').click();
  await expect(title(page, 'April 2026')).toBeVisible();
  // Another month opens on its first day, but the current one opens on today, as the way back
  // shows.
  await isSelected(day(page, 'Wednesday, April 1'));
  await button(page, 'Previous month').click();
  await isSelected(day(page, 'Tuesday, March 10'));

  // A day of the month before or after turns the page too.
  await day(page, 'Friday, April 3').click();
  await expect(title(page, 'April 2026')).toBeVisible();
  // March 31 is a Tuesday, so the last week in March's grid runs to Saturday, April 4, and has
  // this day in it.
  await expect(title(page, 'Friday, April 3')).toBeVisible();
  // The week view pages from the selected day, so today must be selected again first. A week on
  // from March 10 is March 17.
  await button(page, 'Go to today').click();

  await show(page, 'Week');
  await button(page, 'Next week').click();
  await expect(title(page, 'Mar 15 – Mar 21, 2026')).toBeVisible();
  await isSelected(day(page, 'Tuesday, March 17').first());
  await expect(button(page, 'Free, Sun, Mar 15, 2026')).toBeVisible();
});

test('a finger turns the page, and a short or slanting one does not', async ({ browser }) => {
  // The page from beforeEach has no touch, so this test opens its own context and has to repeat
  // the clock and the records.
  const context = await browser.newContext({ hasTouch: true });
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(context, physician(TODAY));
  const page = await context.newPage();
  await page.goto('/calendar');
  const from = day(page, 'Wednesday, March 18');
  // 45 pixels are too short, and 80 with 60 downwards slant too much. The same 80 straight to the
  // left turn the page, and 10 downwards do no harm.
  await dragFinger(page, from, { right: -45 });
  await dragFinger(page, from, { right: -80, down: 60 });
  await expect(title(page, 'March 2026')).toBeVisible();
  await dragFinger(page, from, { right: -80 });
  await expect(title(page, 'April 2026')).toBeVisible();
  await dragFinger(page, day(page, 'Wednesday, April 15'), { right: 80, down: 10 });
  await expect(title(page, 'March 2026')).toBeVisible();
  await isSelected(day(page, 'Tuesday, March 10'));
  await context.close();
});

test('a mouse drags the page without choosing the day it ends on', async ({ page }) => {
  const box = await day(page, 'Wednesday, March 18').boundingBox();
  if (!box) throw new Error('No day to drag from');
  await page.mouse.move(box.x + 10, box.y + 10);
  await page.mouse.down();
  // Goes 100 pixels to the left and 2 down, in eight moves, so that the page sees a drag and not
  // one jump.
  await page.mouse.move(box.x - 90, box.y + 12, { steps: 8 });
  await page.mouse.up();
  // April 1 is what turning the page selects. The day under the mouse when it was let go would be
  // another one.
  await isSelected(day(page, 'Wednesday, April 1'));
});

test('a day and a night of one title both count', async ({ context, page }) => {
  const state = physician(TODAY);
  // A start such as "2026-03-10T12:00" sorts after the bare "2026-03-10", so this finds a shift of
  // today, if the list is in order of time.
  const today = state.shifts.find(({ start }) => start > TODAY);
  if (!today) throw new Error('The physician has no shift today');
  // Begins when the day shift ends and runs to 12:00 UTC on March 11. The slice keeps "2026-03-"
  // of the date.
  const night = {
    ...today,
    id: 'night',
    start: today.end,
    end: `${TODAY.slice(0, 8)}11T12:00:00Z`,
  };
  await storeState(context, { ...state, shifts: [...state.shifts, { ...night, type: 'night' }] });
  await page.goto('/calendar');
  const both = 'Lakeshore General, Day shift, Verified. Lakeshore General, Night shift, Verified';
  // The label names both shifts, while the cell counts the second as "+1" although the titles are
  // the same.
  await expect(day(page, `Tuesday, March 10. ${both}`)).toContainText('+1');
});

test('foreign receipts count in dollars beside their shift', async ({ context, page }) => {
  const state = physician(TODAY);
  // If the shift had no allocation, share would be undefined and no receipt would be changed.
  const [share] = state.allocations.filter(({ shiftId }) => shiftId === 'shift_24314_0_0');
  const receipts = state.receipts.map((receipt) =>
    receipt.id === share?.receiptId
      ? { ...receipt, amountCents: 1_200_000, currency: 'JPY' }
      : receipt,
  );
  // The one allocation left covers the whole receipt, so the shift shows one receipt and its full
  // amount.
  const allocations = [{ ...share, amountCents: 1_200_000 }];
  // 1,200,000 hundredths are 12,000 yen, and at 0.01 dollars each they come to the $120.00 below.
  const taxOptions = { ...DEFAULT_TAX_OPTIONS, usdRates: { JPY: 0.01 } };
  await storeState(context, { ...state, receipts, allocations, taxOptions });
  await page.goto('/calendar');
  await day(page, 'Monday, March 2').click();
  await expect(page.getByText('$120.00', { exact: true })).toBeVisible();
  await expect(button(page, /Verified, 1 receipt$/)).toBeVisible();
});

test('an event becomes a shift where it shows', async ({ page }) => {
  // Nothing waits today: the next day with something comes up.
  await button(page, /to review$/).click();
  await isSelected(day(page, 'Thursday, March 12'));
  await button(page, /^Backup call/).click();
  await button(page, 'Accept').click();
  // The first Accept brings up another to confirm with, and last() picks the one that comes later
  // in the page.
  await button(page, 'Accept').last().click();
  await expect(page.getByText('Nothing needs review on this day')).toBeVisible();
  await button(page, 'Show all').last().click();
  await expect(button(page, /^Backup call.*Verified/)).toBeVisible();
});

test('a shift is added on the day that has none', async ({ page }) => {
  await day(page, 'Friday, March 13').click();
  await button(page, 'Add shift').click();
  // The new shift takes the selected day, not today, and starts at 7:00 AM unless changed.
  await expect(button(page, 'Starts, Fri, Mar 13, 7:00 AM')).toBeVisible();
});

test('a shift that was called off goes, and comes back with an undo', async ({ page }) => {
  // Its day has more than one entry below the month.
  await page.setViewportSize({ width: 390, height: 1_200 });
  await show(page, 'Month');
  // The pattern includes the cancelled mark, so it finds the entry only as long as it is marked
  // that way.
  const cancelled = button(page, /^ED night shift.*Cancelled in calendar/);
  await cancelled.click();
  await button(page, 'Remove').click();
  await expect(cancelled).toBeHidden();
  await button(page, 'Undo').click();
  // This button is there again only because Undo restored the shift with its mark.
  await button(page, 'Keep').click();
  // After Keep, hidden means that no entry is marked as cancelled any more, not that the shift is
  // gone.
  await expect(cancelled).toBeHidden();
});
