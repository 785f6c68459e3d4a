/*
 * Opens awkward ids through `pathTo` and expects the page to quote them back unchanged.
 */
import { expect } from '@playwright/test';
import { pathTo, type ScreenName } from '@/domain/paths';
import { test } from '../browser-test';

for (const id of ['evt#7/a?b=c', '5%', 'x%40clinic.org', 'Ünal & Söhne']) {
  test(`a screen reads "${id}" out of its path as it was`, async ({ page }) => {
    // The gallery's pages have nothing before their id.
    await page.goto(pathTo(id as ScreenName));
    await expect(page.getByText(`There is no page “${id}”.`)).toBeVisible();
  });
}
