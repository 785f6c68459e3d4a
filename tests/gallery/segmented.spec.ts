/*
 * Checks the segmented controls at `/segmented` by tap and by key, and how their labels fit a
 * narrow window. The page counts changes, which tells a real choice from a repeated tap or a mere
 * move of the focus.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';

test.beforeEach(async ({ page }) => {
  await page.goto('/segmented');
});

test('chooses an option once, the first one too when none is chosen', async ({ page }) => {
  const hospital = page.getByRole('tab', { name: 'Hospital' });
  await expect(hospital).toHaveAttribute('aria-selected', 'false');
  await hospital.click();
  await expect(hospital).toHaveAttribute('aria-selected', 'true');
  await hospital.click();
  await expect(page.getByText('Changed 1 times')).toBeVisible();
});

test('arrow keys lead from option to option, and the space bar chooses', async ({ page }) => {
  const option = (name: string) => page.getByRole('tab', { name });
  await option('Hospital').focus();
  await page.keyboard.press('ArrowRight');
  await expect(option('Month')).toBeFocused();
  // The first press goes back to Hospital, the second on to Category. Focus moves alone, and the
  // count stays 0 until the space bar.
  await page.keyboard.press('ArrowLeft');
  await page.keyboard.press('ArrowLeft');
  await expect(option('Category')).toBeFocused();
  await expect(page.getByText('Changed 0 times')).toBeVisible();
  await page.keyboard.press('Space');
  await expect(option('Category')).toHaveAttribute('aria-selected', 'true');
});

test('breaks labels of two words before any gets smaller', async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 800 });
  const labels = page.getByRole('tablist', { name: 'Board status' }).getByText(/board/i);
  // `evaluateAll` does not wait for elements, so the three labels have to be there before they are
  // measured.
  await expect(labels).toHaveCount(3);
  const looks = await labels.evaluateAll((texts) =>
    texts.map((text) => [getComputedStyle(text).fontSize, text.scrollHeight > text.clientHeight]),
  );
  // Each label keeps its 14px and is no taller than its box, so nothing is cut off.
  expect(looks).toEqual(Array(3).fill(['14px', false]));
});

test('keeps the choice of the theme', async ({ page }) => {
  await page.getByRole('tab', { name: 'Dark' }).click();
  // The new text colour proves that the theme has changed before the selected tab is checked.
  await expect(page.getByText('Changed 0 times')).toHaveCSS('color', 'rgb(233, 240, 239)');
  await expect(page.getByRole('tab', { name: 'Dark' })).toHaveAttribute('aria-selected', 'true');
});
