import { expect, test } from '@playwright/test';
import { pathTo } from '@/domain/paths';

for (const id of ['evt#7/a?b=c', '5%', 'x%40clinic.org', 'Ünal & Söhne']) {
  test(`a screen reads "${id}" out of its path as it was`, async ({ page }) => {
    await page.goto(pathTo(id));
    await expect(page.getByText(`There is no page “${id}”.`)).toBeVisible();
  });
}
