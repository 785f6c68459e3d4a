/*
 * This test opens three pages at the width of a small phone and expects no text to be cut off. It
 * collects the elements whose content is larger than their box and whose style ends them in an
 * ellipsis, and wants that list to be empty. A failure thus names the cut texts themselves.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../browser-test';
import { physician } from '../physician';
import { storeState } from './stored-state';

const TODAY = '2026-03-10';

/** The texts that end in "…", for want of room. */
const cutTexts = (page: Page) =>
  page.locator('[dir=auto]').evaluateAll((texts) =>
    texts
      .filter(
        (text) => text.scrollHeight > text.clientHeight || text.scrollWidth > text.clientWidth,
      )
      .filter((text) => getComputedStyle(text).textOverflow === 'ellipsis')
      .map((text) => text.textContent),
  );

test('on a small phone, names, notes and settings are read in full', async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 2_000 });
  await page.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  const state = physician(TODAY);
  const [hospital] = state.hospitals;
  // Pay is taken from the hospital and from its assignments, so that no rate is left for its
  // shifts and the income page shows its notice about them.
  const hospitals = [{ ...hospital!, pay: undefined }, ...state.hospitals.slice(1)];
  const assignments = state.assignments.map((assignment) =>
    assignment.hospitalId === hospital!.id ? { ...assignment, pay: undefined } : assignment,
  );
  await storeState(page.context(), { ...state, hospitals, assignments });

  await page.goto('/shifts');
  await page.getByRole('tab', { name: 'Assignments' }).click();
  // `cutTexts` reads the page at once, without waiting. Each page must first show something that
  // comes with its data, or an empty list would prove nothing.
  await expect(
    page.getByRole('button', { name: /, \$1,6\d\d\.\d\d spent$/ }).first(),
  ).toBeVisible();
  expect(await cutTexts(page)).toEqual([]);

  await page.goto('/income');
  await expect(page.getByRole('button', { name: /have no pay rate/ })).toBeVisible();
  expect(await cutTexts(page)).toEqual([]);

  await page.goto('/settings');
  await expect(page.getByRole('button', { name: /^Tax-deductible categories/ })).toBeVisible();
  expect(await cutTexts(page)).toEqual([]);
});
