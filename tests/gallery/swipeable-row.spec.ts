import { expect, test, type Page } from '@playwright/test';
import { dragFinger } from './finger';

const row = (page: Page, name: string) => page.getByRole('button', { name });
const did = (page: Page, what: string) => expect(page.getByText(`Did: ${what}`)).toBeVisible();
const leftOf = async (page: Page, name: string) => (await row(page, name).boundingBox())?.x;

test.beforeEach(async ({ page }) => {
  await page.goto('/swipeable-row');
});

test('opens on a short swipe, and the first tap only closes it', async ({ page }) => {
  const shift = row(page, 'St. Mary');
  await dragFinger(page, shift, { right: 70 });
  await expect.poll(() => leftOf(page, 'St. Mary')).toBe(16 + 88);
  await shift.click({ force: true, position: { x: 150, y: 20 } });
  await expect.poll(() => leftOf(page, 'St. Mary')).toBe(16);
  await did(page, 'nothing');

  await dragFinger(page, shift, { right: 70 });
  await page.getByText('Accept', { exact: true }).click();
  await did(page, 'accept St. Mary, night');
  await shift.click();
  await did(page, 'open St. Mary, night');
});

test('acts on a long swipe and on a quick one', async ({ page }) => {
  await dragFinger(page, row(page, 'St. Mary'), { right: -150 });
  await expect.poll(() => leftOf(page, 'St. Mary')).toBe(16 - 88);
  await dragFinger(page, row(page, 'Lovelace'), { right: -250 });
  await did(page, 'ignore Lovelace, day');
  await expect.poll(() => leftOf(page, 'Lovelace')).toBe(16);

  await dragFinger(page, row(page, 'Lovelace'), { right: 160, speed: 2_500 });
  await expect.poll(() => leftOf(page, 'Lovelace')).toBe(16);
  await dragFinger(page, row(page, 'Lovelace'), { right: -130, speed: 2_500 });
  await expect.poll(() => leftOf(page, 'Lovelace')).toBe(16);
  await did(page, 'ignore Lovelace, day');
});

test('forgets that it was open when it shows another record', async ({ page }) => {
  await dragFinger(page, row(page, 'St. Mary'), { right: 70 });
  await expect.poll(() => leftOf(page, 'St. Mary')).toBe(16 + 88);
  await page.getByRole('button', { name: 'Next records' }).click();
  await expect.poll(() => leftOf(page, 'Lovelace')).toBe(16);
  await page.getByRole('button', { name: 'Same records' }).click();
  await row(page, 'St. Mary').click();
  await did(page, 'open St. Mary, night');
});

test('a mouse that swipes a record does not open it', async ({ page }) => {
  await row(page, 'St. Mary').hover();
  await page.mouse.down();
  await page.mouse.move(260, 80, { steps: 10 });
  await page.mouse.up();
  await expect.poll(() => leftOf(page, 'St. Mary')).not.toBe(16);
  await did(page, 'nothing');
});
