/*
 * Makes writes to the browser's database fail once a form is filled in, and follows the warning
 * until a later write succeeds. A flag on window turns the failure on and off, so the app can
 * start normally and the unsaved receipt has to outlast the failure.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';
import { physician } from '../physician';
import { storedState, storeState } from './stored-state';

test('a full disk is told above every screen at once, until the changes are saved', async ({
  context,
  page,
}) => {
  await storeState(context, physician('2026-03-10'));
  // Runs before the app's own scripts on each load, so the app finds this put in place.
  await page.addInitScript(() => {
    const put = IDBObjectStore.prototype.put;
    IDBObjectStore.prototype.put = function store(value, key) {
      if ('full' in window) throw new DOMException('Full', 'QuotaExceededError');
      return put.call(this, value, key);
    };
    const estimate = async () => ({ quota: 1_000, usage: 999 });
    Object.defineProperty(navigator, 'storage', { value: { estimate } });
  });
  await page.goto('/receipt/new?mode=quick');
  await page.getByRole('textbox', { name: 'Amount' }).fill('23.17');
  await page.getByRole('textbox', { name: 'Merchant' }).fill('Harbour Deli');
  await page.evaluate(() => Object.assign(window, { full: true }));
  await page.getByRole('button', { name: 'Save receipt' }).click();

  // Nobody puts the app away sooner.
  const notice = page.getByRole('alert').filter({ hasText: 'storage is full' });
  await expect(notice).toBeVisible({ timeout: 2_000 });
  await expect(notice).toContainText(/Nothing saved since \d+:\d\d\s[AP]M/);

  // The check above is for presence, so a flag set to false would still count. Nothing is clicked
  // from here on: the app has to try again by itself.
  await page.evaluate(() => Reflect.deleteProperty(window, 'full'));
  await expect(notice).toBeHidden({ timeout: 15_000 });
  expect((await storedState(page)).receipts).toContainEqual(
    expect.objectContaining({ merchant: 'Harbour Deli', amountCents: 2317 }),
  );
});
