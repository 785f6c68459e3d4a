/*
 * Checks the screens that a new user meets before the app itself. The beforeEach hook opens the
 * app and goes on without an account, so a test body starts at the heading 'Get paid back for
 * every shift'. From there the tests move by named buttons and tell the steps apart by their
 * headings. What differs is the setting: going back and reloading, a low or narrow window, a dark
 * colour scheme, or a larger root font size.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../browser-test';
import { andSave } from './stored-files';

const button = (page: Page, name: string) => page.getByRole('button', { name });
const title = (page: Page, name: string) => page.getByRole('heading', { name });

test.beforeEach(async ({ page }) => {
  await page.goto('/');
  // One test opens the app anew, which has to know the user by then.
  await andSave(page, () => button(page, 'Continue without an account').click());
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

test('in a low window, the Tab key reaches the way on', async ({ page }) => {
  // At 320 pixels in height the text has to scroll, and that gives it the extra Tab stop between
  // the two buttons below.
  await page.setViewportSize({ width: 640, height: 320 });
  await expect(title(page, 'Get paid back for every shift')).toBeVisible();
  await button(page, 'Skip setup').focus();
  // The text scrolls, and the browser stops there too.
  await page.keyboard.press('Tab');
  await expect(button(page, 'Skip setup')).not.toBeFocused();
  await page.keyboard.press('Tab');
  await expect(button(page, 'Get started')).toBeFocused();
});

test('text stays in the first steps when the phone turns dark', async ({ page }) => {
  await button(page, 'Get started').click();
  const hospitals = page.getByLabel('Hospitals you work at');
  // The comma ends a name: 'Lakeshore General' becomes an entry with a button to remove it, while
  // ' Lake' stays in the field, leading space included. Both the entry and the unfinished text
  // must outlast the change of colours.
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
  await hospitals.fill(
    'Lakeshore General Hospital, St. Mary Regional Center, Alder Medical Center,',
  );
  // Measured anew at each poll, as the field may still be growing after the fill. Without a box
  // the result is NaN, which is less than nothing, so a missing field can't pass.
  const bottomOf = async () => {
    const box = await hospitals.boundingBox();
    return box ? box.y + box.height : NaN;
  };
  const footer = await button(page, 'Continue').boundingBox();
  await expect.poll(bottomOf).toBeLessThan(footer?.y ?? 0);
});

test('under large text, neither a failure nor the way on is out of sight', async ({ page }) => {
  await page.evaluate(() => {
    document.documentElement.style.fontSize = '24px';
  });
  await page.setViewportSize({ width: 360, height: 640 });
  const phoneHas = (calendar: object) =>
    page.evaluate((stored) => {
      localStorage.setItem('velno.device-calendar', JSON.stringify(stored));
    }, calendar);
  await button(page, 'Get started').click();
  await page.getByLabel('Hospitals you work at').fill('Alder Medical Center');
  await button(page, 'Continue').click();

  await phoneHas({ permission: 'granted', calendars: 'unreadable' });
  await button(page, "Use my phone's calendar").click();
  await expect(page.getByText('Calendar not connected')).toBeInViewport({ ratio: 1 });

  // Counts from the real clock, since this test installs none, so the stay lies ahead whenever it
  // runs. On 2026-03-10, inDays(20) gives '2026-03-30T00:00:00Z'.
  const inDays = (days: number) => {
    const date = new Date(Date.now() + days * 86_400_000).toISOString().slice(0, 10);
    return `${date}T00:00:00Z`;
  };
  const name = 'Locum assignment at Alder Medical Center';
  const block = {
    id: 'block',
    title: name,
    startDate: inDays(20),
    endDate: inDays(27),
    allDay: true,
  };
  await phoneHas({ permission: 'granted', events: { phone: [block] } });
  await button(page, "Use my phone's calendar").click();
  const heading = await title(page, 'Confirm assignment').boundingBox();
  const later = await button(page, 'Review later').boundingBox();
  expect((heading?.x ?? 0) + (heading?.width ?? 0)).toBeLessThanOrEqual(later?.x ?? 0);
});
