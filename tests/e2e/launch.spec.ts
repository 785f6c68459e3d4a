/*
 * Checks the start of the app when its storage is slow, its icon font is late or its saved data
 * can't be read. The tests change the browser's own IndexedDB methods or hold back a request, then
 * load the page and watch what it offers. A saved dark theme serves as the sign that the stored
 * data was truly opened, since a fresh start would not have it.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../browser-test';
import { startInSettings } from './first-start';
import { andSave, storedFiles } from './stored-files';

/** Leaves a phone with a user on it who has chosen the dark theme. */
async function useOnce(page: Page): Promise<void> {
  await startInSettings(page);
  await andSave(page, () => page.getByRole('tab', { name: 'Dark' }).click());
}

const isDark = (page: Page) =>
  expect(page.getByRole('tab', { name: 'Dark', selected: true })).toBeVisible();

test('data that takes 6 seconds to load opens by itself', async ({ page }) => {
  await useOnce(page);
  // An init script runs ahead of the app's code on the next load, so it takes effect with the
  // reload below and leaves the data saved before it untouched.
  await page.addInitScript(() => {
    // The handler property is defined on the general request type. Redefining it on the type for
    // open requests delays the opening of a database by 6 seconds, while reads and writes keep
    // their usual speed.
    const { set } = Object.getOwnPropertyDescriptor(IDBRequest.prototype, 'onsuccess') ?? {};
    Object.defineProperty(IDBOpenDBRequest.prototype, 'onsuccess', {
      set(handler: (event: Event) => void) {
        set?.call(this, (event: Event) => setTimeout(() => handler.call(this, event), 6_000));
      },
    });
  });
  await page.reload();

  const waiting = page.getByRole('heading', { name: 'Still opening your data' });
  // After 2 seconds the notice must not show yet, so that a slightly slow start doesn't alarm. The
  // next check waits for it to appear while the opening is still held up.
  await page.waitForTimeout(2_000);
  await expect(waiting).toBeHidden();
  await expect(waiting).toBeVisible();
  await expect(page.getByRole('button', { name: 'Start fresh' })).toBeHidden();
  await isDark(page);
  await expect(waiting).toBeHidden();
});

test('an icon shows however late its font comes', async ({ page }) => {
  await page.clock.install();
  let arrive = () => {};
  const arrival = new Promise<void>((resolve) => (arrive = resolve));
  await page.route('**/*.ttf', (route) => arrival.then(() => route.continue()));
  // Returns once the document begins to arrive, so the font that is held back can't hold up the
  // test as well.
  await page.goto('/', { waitUntil: 'commit' });
  await expect(page.getByRole('button', { name: 'Continue without an account' })).toBeVisible();
  // Jumps 13 seconds ahead before the font is let through, so a wait that gives up sooner would
  // leave the icon missing.
  await page.clock.fastForward(13_000);
  arrive();
  await expect(page.locator('[style*=ionicons]')).toHaveText(/./);
  await expect.poll(() => page.evaluate(() => document.fonts.check('16px ionicons'))).toBe(true);
});

test.describe('data that cannot be read', () => {
  test.beforeEach(async ({ page }) => {
    await useOnce(page);
    // As on a phone whose key store doesn't answer: the file is there, its key is out of reach.
    await page.addInitScript(() => {
      const read = IDBObjectStore.prototype.get;
      IDBObjectStore.prototype.get = function get(key) {
        if (this.name === 'secureItems' && !('repaired' in window)) throw new Error('Locked');
        return read.call(this, key);
      };
    });
    await page.reload();
  });

  // The flag lives on the window, so reads work again in the page as it stands. A reload would
  // lose it and lock the store once more.
  const repair = (page: Page) => page.evaluate(() => Object.assign(window, { repaired: true }));

  test('opens once it can be read again', async ({ page }) => {
    await expect(page.getByRole('heading', { name: 'Still opening your data' })).toBeVisible();
    await expect(page.getByRole('button')).toHaveCount(1);
    await repair(page);
    await page.getByRole('button', { name: 'Try again' }).click();
    await isDark(page);
  });

  test('can be exported and put aside after the third try', async ({ page }) => {
    // Taken before any retry, to compare with the file that is put aside at the end.
    const [before] = await storedFiles(page);
    const retry = page.getByRole('button', { name: 'Try again' });
    await retry.click();
    // The first retry must be under way before the button is pressed again.
    await expect(retry).toHaveAttribute('aria-busy', 'true');
    await retry.click();
    await expect(page.getByText(/^Tried \d times · last error: error$/)).toBeVisible();

    // Listening starts before the click, as a quick download could otherwise be missed.
    const downloading = page.waitForEvent('download');
    await page.getByRole('button', { name: 'Export encrypted data' }).click();
    const download = await downloading;
    expect(download.suggestedFilename()).toMatch(/^velno-encrypted-data-\d{4}-\d\d-\d\d\.enc$/);

    // Cancelling must leave the way open to start fresh later. On the second round the last button
    // of that name is the one in the question, which confirms it.
    await page.getByRole('button', { name: 'Start fresh' }).click();
    await page.getByRole('button', { name: 'Cancel' }).click();
    await repair(page);
    await page.getByRole('button', { name: 'Start fresh' }).click();
    await page.getByRole('button', { name: 'Start fresh' }).last().click();
    await expect(page.getByRole('button', { name: 'Continue without an account' })).toBeVisible();

    const files = await storedFiles(page);
    // The old data is kept under a new name with the same text, not deleted.
    const aside = files.find((file) => file.name.startsWith('velno-state.set-aside-'));
    expect(aside?.text).toBe(before?.text);
  });
});
