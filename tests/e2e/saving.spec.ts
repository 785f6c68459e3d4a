import { expect, test } from '@playwright/test';
import { startInSettings } from './first-start';
import { andSave } from './stored-files';

test('a full disk is told above every screen until the changes are saved', async ({ page }) => {
  await page.addInitScript(() => {
    const put = IDBObjectStore.prototype.put;
    IDBObjectStore.prototype.put = function store(value, key) {
      if ('full' in window) throw new DOMException('Full', 'QuotaExceededError');
      return put.call(this, value, key);
    };
    const estimate = async () => ({ quota: 1_000, usage: 999 });
    Object.defineProperty(navigator, 'storage', { value: { estimate } });
  });
  await startInSettings(page);
  await andSave(page, () => page.getByRole('radio', { name: 'CAD' }).click());

  const notice = page.getByRole('alert').filter({ hasText: 'storage is full' });
  await page.evaluate(() => Object.assign(window, { full: true }));
  await page.getByRole('tab', { name: 'Dark' }).click();
  await page.waitForTimeout(1_000);
  await expect(notice).toBeHidden();
  await expect(notice).toBeVisible({ timeout: 15_000 });
  await expect(notice).toContainText(/Nothing saved since \d+:\d\d [AP]M/);

  await page.evaluate(() => Reflect.deleteProperty(window, 'full'));
  await expect(notice).toBeHidden({ timeout: 15_000 });
  await page.reload();
  await expect(page.getByRole('tab', { name: 'Dark', selected: true })).toBeVisible();
});
