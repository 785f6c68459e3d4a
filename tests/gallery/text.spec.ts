import { expect, test } from '@playwright/test';

test('text grows with the font scale, up to its own limit', async ({ page }) => {
  await page.addInitScript(() => {
    document.addEventListener('readystatechange', () => {
      document.documentElement.style.fontSize = '24px';
    });
  });
  await page.goto('/text');
  await expect(page.getByText('Grows with the font scale')).toHaveCSS('font-size', '30px');
  await expect(page.getByText('Grows a little')).toHaveCSS('font-size', '24px');
});
