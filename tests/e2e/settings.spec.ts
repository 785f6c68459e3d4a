/*
 * These tests check two parts of the settings page: the row that says who the user is, and the
 * switch for alerts. The first fills in the profile and reads it back after a fresh load. The
 * second replaces the browser's notification interface and moves its permission from denied to
 * default, granted and denied again, checking what the page offers each time.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';
import { startInSettings } from './first-start';
import { andSave } from './stored-files';

test('the settings begin with who the user is, and lead to their profile', async ({ page }) => {
  await startInSettings(page);
  await page.getByRole('button', { name: 'Add your name, No account yet' }).click();
  await page.getByRole('radio', { name: 'Urgent care' }).click();
  await page.getByRole('textbox', { name: /^Name/ }).fill('Dr. Maya Lindholm');
  // The page is loaded anew right after this, so the profile has to be in the store by then.
  await andSave(page, () => page.getByRole('button', { name: 'Save', exact: true }).click());
  await page.goto('/settings');
  await expect(
    page.getByRole('button', { name: 'Dr. Maya Lindholm, Urgent care, No account yet' }),
  ).toBeVisible();
});

test('the switch of the alerts shows what the system allows', async ({ page }) => {
  await page.addInitScript(() => {
    // Put in place before the page's own scripts run. Asking for permission grants it at once,
    // with no browser prompt to wait for.
    class Alerts {
      static permission = 'denied';
      static requestPermission = async () => (Alerts.permission = 'granted');
    }
    Object.assign(window, { Notification: Alerts });
  });
  await startInSettings(page);
  const alerts = page.getByRole('switch', { name: /^Shift and receipt alerts/ });
  await expect(alerts).toHaveAccessibleName(/Allow notifications in your browser’s settings/);
  await expect(alerts).toBeDisabled();

  // The user has reset it there.
  await page.evaluate(() => {
    // In the page, `Notification` is now the class above, so this changes what the app reads. The
    // event is the one a browser sends when the user comes back to the tab.
    Object.assign(Notification, { permission: 'default' });
    document.dispatchEvent(new Event('visibilitychange'));
  });
  await expect(alerts).toHaveAccessibleName(/ready to close out$/);
  await alerts.click();
  await expect(alerts).toBeChecked();
  // No page can open the settings in which to turn them off.
  await expect(alerts).toBeDisabled();

  // No event follows this time, so the click has to bring up the advice for a permission that has
  // changed since the page last showed it.
  await page.evaluate(() => Object.assign(Notification, { permission: 'denied' }));
  await page.getByRole('button', { name: /^Notification settings/ }).click();
  await expect(page.getByText('Allow notifications in your browser’s settings')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Open system settings' })).toHaveCount(0);
});
