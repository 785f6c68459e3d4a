/*
 * Swipes the rows at `/swipeable-row` by finger and by mouse. `shiftOf` tells where a row came to
 * rest, and `did` which action the page last reported, so that opening a row, acting on it and
 * doing nothing can be told apart.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../browser-test';
import { dragFinger } from './finger';

const row = (page: Page, name: string) => page.getByRole('button', { name });
const did = (page: Page, what: string) => expect(page.getByText(`Did: ${what}`)).toBeVisible();
/** How far the row has moved to the right from its place, the page's padding and a hairline in. */
const shiftOf = async (page: Page, name: string) => {
  const box = await row(page, name).boundingBox();
  // A row that starts at 105 has moved by 88. Without a box the result is null, which equals no
  // expected shift.
  return box && box.x - 17;
};

test.beforeEach(async ({ page }) => {
  await page.goto('/swipeable-row');
});

test('opens on a short swipe, and the first tap only closes it', async ({ page }) => {
  const shift = row(page, 'St. Mary');
  // The finger moves 70, but the row goes on to 88, where it stays open.
  await dragFinger(page, shift, { right: 70 });
  await expect.poll(() => shiftOf(page, 'St. Mary')).toBe(88);
  await shift.click({ force: true, position: { x: 150, y: 20 } });
  await expect.poll(() => shiftOf(page, 'St. Mary')).toBe(0);
  await did(page, 'nothing');

  await dragFinger(page, shift, { right: 70 });
  await page.getByText('Accept', { exact: true }).click();
  await did(page, 'accept St. Mary, night');
  // After the action the row is closed again, so this tap opens the record at once.
  await shift.click();
  await did(page, 'open St. Mary, night');
});

test('acts on a long swipe and on a quick one', async ({ page }) => {
  await dragFinger(page, row(page, 'St. Mary'), { right: -150 });
  await expect.poll(() => shiftOf(page, 'St. Mary')).toBe(-88);
  // 150 to the left only opened the other row, but 250 runs the action and brings this one back to
  // 0.
  await dragFinger(page, row(page, 'Lovelace'), { right: -250 });
  await did(page, 'ignore Lovelace, day');
  await expect.poll(() => shiftOf(page, 'Lovelace')).toBe(0);

  await dragFinger(page, row(page, 'Lovelace'), { right: 160, speed: 2_500 });
  await expect.poll(() => shiftOf(page, 'Lovelace')).toBe(0);
  // Shorter than the 150 that left St. Mary open, but quick, so the row returns to 0 instead of
  // stopping at -88.
  await dragFinger(page, row(page, 'Lovelace'), { right: -130, speed: 2_500 });
  await expect.poll(() => shiftOf(page, 'Lovelace')).toBe(0);
  await did(page, 'ignore Lovelace, day');
});

test('does nothing when the system takes the finger away', async ({ page }) => {
  // The same distance ran the action above. Here the touch is lost instead of lifted, so nothing
  // may run.
  await dragFinger(page, row(page, 'Lovelace'), { right: -250, lost: true });
  await expect.poll(() => shiftOf(page, 'Lovelace')).toBe(0);
  await did(page, 'nothing');
});

test('forgets that it was open when it shows another record', async ({ page }) => {
  await dragFinger(page, row(page, 'St. Mary'), { right: 70 });
  await expect.poll(() => shiftOf(page, 'St. Mary')).toBe(88);
  await page.getByRole('button', { name: 'Next records' }).click();
  await expect.poll(() => shiftOf(page, 'Lovelace')).toBe(0);
  await page.getByRole('button', { name: 'Same records' }).click();
  // An open row would use up the first tap to close. That this one opens the record shows that the
  // row has forgotten its earlier state.
  await row(page, 'St. Mary').click();
  await did(page, 'open St. Mary, night');
});

test('a mouse that swipes a record does not open it', async ({ page }) => {
  await row(page, 'St. Mary').hover();
  await page.mouse.down();
  // Pressing and letting go on one element normally makes a click, which must not count as a tap
  // after a swipe.
  await page.mouse.move(260, 80, { steps: 10 });
  await page.mouse.up();
  await expect.poll(() => shiftOf(page, 'St. Mary')).not.toBe(0);
  await did(page, 'nothing');
});
