import { expect, type Page } from '@playwright/test';
import type { Shift } from '@/domain/records/shift';
import { test } from '../browser-test';
import { physician } from '../physician';
import { serveApp } from './app-server';
import { connectFeed, feedOfMarch, serveFeed } from './served-feed';
import { andSave } from './stored-files';
import { storedState, storeState } from './stored-state';

const TODAY = '2026-03-10';
const PINE = 'Pine Ridge Hospital, Duluth, MN';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

test.use({ timezoneId: 'America/Chicago' });

test('a typed shift that is found in a feed goes on as its event', async ({ context, page }) => {
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  const { session, onboarded } = physician(TODAY, 1);
  await storeState(context, { session, onboarded });
  await serveApp(context);
  await serveFeed(context, () => feedOfMarch({ 12: PINE, 13: PINE, 14: PINE }));
  await page.goto('/shift/new?startDate=2026-03-13');
  await page.getByRole('textbox', { name: 'Title' }).fill('ER');
  await andSave(page, () => button(page, 'Add shift').click());

  await connectFeed(page);
  await expect(button(page, 'Accept (2)')).toBeVisible();
  const planned = page.getByText('You entered this one. Accept it to follow the calendar.');
  await expect(planned).toHaveCount(1);
  await page.getByRole('checkbox', { checked: false, name: /Mar 13/ }).click();
  await button(page, 'Accept (3)').click();
  const shifts = async () => ((await storedState(page)).shifts as Shift[]) ?? [];
  await expect
    .poll(async () => (await shifts()).filter(({ source }) => source === 'ics').length)
    .toBe(3);
  expect(await shifts()).toHaveLength(3);
});
