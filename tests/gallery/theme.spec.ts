/*
 * Checks that the theme follows the phone or the user's choice, and that a change of it loses
 * nothing and leaves no colour behind. The last part makes one test for each file in `pages`,
 * comparing the colours of a page opened in dark with those of the same page switched to dark
 * while open.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, type Page } from '@playwright/test';
import { test } from '../browser-test';

const DARK = 'rgb(233, 240, 239)';
const LIGHT = 'rgb(16, 24, 40)';
/** Long enough between two steps of what a page draws after its first frame. */
const SETTLED_MS = 300;

const inkOf = (page: Page) =>
  page.getByText('body $1,234.56').evaluate((text) => getComputedStyle(text).color);

test.beforeEach(async ({ page }) => {
  await page.goto('/theme');
});

test('follows the phone until the user chooses', async ({ page }) => {
  expect(await inkOf(page)).toBe(LIGHT);
  await page.emulateMedia({ colorScheme: 'dark' });
  await expect.poll(() => inkOf(page)).toBe(DARK);

  // The phone is still dark here, so light can only come from the user's choice. The second choice
  // is tested the other way round, against a light phone.
  await page.getByRole('button', { name: 'light' }).click();
  await expect.poll(() => inkOf(page)).toBe(LIGHT);
  await page.emulateMedia({ colorScheme: 'light' });
  await page.getByRole('button', { name: 'dark' }).click();
  await expect.poll(() => inkOf(page)).toBe(DARK);
});

test('keeps what was typed, and where the user is', async ({ page }) => {
  await page.getByLabel('Note').fill('not saved');
  await page.emulateMedia({ colorScheme: 'dark' });
  await expect.poll(() => inkOf(page)).toBe(DARK);
  await expect(page.getByLabel('Note')).toHaveValue('not saved');

  await page.getByRole('button', { name: 'next page' }).click();
  await expect(page.getByText('Grows a little')).toBeVisible();
  await page.emulateMedia({ colorScheme: 'light' });
  // The page beneath is drawn in the new theme too.
  await expect.poll(() => inkOf(page)).toBe(LIGHT);
  await expect(page.getByLabel('Note')).toHaveValue('not saved');
  await expect(page.getByText('Grows a little')).toBeVisible();
  await expect(page).toHaveURL(/\/text$/);
});

/** The colours of all that a page shows, in order. */
const colorsOf = (page: Page) =>
  page.locator('#root *').evaluateAll((elements) =>
    elements.map((element) => {
      const { color, backgroundColor, borderTopColor } = getComputedStyle(element);
      return `${element.tagName} ${color} ${backgroundColor} ${borderTopColor}`;
    }),
  );

/** The same once nothing more is drawn, which takes longer on a busy computer. */
async function settledColorsOf(page: Page): Promise<string[]> {
  // Starts empty, and an empty page never counts as settled, so it takes at least two equal looks,
  // `SETTLED_MS` apart. A page that keeps changing is stopped only by the time limit of the test.
  let before: string[] = [];
  for (;;) {
    await page.waitForTimeout(SETTLED_MS);
    const now = await colorsOf(page);
    if (now.length > 0 && now.join() === before.join()) return now;
    before = now;
  }
}

/**
 * Cuts off the four characters of `.tsx`, so `text.tsx` gives `text`, which is also the route. A
 * new file there gets its test without being listed here.
 */
const PAGES = readdirSync(join(__dirname, 'pages')).map((file) => file.slice(0, -4));

for (const name of PAGES) {
  test(`the page "${name}" looks in a new theme as if it was opened in it`, async ({ page }) => {
    await page.emulateMedia({ colorScheme: 'dark', reducedMotion: 'reduce' });
    await page.goto(`/${name}`);
    const opened = await settledColorsOf(page);

    await page.emulateMedia({ colorScheme: 'light' });
    await page.reload();
    // Waits until all is drawn in light, so that the switch meets a finished page and not one
    // still being built.
    await settledColorsOf(page);
    await page.emulateMedia({ colorScheme: 'dark' });
    await expect.poll(() => colorsOf(page)).toEqual(opened);
  });
}
