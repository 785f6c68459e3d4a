/*
 * Checks that a list covered by another screen keeps its scroll position, draws only part of its
 * rows, and is up to date when it is uncovered.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';
import { physician } from '../physician';
import { storeState } from './stored-state';

const TODAY = '2026-03-10';

test('years of shifts wait where they were while another screen covers them', async ({
  context,
  page,
}) => {
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(context, physician(TODAY, 36));
  await page.goto('/shifts');
  // A covered list is hidden from the accessibility tree, so without `includeHidden` its rows
  // would count as none.
  const shifts = page.getByRole('button', { name: /^ED .* shift/, includeHidden: true });
  await expect(shifts.first()).toBeVisible();
  await page.mouse.move(190, 400);
  await page.mouse.wheel(0, 3_000);
  const shift = page.getByRole('button', { name: /^ED .* shift/ }).nth(8);
  // A trial click scrolls the row into view and waits until it stands still, but doesn't press it.
  // The position measured next is therefore the one that the real click leaves behind.
  await shift.click({ trial: true });
  const before = await shift.boundingBox();

  await shift.click();
  await expect(page.getByRole('heading', { name: /^ED .* shift/ })).toBeVisible();
  // Were the list laid out with rows of no height, it would draw all of them.
  await page.waitForTimeout(500);
  expect(await shifts.count()).toBeLessThan(60);

  await page.getByRole('link', { name: /back$/ }).click();
  await expect.poll(() => shift.boundingBox()).toEqual(before);
});

test('a list that gets shorter while it is covered shows what is left', async ({
  context,
  page,
}) => {
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(context, physician(TODAY, 1));
  await page.goto('/receipts');
  await page.getByRole('radio', { name: 'Unmatched, 4' }).click();
  const row = (name: string) => page.getByRole('button', { name: `${name}, Mar` });
  await row('Shell').click();
  await page.getByRole('button', { name: 'Choose' }).click();
  await page.getByRole('button', { name: 'Not for any assignment' }).click();
  await expect(page.getByRole('alert')).toContainText('Shell dismissed');
  await page.getByRole('link', { name: /back$/ }).click();
  // The chosen filter survives the detour, and its count falls from 4 to 3.
  await expect(page.getByRole('radio', { name: 'Unmatched, 3' })).toBeChecked();
  await expect(row('Shell')).toBeHidden();
  await expect(row('Uber')).toBeVisible();
});
