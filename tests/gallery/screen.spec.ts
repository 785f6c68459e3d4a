/*
 * Checks how the page at `/screen` makes room for the keyboard, and where its footer and messages
 * stand. The tests measure boxes in the browser and compare positions before and after
 * `setKeyboard`, polling wherever the layout needs time to settle.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../browser-test';
import { setKeyboard } from './keyboard';

const KEYBOARD = 320;

const bottomOf = async (page: Page, name: string) => {
  const box = await page.getByRole('button', { name }).boundingBox();
  return box ? box.y + box.height : NaN;
};

test.beforeEach(async ({ page }) => {
  await page.goto('/screen');
});

test('keeps the focused field and the footer above the keyboard', async ({ page }) => {
  const atRest = await bottomOf(page, 'Save');
  const field = page.getByLabel('Contact');
  await field.click();
  await setKeyboard(page, KEYBOARD);
  await expect.poll(() => bottomOf(page, 'Save')).toBe(atRest - KEYBOARD);
  // The field's lower edge and a margin of 16 must end above the note in the footer. Without a box
  // the answer is null, which is not true either, so the poll goes on.
  const isClearOfFooter = async (name: string) => {
    const note = await page.getByText(/to save/).boundingBox();
    const box = await page.getByLabel(name).boundingBox();
    return note && box ? box.y + box.height + 16 <= note.y : null;
  };
  await expect.poll(() => isClearOfFooter('Contact')).toBe(true);

  // Moves on to Note without a tap, so a field that gets focus from the keys must be brought into
  // view as well.
  await page.keyboard.press('Tab');
  await page.keyboard.press('Tab');
  await expect(page.getByLabel('Note')).toBeFocused();
  await expect.poll(() => isClearOfFooter('Note')).toBe(true);

  await setKeyboard(page, 0);
  await expect.poll(() => bottomOf(page, 'Save')).toBe(atRest);
});

test('makes no room for the keyboard of a field elsewhere', async ({ page }) => {
  const atRest = await bottomOf(page, 'Save');
  await setKeyboard(page, KEYBOARD);
  // No change is expected, so there is nothing to poll for. The pause gives a wrong move time to
  // show.
  await page.waitForTimeout(100);
  expect(await bottomOf(page, 'Save')).toBe(atRest);
});

test('lifts the footer off content that goes on beneath it', async ({ page }) => {
  // Climbs two parents from the note to the element that has the background, so the test depends
  // on this nesting.
  const footer = page.getByText(/to save/).locator('xpath=../..');
  await expect(footer).toHaveCSS('background-color', 'rgb(255, 255, 255)');
  await page.getByRole('button', { name: 'Fewer fields' }).click();
  await expect(footer).toHaveCSS('background-color', 'rgb(246, 247, 249)');
});

test('a message lies over no button, also where they stand one above the other', async ({
  page,
}) => {
  await page.evaluate(() => {
    document.documentElement.style.fontSize = '32px';
  });
  // The app reads the size of texts anew with that of its window.
  await page.setViewportSize({ width: 320, height: 844 });
  const first = page.getByRole('button', { name: 'Fewer fields' });
  const save = page.getByRole('button', { name: 'Save' });
  // Above 0 only once Save stands wholly below the other button, which proves the stacked layout
  // before the message is called up.
  const apart = async () => (await save.boundingBox())!.y - (await bottomOf(page, 'Fewer fields'));
  await expect.poll(apart).toBeGreaterThan(0);
  await save.click();
  const gap = async () => (await first.boundingBox())!.y - (await bottomOf(page, 'Undo'));
  await expect.poll(gap).toBeGreaterThan(8);
});
