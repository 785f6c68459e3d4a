import { expect, test, type Page } from '@playwright/test';

const button = (page: Page, name: string) => page.getByRole('button', { name });
const title = (page: Page, name: string) => page.getByRole('heading', { name });

test.beforeEach(async ({ page }) => {
  await page.goto('/');
  await button(page, 'Continue without an account').click();
});

test('the first steps can be gone back, and each says where one is', async ({ page }) => {
  await button(page, 'Get started').click();
  await expect(title(page, 'Help us spot your shifts')).toBeFocused();
  await button(page, 'Skip for now').click();
  await expect(title(page, 'Start with your calendar')).toBeFocused();

  await page.goBack();
  await expect(title(page, 'Help us spot your shifts')).toBeFocused();
  await page.goBack();
  await expect(title(page, 'Get paid back for every shift')).toBeVisible();

  await button(page, 'Get started').click();
  await page.reload();
  // They are kept in mind only as long as the app runs.
  await expect(title(page, 'Get paid back for every shift')).toBeVisible();
  await button(page, 'Skip setup').click();
  await expect(title(page, 'Today')).toBeVisible();
});

test('text stays in the first steps when the phone turns dark', async ({ page }) => {
  await button(page, 'Get started').click();
  const hospitals = page.getByLabel('Hospitals you work at');
  await hospitals.fill('Lakeshore General, Lake');
  await page.emulateMedia({ colorScheme: 'dark' });
  await expect(title(page, 'Help us spot your shifts')).toHaveCSS('color', 'rgb(233, 240, 239)');
  await expect(hospitals).toHaveValue(' Lake');
  await expect(button(page, 'Remove Lakeshore General')).toBeVisible();
});

test('a field that grows stays above the buttons', async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 640 });
  await button(page, 'Get started').click();
  const hospitals = page.getByLabel('Hospitals you work at');
  await hospitals.click();
  await hospitals.fill('Lakeshore General Hospital, St. Mary Regional Center, Alder Medical Center,');
  const bottomOf = async () => {
    const box = await hospitals.boundingBox();
    return box ? box.y + box.height : NaN;
  };
  const footer = await button(page, 'Continue').boundingBox();
  await expect.poll(bottomOf).toBeLessThan(footer?.y ?? 0);
});
