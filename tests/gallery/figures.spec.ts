/*
 * Checks figures that run to their next value, their layout at two widths and the progress told to
 * a screen reader. The clock is installed before the page loads, so that a test can stop it and
 * let an animation advance by exact steps.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';

const START = new Date('2025-03-03T12:00:00Z');

test.beforeEach(async ({ page }) => {
  await page.clock.install({ time: START });
  await page.goto('/figures');
});

test('runs to the new figure, which the screen reader knows from the start', async ({ page }) => {
  await expect(page.getByLabel('1,200')).toBeVisible();
  await page.clock.pauseAt(START.getTime() + 60_000);
  await page.getByRole('button', { name: 'Next values' }).click();
  await page.clock.runFor(200);
  await expect(page.getByLabel('1,500')).toBeAttached();
  // Matches 1,200 to 1,499 but not 1,500, so it finds the figure only while it is on its way.
  const running = page.getByText(/^1,[234]\d\d$/);
  await expect(running).toBeVisible();

  await page.clock.runFor(1_000);
  await expect(running).toHaveCount(0);
  await expect(page.getByText('1,500')).toHaveCSS('opacity', '1');
});

test('shows new figures at once when the phone reduces motion', async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await page.clock.pauseAt(START.getTime() + 60_000);
  // The clock stays paused and is not run on, so the new figures must be there without any time
  // passing.
  await page.getByRole('button', { name: 'Next values' }).click();
  await expect(page.getByLabel('Shifts this year, 1,014')).toBeVisible();
  await expect(page.getByText('1,500')).toHaveCSS('opacity', '1');
});

test('writes the figures of a row in one size and on one line', async ({ page }) => {
  const lookOf = (figure: string) =>
    page.getByText(figure, { exact: true }).evaluate((text) => {
      const { fontSize } = getComputedStyle(text);
      return [fontSize, text.getBoundingClientRect().bottom, text.scrollWidth > text.clientWidth];
    });
  for (const width of [360, 820]) {
    await page.setViewportSize({ width, height: 800 });
    // Each look becomes one string of size, bottom edge and overflow, so a set of size 1 means
    // that both figures agree in all three.
    const looks = async () => [await lookOf('$123,994.56'), await lookOf('$79,020.00')].map(String);
    await expect.poll(async () => new Set(await looks()).size).toBe(1);
  }
  // Two figures that both overflow would agree as well, so this rules that out at the last width.
  expect((await lookOf('$123,994.56'))[2]).toBe(false);
});

test('keeps the progress it tells between 0 and 100', async ({ page }) => {
  const ring = page.getByRole('progressbar', { name: 'CME hours' });
  for (const now of ['30', '80', '100', '0', '50']) {
    // Checked before each click: the first value, 30, is the one the page starts with.
    await expect(ring).toHaveAttribute('aria-valuenow', now);
    await page.getByRole('button', { name: 'Next values' }).click();
  }
});
